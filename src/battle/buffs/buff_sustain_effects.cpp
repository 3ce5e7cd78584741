// What a lasting buff shows on its unit. Nothing here changes the battle.

#include "battle/buffs/buff_roles.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/unit.h"
#include "battle/view/battle_infos.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_change_sustain_effect_ca.h"
#include "records/buff_effect_fvo.h"
#include "records/buff_sustain_level_effect_fvo.h"
#include "records/unit_ca.h"
#include "records/unit_view_ca.h"

namespace rail::battle {

namespace {

// How far in front of the unit an effect is drawn, in metres.
constexpr float passingEffectOffsetZ = 0.2f;
// SetEffect uses this distance just for EffectPoint::Effect; at the other points the depth comes
// from the point itself.
constexpr float lastingEffectOffsetZ = 0.5f;

// Calls `show` with the record of each buff that replaces the effects of `buffId`; returns whether there was one.
template <class Show>
bool ForEachEffectReplacement(BuffCarrier& carrier, std::int32_t buffId, Show show) {
    bool isReplaced = false;
    // Each matching buff gets its turn, so several replacements show together. The result tells
    // the caller to leave out the buff's own effects.
    for (auto& replacement : carrier.buffSystem().GetSpecialLink<SpecialEffect::ChangeSustainEffect>().WithEnded()) {
        if (replacement.ca().buffId.id != buffId) continue;
        show(replacement.ca());
        isReplaced = true;
    }
    return isReplaced;
}

}  // namespace

void BuffSustain::CreateAppearEffect(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffSustain, CreateAppearEffect, target);
    // An empty list also rules out replacements: a buff without appear effects of its own shows
    // none from others either. The same goes for the disappear effects below.
    Unit* unit = ca().appearEffectList.empty() ? nullptr : target.AsUnit();
    if (unit == nullptr) return;
    const auto show = [&](const BuffChangeSustainEffectCA& other) {
        PlayEffect(other.appearEffectId.id, *unit,
                   {other.appearEffectPointType, other.appearOffsetX, other.appearOffsetY});
    };
    if (ForEachEffectReplacement(target, ca().id, show)) return;
    for (const BuffEffectFVO& entry : ca().appearEffectList) {
        PlayEffect(entry.effectId.id, *unit, {entry.effectPointType, entry.offsetX, entry.offsetY});
    }
}

void BuffSustain::CreateDisappearEffect() {
    Unit* unit = ca().disappearEffectList.empty() ? nullptr : targetUnit();
    if (unit == nullptr) return;
    const auto show = [&](const BuffChangeSustainEffectCA& other) {
        PlayEffect(other.disappearEffectId.id, *unit,
                   {other.disappearEffectPointType, other.disappearOffsetX, other.disappearOffsetY});
    };
    if (ForEachEffectReplacement(*unit, ca().id, show)) return;
    for (const BuffEffectFVO& entry : ca().disappearEffectList) {
        PlayEffect(entry.effectId.id, *unit, {entry.effectPointType, entry.offsetX, entry.offsetY});
    }
}

// The effect isn't kept in _lastingEffects, so ClearLastingEffects won't recycle it. Unlike a
// lasting effect, it gets neither the view's exchange nor its scale.
void BuffSustain::PlayEffect(std::int32_t effectId, Unit& unit, const EffectPlace& place) {
    if (EffectBase* effect = CreateEffect(OwnersEffectId(effectId))) {
        SetEffect(*effect, unit, passingEffectOffsetZ, place);
    }
}

void BuffSustain::OnLevelChangeEffect() {
    HOT_PATCH_UPPER(BuffSustain, OnLevelChangeEffect);
    if (ca().buffEffectByLevel.empty() || target() == nullptr || ShowReplacedLastingEffects()) return;
    // Sorted from the highest level down. Below the lowest one, whatever is shown stays.
    for (const BuffSustainLevelEffectFVO& band : ca().buffEffectByLevel) {
        if (band.level > Level) continue;
        // With bands at 5, 3 and 1, levels 3 and 4 both pick band 3, so going from one to the
        // other leaves the running effects alone instead of restarting them.
        if (band.level == _shownLevel) return;
        // Clearing resets _shownLevel to -1, so the new band has to be stored after it.
        ClearLastingEffects();
        _shownLevel = band.level;
        for (const std::int32_t id : {band.effectIdFirst.id, band.effectIdSecond.id, band.effectIdThird.id}) {
            // Unused slots need no check here, as UpgradeEffect ignores ids below 1.
            UpgradeEffect(id, {band.effectPointType, band.offsetX, band.offsetY});
        }
        return;
    }
}

bool BuffSustain::ShowReplacedLastingEffects() {
    if (!target()->buffSystem().Has(SpecialEffect::ChangeSustainEffect)) return false;
    // This runs even if no replacement turns out to be meant for this buff. As it also resets
    // _shownLevel, the caller then builds the buff's own effects again rather than taking them for
    // shown.
    ClearLastingEffects();
    return ForEachEffectReplacement(*target(), ca().id, [this](const BuffChangeSustainEffectCA& other) {
        UpgradeEffect(other.sustainEffectId.id,
                      {other.sustainEffectPointType, other.sustainOffsetX, other.sustainOffsetY});
    });
}

void BuffSustain::UpgradeEffect(std::int32_t effectId, const EffectPlace& place) {
    Unit* unit = targetUnit();
    if (effectId < 1 || unit == nullptr) return;
    EffectBase* effect = CreateEffect(OwnersEffectId(unit->GetViewExchangeEffect(effectId)));
    if (effect == nullptr) return;
    // The handle is kept so that ClearLastingEffects can recycle the effect later; an effect
    // started without it would outlive the buff's level.
    _lastingEffects.emplace_back(effect);
    SetEffect(*effect, *unit, lastingEffectOffsetZ, place);
    // Without a view, or with a scale of 0 in its record, the effect keeps the scale it came with.
    const auto scale = static_cast<float>(unit->view == nullptr ? 0 : unit->view->ca().effectScale);
    if (scale > 0) effect->SetScale(scale, scale, 1);
}

void BuffSustain::SetEffect(EffectBase& effect, Unit& unit, float offsetZ, const EffectPlace& place) {
    using Enum_Buff::EffectPoint;
    // Just the effects that ask for it follow the height of the unit's current action; for others
    // the raise is 0.
    const std::int64_t raised_SN = effect.isCountStateY() ? unit.PeekActionOffset().y_SN : 0;
    PointSN point{unit.x_SN, unit.y_SN + raised_SN, unit.z_SN};
    auto offsetX = static_cast<float>(place.offsetX);
    switch (place.point) {
        case EffectPoint::GetHit:
            point = unit.PeekHitPoint();
            point.y_SN += raised_SN;
            break;
        // The x and y of the unit are left out, as the position is taken from the view's anchor
        // below and needs just the raise on top.
        case EffectPoint::Effect: point = {0, raised_SN, unit.z_SN}; break;
        case EffectPoint::BattleCenter: point = {Peers().levels->GetFightAreaCenterX_SN(), -25000, 0}; break;
        // Twice the half height lifts the point by the full hit area: a half height of 40 adds 80.
        // It falls through to have its offset mirrored as well.
        case EffectPoint::Top: point.y_SN += 2 * unit.ca().hitAreaHalfHeight_SN; [[fallthrough]];
        // The offset follows the unit's facing, so 0.5 becomes -0.5 when the direction is
        // negative. The hit point, the view's anchor and the battle centre take it as configured.
        default: offsetX *= static_cast<float>(Sign(unit.direction()));
    }
    engine::Vector3 position = point.ExchangeToVector3();
    if (place.point == EffectPoint::Effect) {
        const engine::Vector3 anchor = unit.view == nullptr ? engine::Vector3() : unit.view->GetSustainEffectPoint();
        position = {anchor.x, anchor.y + position.y, position.z - offsetZ};
    }
    effect.SetOwner(&unit);
    effect.AddOffsetX(offsetX);
    effect.AddOffsetY(static_cast<float>(place.offsetY));
    effect.SetLocalPosition(position.x, position.y, position.z);
    effect.SetDirection(unit.direction());
    // The effect starts last, once its owner, offsets, position and direction are set.
    effect.Excute();
}

void BuffSustain::ClearLastingEffects() {
    HOT_PATCH_UPPER(BuffSustain, ClearLastingEffects);
    for (const ProductUse<EffectBase>& shown : _lastingEffects) {
        // A handle may no longer lead to an effect, so each one is checked before recycling.
        if (EffectBase* effect = shown.Get()) effect->Recycle();
    }
    _lastingEffects.clear();
    // Otherwise OnLevelChangeEffect would find its band already shown and leave the unit without
    // effects.
    _shownLevel = -1;
}

bool BuffSustain::IsExistLastingEffect() const {
    HOT_PATCH_UPPER(BuffSustain, IsExistLastingEffect);
    // Looks at the handles held, not at whether their effects still run.
    return !_lastingEffects.empty();
}

void BuffSustain::ShowLevelInfo() {
    HOT_PATCH_UPPER(BuffSustain, ShowLevelInfo);
    // Buffs whose record doesn't show levels, and carriers that aren't units, get no number.
    const Unit* unit = ca().bShowLevel ? targetUnit() : nullptr;
    FloatingInfo* number = unit == nullptr ? nullptr : Peers().infos->CreateNumber(ca().showLevelInfoId.id);
    if (number == nullptr) return;
    number->SetNumber(Level);
    number->SetPositionAt(*unit);
}

}  // namespace rail::battle
