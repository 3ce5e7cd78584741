/*
 * Draws a team's cost as a bar divided into units, as digits, and as a sign for the price of a
 * card. CostView reads the team's 64-bit values, turns them into whole units and shares of the
 * maximum, and feeds both widgets, which remember what they last showed. EnergyBar::Init has to
 * run first, because it finds the nodes and measures the bar. SetEnergyMax comes next: until it
 * has run there are no units, so SetCost plays no effects and the price sign has no unit width.
 */
#include "battle/view/screen/cost_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/view/widget_parts.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

using engine::Image;
using engine::RectTransform;

namespace {

constexpr std::int32_t mostCostUnits = 999;

// Grows the list until the index exists, so one item and index 2 make two copies. The list must
// already hold its template. Copies are trimmed with DestroyImmediate because a deferred
// destruction could leave ChildCount unchanged and the loop running.
RectTransform& ItemOrCopyOfFirst(std::vector<Ref<RectTransform>>& items, std::int32_t index, int childCount) {
    while (std::ssize(items) <= index) {
        const RectTransform& first = *items.front();
        auto& copy = *engine::GameObject::Instantiate(first.Owner(), first.Parent()).GetComponent<RectTransform>();
        // Effects may be playing below the first.
        while (copy.ChildCount() > childCount) engine::GameObject::DestroyImmediate(&copy.GetChild(childCount).Owner());
        items.emplace_back(copy);
    }
    return *items[static_cast<std::size_t>(index)];
}

}  // namespace

void EnergyBar::Init(std::int32_t initCost) {
    engine::Transform& node = GetTransform();
    _bar = RequirePart<Image>(node, "bar");
    _tween = RequirePart<Image>(node, "tween");
    _highLight = RequirePart<RectTransform>(node, "HighLight");
    _aboveBarEffectLayer = RequireNode(node, "AboveBarEffect");
    _partitionList = {RequirePart<RectTransform>(node, "partitionLayer/partition")};
    _unitEffectMaskList = {RequirePart<RectTransform>(node, "AboveBarEffect/EnergyBarUnitEffectMask")};
    _barWidth = _bar->Rectangle().GetRect().width;
    // The glint's centre stops here so that its edge meets the bar's end: a bar of 400 and a glint
    // of 100 give 150.
    _highLightEndX = (_barWidth - _highLight->GetRect().width) / 2;
    _lastCost = initCost;

    const auto startLoop = [](HeldEffect& loop, const FactoryOrder& id, engine::Transform& layer) {
        loop = HeldEffect(PlayEffect(id.id, &layer));
        loop.SetActive(false);
    };
    startLoop(_energyFullBarEffect, Peers().config->energyFullBarEffectLoopId, RequireNode(node, "BarEffect"));
    startLoop(_energyFullAboveEffect, Peers().config->energyFullEffectLoopId, *_aboveBarEffectLayer);
    _highLight->Owner().SetActive(false);
}

void EnergyBar::SetEnergyMax(std::int32_t energyMax) {
    HOT_PATCH(EnergyBar, SetEnergyMax, energyMax);
    if (!_bar) throw InvalidOperationException("EnergyBar.SetEnergyMax: the bar isn't part of a battle screen");
    _unitCount = std::clamp(energyMax, 0, mostCostUnits);
    // A maximum of zero would otherwise divide by zero; it gives a width but no units.
    _costWidth = _barWidth / static_cast<float>(std::max(_unitCount, 1));
    const auto overhang = static_cast<float>(_unitEffectMaskWidthOffset);
    const auto height = static_cast<float>(_unitEffectMaskHeight);
    for (std::int32_t i = 0; i < _unitCount; ++i) {
        // The first mask reaches beyond the bar's left end, and an only one beyond both.
        const float left = i == 0 ? overhang : 0;
        const float right = _unitCount == 1 ? overhang : 0;
        RectTransform& mask = ItemOrCopyOfFirst(_unitEffectMaskList, i, 0);
        mask.SetSizeDelta({_costWidth + left + right, height});
        // The centre moves by half the extra width, so the inner edge stays on the unit's border.
        // With 12 units on a bar of 1200 and an overhang of 100, the first mask is 200 wide around
        // -600 and still ends at -500.
        mask.SetLocalPosition({UnitCentre(i) + (right - left) / 2, 0, 0});
        if (i + 1 < _unitCount)
            ItemOrCopyOfFirst(_partitionList, i, _partitionList.front()->ChildCount())
                .SetLocalPosition({UnitCentre(i) + _costWidth / 2, 0, 0});
    }
    // The list never shrinks, so dividers left from a larger maximum are hidden here. Three units
    // show the first two, and one unit hides even the template.
    for (std::int32_t i = 0; const Ref<RectTransform>& divider : _partitionList)
        divider->Owner().SetActive(++i < _unitCount);
}

float EnergyBar::UnitCentre(std::int32_t unitIndex) const {
    return _costWidth * (static_cast<float>(unitIndex) + 0.5f) - _barWidth / 2;
}

// Plays the effect for each unit filled since the last call: going from 3 to 5 lights units 3 and
// 4. A drop plays nothing but is remembered, so those units light again when refilled.
void EnergyBar::SetCost(std::int32_t cost) {
    HOT_PATCH(EnergyBar, SetCost, cost);
    for (std::int32_t unit = std::max(_lastCost, 0); unit < std::min(cost, _unitCount); ++unit)
        ShowEnergyUnitEffect(unit);
    _lastCost = cost;
}

// The first effect is centred on the bar and clipped to the unit; the second is centred on the unit.
void EnergyBar::ShowEnergyUnitEffect(std::int32_t unitIndex) {
    HOT_PATCH(EnergyBar, ShowEnergyUnitEffect, unitIndex);
    if (unitIndex < 0 || unitIndex >= _unitCount) return;
    const BattleConfigCA& config = *Peers().config;
    if (config.energyFullUnitEffectId.id <= 0) return;
    constexpr float designedUnits = 12;
    const float unitX = unitIndex == 0 ? static_cast<float>(_unitEffectMaskWidthOffset / 2) : 0;
    const auto play = [&](const FactoryOrder& id, float x) {
        EffectBase* effect = CreateEffect(id.id);
        if (effect == nullptr) return;
        effect->SetParent(_unitEffectMaskList[static_cast<std::size_t>(unitIndex)].Get());
        effect->SetLocalPosition(x, 0, 0);
        // Keeps the effect in proportion to the unit: with 6 units, each twice as wide as with 12,
        // it is stretched to double width.
        effect->SetScale(designedUnits / static_cast<float>(_unitCount), 1, 1);
        effect->Excute();
    };
    // The position is relative to the mask, so a unit centred at -350 needs +350 to reach the
    // bar's middle.
    play(config.energyFullUnitEffectId, unitX - std::trunc(UnitCentre(unitIndex)));
    play(config.energyFullUnitEffect2Id, unitX);
}

void EnergyBar::SetEnergyTweenPercent(float percent) { _tween->SetFillAmount(percent); }
float EnergyBar::GetEnergyBarPercent() const { return _tween->FillAmount(); }

void EnergyBar::SetEnergyBarPercent(float percent) {
    _bar->SetFillAmount(percent);
    // Only an exact 1 counts as full; a share above 1 leaves the effects as they are.
    if (percent <= 1) SetPowerEffect(percent == 1);
}

void EnergyBar::SetPowerEffect(bool isShown) {
    engine::Transform& layer = *_aboveBarEffectLayer;
    // A call with an unchanged state stops here, or the one-shot effect would play on each refresh
    // of a full bar.
    if (std::exchange(_isEnergyFullEffectShow, isShown) == isShown) return;
    if (isShown && !Owner().IsActiveInHierarchy()) return;
    if (isShown) PlayEffect(Peers().config->energyFullEffectShowId.id, &layer);
    _energyFullBarEffect.SetActive(isShown);
    _energyFullAboveEffect.SetActive(isShown);
}

void EnergyBar::SetHighLightActive(bool isActive) {
    HOT_PATCH(EnergyBar, SetHighLightActive, isActive);
    // Without this, each refresh would send the glint back to the left end.
    if (_highLight->Owner().IsActiveSelf() == isActive) return;
    _highLight->SetLocalPosition({-_highLightEndX, 0, 0});
    _highLight->Owner().SetActive(isActive);
}

void EnergyBar::Update() {
    if (!_highLight || !_highLight->Owner().IsActiveSelf()) return;
    const float x = _highLight->LocalPosition().x + _highLightSpeed;
    _highLight->SetLocalPosition({x > _highLightEndX ? -_highLightEndX : x, 0, 0});
}

void EnergyBar::AddEffect(EffectBase& effect) const {
    effect.SetParent(_aboveBarEffectLayer.Get());
    effect.SetLocalPosition(0, 0, 0);
}

void EnergyBarSub::SetEnergy(std::int32_t current, std::int32_t max) {
    HOT_PATCH(EnergyBarSub, SetEnergy, current, max);
    // Shows the last three digits, so 1250 reads as 250, and touches a text only when its number
    // changed.
    if (std::exchange(_currentCost, current) != current)
        RequireText(GetTransform(), "Cost").SetText(SpriteDigits(current % 1000));
    if (std::exchange(_currentCostMax, max) != max)
        RequireText(GetTransform(), "CostMax").SetText(SpriteDigits(max % 1000));
}

CostView::CostView(engine::Transform& cardArea)
    : _energyBar(RequirePart<EnergyBar>(cardArea, "EnergyBar")),
      _energyBarSub(RequirePart<EnergyBarSub>(cardArea, "EnergyBarSub")),
      _costSign(RequireNode(cardArea, "EnergyBar/CostUseSign")),
      _signMiddle(RequireNode(*_costSign, "Middle")),
      _signRight(RequireNode(*_costSign, "SideRight")) {
    _energyBar->Init(0);
    SetCostUseSign(false);
}

// The units are laid out again only when the maximum changes. RefreshCostView doesn't do this, so
// a new maximum has to come through here too.
void CostView::RefreshMaxCost(const TeamData& team) {
    const std::int32_t max = SafeMath::SafeNumberToInt(team.CostMax_SN());
    if (std::exchange(_shownMax, max) != max) _energyBar->SetEnergyMax(max);
}

void CostView::RefreshCostView(const TeamData& team) {
    const auto shareOfMax = [&](std::int64_t costSN) {
        return SafeMath::SafeNumberToFloat(static_cast<double>(SafeMath::Division(costSN, team.CostMax_SN())));
    };
    const std::int32_t cost = SafeMath::SafeNumberToInt(team.Cost_SN());
    const std::int32_t max = SafeMath::SafeNumberToInt(team.CostMax_SN());
    EnergyBar& bar = *_energyBar;
    _energyBarSub->SetEnergy(cost, max);
    bar.SetEnergyTweenPercent(shareOfMax(team.Cost_SN()));
    bar.SetCost(cost);
    bar.SetHighLightActive(shareOfMax(team.Cost_SN()) >= 1);
    // The bar and its full effects follow GetCurAllCostSN, while the digits, tween and glint
    // follow the team's cost.
    bar.SetEnergyBarPercent(shareOfMax(team.GetCurAllCostSN()));
}

void CostView::SetCostUseSign(bool isActive, std::int32_t cost) const {
    _costSign->Owner().SetActive(isActive);
    if (!isActive) return;
    constexpr float margin = 10;
    constexpr float middleWidth = 100;
    // Three units of 50 give 160: the middle is scaled to 1.6 and the right side moved to 160.
    const float length = _energyBar->costWidth() * static_cast<float>(cost) + margin;
    const engine::Vector3 right = _signRight->LocalPosition();
    _signMiddle->SetLocalScale({length / middleWidth, 1, 1});
    _signRight->SetLocalPosition({length, right.y, right.z});
    _costSign->SetAsLastSibling();
}

}  // namespace rail::battle
