// What a unit's view shows of its state: the health bar or the boss display, and the badges of its buffs.

#include <algorithm>
#include <cmath>

#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/battle_screen.h"
#include "battle/view/info/battle_tag.h"
#include "battle/view/info/boss_status.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/product_assets.h"
#include "battle/view/units/unit_view.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "records/ai_controller_ca.h"
#include "records/battle_config_ca.h"
#include "records/battle_tag_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Turns the stored integer into the float share that the displays take.
float ShareOf(std::int64_t percent_SN) { return SafeMath::SafeNumberToFloat(static_cast<double>(percent_SN)); }

// A negative percentage counts as no ban at all, so the displays never get a share below 0.
float BanHealShareOf(const Unit& unit) { return std::max(ShareOf(unit.property().GetBanHealPercentSN()), 0.0f); }

// A unit without a controller counts as one that uses no energy.
bool UsesEnergy(const Unit& unit) { return unit.controller != nullptr && unit.controller->ca().isUseEnergy; }

}  // namespace

void UnitView::CreateHpBar() {
    // The bar gets no parent, so it doesn't move with the unit: PlaceStatus has to position it. If
    // the template can't be instantiated, `_hpBar` isn't set, and the methods that feed or place
    // the bar skip it.
    if (engine::GameObject* bar = InstantiateTemplate(*this, "hpBarPrefab", Peers().config->hpBarPrefab, nullptr)) {
        _hpBar = &RequirePart<HpBar>(bar->GetTransform());
    }
}

// A boss that finds no free display shows the small bar.
void UnitView::ClaimHealthDisplay() {
    const UnitCA& record = _owner->ca();
    if (!record.isBoss) {
        // A view that still holds a boss display gives it back here, hidden, before it serves an
        // ordinary unit.
        hideBossStatus(false);
        if (_hpBar) _hpBar->SetName(record.name);
    } else if (!_bossStatus) {
        // Reached only while no display is held, so a repeated call doesn't claim a second one.
        // The result may be null.
        _bossStatus = Peers().screen->ClaimBossStatus();
        if (_bossStatus) {
            _bossStatus->SetName(record.name);
            _bossStatus->SetEnergyBarActive(_owner->buffSystem().Has(SpecialEffect::StaggerBar));
        }
    }
    // The boss display jumps to its first values; gliding would start from whatever it showed
    // before.
    _bossStatus ? FeedBossStatus(BarChange::Jump) : FeedHpBar();
}

void UnitView::UpdateHpBar() {
    if (_owner == nullptr) return;
    if (!_bossStatus) return FeedHpBar();
    FeedBossStatus(BarChange::Glide);
    // The values are fed in every state, but the display is visible only during the fight, so it
    // is up to date when it appears.
    const bool isFighting = Peers().control->currentState == BattleControlManager::State::Fight;
    _bossStatus->SetActive(isFighting);
    if (isFighting) _bossStatus->SetStatusTemp(_owner->ca().bossHpTemp.id);
}

void UnitView::FeedBossStatus(BarChange change) {
    // Callers must have checked that a display is held, and that there is an owner.
    BossStatus& display = *_bossStatus;
    const Property& values = _owner->property();
    display.SetLevel(_owner->lv);
    display.SetBanHealPercent(BanHealShareOf(*_owner), false);
    display.ShowHp(ShareOf(values.GetHpPercentSN()), change);
    display.ShowShield(_owner->CountShieldPercent(), change);
    const bool usesEnergy = UsesEnergy(*_owner);
    // One bar serves two values: the energy of units that use it, and for the others the value
    // behind GetSteakBarPercentSN.
    display.SetEnergyBarPercent(ShareOf(usesEnergy ? values.GetEnergyPercentSN() : values.GetSteakBarPercentSN()),
                                change == BarChange::Glide);
    // It is only ever switched on here. For units without energy, the choice made by
    // ClaimHealthDisplay or SetDelayBarActive has to stand.
    if (usesEnergy) display.SetEnergyBarActive(true);
}

void UnitView::FeedHpBar() {
    if (!_hpBar) return;
    HpBar& bar = *_hpBar;
    const Property& values = _owner->property();
    bar.SetSide(_owner->Side());
    bar.ShowBanHeal(BanHealShareOf(*_owner), BarChange::Jump);
    // A dead unit's bar is empty, which hides it, and shows again when the unit is revived.
    bar.ShowHp(_owner->isAlive ? ShareOf(values.GetHpPercentSN()) : 0, BarChange::Glide);
    bar.ShowShield(_owner->CountShieldPercent(), BarChange::Glide);
    // A dead unit loses its energy row too, whatever its controller says, and the row's values are
    // then left alone.
    const bool hasEnergyRow = _owner->isAlive && UsesEnergy(*_owner);
    bar.SetEnergyActive(hasEnergyRow);
    if (!hasEnergyRow) return;
    bar.ShowEnergy(ShareOf(values.GetEnergyPercentSN()), BarChange::Glide);
    bar.SetEnergyBarColor(_owner->GetEnergyBarColorStr());
}

void UnitView::hideBossStatus(bool isShowView) {
    HOT_PATCH(UnitView, hideBossStatus, isShowView);
    if (!_bossStatus) return;
    // Marks the display as free for another claim. With `isShowView` true it stays on screen
    // although this view has let go of it.
    _bossStatus->isUsed = false;
    // The pointer is cleared at once, so from here on UpdateHpBar feeds the small bar.
    std::exchange(_bossStatus, nullptr)->SetActive(isShowView);
}

void UnitView::SetDelayBarActive(bool isActive) {
    if (_bossStatus) _bossStatus->SetEnergyBarActive(isActive);
}

void UnitView::PlaceStatus(engine::Vector3 at) {
    if (_hpBar) {
        const engine::Vector3 moved = _owner->PeekActionOffset().ExchangeToVector3();
        // The offset of the current action is added on the flat field first, then the point is
        // turned into the view. Only x and y of the result are used; the depth stays that of `at`.
        const engine::Vector3 feet = Peers().setting->viewRotation * engine::Vector3{at.x + moved.x, at.y + moved.y, 0};
        _hpBar->SetPosition(engine::Vector3{feet.x, feet.y, at.z} + _hpOffset);
    }
    // Badges follow the unit sideways only, since their height was chosen among their neighbours
    // when they appeared. Entries whose badge is gone yield null.
    for (const ProductUse<BattleTag>& shown : _battleTagList) {
        if (BattleTag* badge = shown.Get()) badge->SetPositionX(BattleTagX());
    }
}

float UnitView::BattleTagX() const {
    const auto facing = static_cast<float>(Sign(_owner->direction()));
    // The offset is mirrored with the direction: with the container at 5 and offsets of 0.5 and
    // 0.3, the badge is at 4.2 for a positive direction and at 5.8 for a negative one.
    return _container->GetTransform().LocalPosition().x - (_battleTagOffset.x + _containerOffset.x) * facing;
}

void UnitView::AddBattleTagId(std::int32_t id) {
    HOT_PATCH(UnitView, AddBattleTagId, id);
    if (isRecycled) return;
    // The limit starts when the queue stops being empty, and later badges don't extend it. It is
    // thus the age of the whole batch, not of each badge.
    if (_battleTagIdQueue.empty()) _battleTagIdClearFrame = Peers().config->battleTagClearCD;
    _battleTagIdQueue.push_back(id);
}

// Shows the queued badges one at a time, and drops those that have waited too long.
void UnitView::UpdateBattleTag() {
    if (!_owner->isAlive) return ClearBattleTagList();
    // The wait counts down to 0 and stops there, even while nothing is queued, so a badge after a
    // quiet spell shows at once. With a `battleTagCD` of 10, the next badge comes at the 11th call
    // after the last.
    const bool isDue = _battleTagShowFrame < 1;
    _battleTagShowFrame -= !isDue;
    if (_battleTagIdQueue.empty()) return;
    if (isDue) {
        AddBattleTagView(_battleTagIdQueue.front());
        _battleTagIdQueue.pop_front();
        _battleTagShowFrame = Peers().config->battleTagCD;
    }
    // Counts only calls that began with a badge waiting. With a `battleTagClearCD` of 30 the rest
    // is dropped at the 31st such call, after that call has had its chance to show one.
    if (_battleTagIdClearFrame-- < 1) _battleTagIdQueue.clear();
}

// Units that stand together often get the same badge at once: each goes above those that would cover it.
float UnitView::FreeHeight(const engine::Transform& area, const engine::Transform& badge, engine::Vector2 at) {
    constexpr engine::Vector2 size{1.9f, 0.52f};  // in metres
    // The gap keeps a raised badge clear of the limit; with none, rounding could make it count as
    // covered by the same neighbour again and the search might not end.
    constexpr float gap = 0.01f;
    for (int i = 0; i < area.ChildCount(); ++i) {
        const engine::Transform& other = area.GetChild(i);
        if (&other == &badge || !other.Owner().IsActiveSelf()) continue;
        const engine::Vector3 taken = other.LocalPosition();
        // Two badges collide only if they are too close on both axes.
        if (std::abs(taken.x - at.x) >= size.x || std::abs(taken.y - at.y) >= size.y) continue;
        // With neighbours at heights 2 and 2.4, a badge wanted at 2 moves to 2.53, still collides
        // with the second, and ends at 2.93. The height only grows, so each neighbour can push it
        // once at most.
        at.y = taken.y + size.y + gap;
        i = -1;  // it may now cover another
    }
    return at.y;
}

void UnitView::AddBattleTagView(std::int32_t id) {
    FactoryBase& infos = *_cbus->GetFactory("BattleInfoFactory");
    const std::int32_t badgeId = Peers().config->battleTagCA.id;
    // The record is looked up first, so the factory isn't asked for a badge that has none.
    BattleTag* badge = FindCA<BattleTagCA>(infos, badgeId) == nullptr ? nullptr : infos.Produce<BattleTag>(badgeId);
    if (badge == nullptr) return;
    // Badges that are gone leave empty entries, which would otherwise pile up as long as the unit
    // lives.
    std::erase_if(_battleTagList, [](const ProductUse<BattleTag>& shown) { return shown.Get() == nullptr; });
    _battleTagList.emplace_back(badge);
    badge->RefreshRes();
    badge->SetViewByTagId(id);
    engine::Transform& area = Peers().screen->BattleTagArea();
    badge->SetParent(&area);
    // The badge is already a child of the area here, which is why FreeHeight has to leave it out
    // of the comparison.
    badge->SetPosition(BattleTagX(), FreeHeight(area, badge->Node(), {BattleTagX(), _battleTagOffset.y}));
}

// Drops the waiting badges and recycles those on screen, except the ones that are already gone.
void UnitView::ClearBattleTagList() {
    _battleTagIdQueue.clear();
    for (; !_battleTagList.empty(); _battleTagList.pop_back()) {
        if (BattleTag* badge = _battleTagList.back().Get()) badge->Recycle();
    }
}

}  // namespace rail::battle
