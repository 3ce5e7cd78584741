/*
 * Runs the part of a firing that all frame events share. Excute stores the snapshot and the
 * position, then calls the virtual Fire of the concrete kind. Fire can narrow its units with
 * ChooseTargets and hand out buffs with GiveBuff, which also updates the statistics. Both rely on
 * the snapshot from Excute, and GiveBuff needs an owner too, as GetOwner throws without one.
 */
#include "battle/actions/frame_event.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "battle/actions/card_statistics.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/frame_event_ca.h"

namespace rail::battle {

void FrameEventBase::Init() {
    HOT_PATCH(FrameEventBase, Init);
    Product::Init();
    RequireBattle(ca());
}

void FrameEventBase::RecyclePrivate() {
    HOT_PATCH(FrameEventBase, RecyclePrivate);
    owner = nullptr;
    action = {};
    snapshot = nullptr;
    isSkill = false;
    SetParams(0, 0);
    Product::RecyclePrivate();
}

void FrameEventBase::SetParams(std::int64_t wHalf_SN, std::int64_t hHalf_SN) {
    _wHalf_SN = wHalf_SN;
    _hHalf_SN = hHalf_SN;
}

void FrameEventBase::Excute(Snapshot* attacker, std::int64_t xSN, std::int64_t y_SN, std::int64_t z_SN) {
    HOT_PATCH(FrameEventBase, Excute, attacker, xSN, y_SN, z_SN);
    if (attacker == nullptr || attacker->isRecycled) return;
    snapshot = attacker;
    _position = {xSN, y_SN, z_SN};
    _isRecordFindTimes = true;
    Fire();
}

void FrameEventBase::RecordSkillFindTimesAndTargets(bool isBullet) {
    HOT_PATCH(FrameEventBase, RecordSkillFindTimesAndTargets, isBullet);
    // The flag is set by Excute and used up by the first call. Three buffs given in one firing
    // count as one search and three targets.
    if (std::exchange(_isRecordFindTimes, false)) CountForPlayedCard(owner, snapshot, SkillFlow::findtimes);
    if (!isBullet) CountForPlayedCard(owner, snapshot, SkillFlow::findtargets);
}

Unit& FrameEventBase::GetOwner() const {
    if (owner == nullptr) throw NullReferenceException(Format("The frame event {0} has no owner", ca().DebugName()));
    return *owner;
}

void FrameEventBase::GiveBuff(Unit& aimedAt, Unit& receiver) {
    // Checked again for each unit, since an earlier buff of the same firing may have recycled the
    // snapshot. A buff id below 1 means no buff, and then no target is counted either.
    if (snapshot == nullptr || snapshot->isRecycled || ca().buffId.id < 1) return;
    Unit& caster = GetOwner();
    const BuffOrigin origin{
        .owner = &caster,
        .snapshot = snapshot,
        .action = action,
        .positionSN = aimedAt.GetUnitOffsetPosition(),
        .isSkill = isSkill,
        .from = ca().id,
        .fromUnitSID = caster.sid,
    };
    BuffBase* buff = Peers().buffFactory->Produce(ca().buffId.id, origin, &aimedAt);
    if (buff == nullptr) return;
    // Set before AddBuff, so the buff already has its direction when the receiver gets it.
    buff->snapshot().direction = caster.direction();
    static_cast<BuffCarrier&>(receiver).AddBuff(buff);
    RecordSkillFindTimesAndTargets(false);
}

Unit* FrameEventBase::PickRandom(std::span<Unit* const> units) {
    if (units.empty()) return nullptr;
    const auto isMarked = [](const Unit* unit) {
        return unit != nullptr && unit->buffSystem().Has(SpecialEffect::MarkTarget);
    };
    const auto markedCount = static_cast<std::size_t>(std::ranges::count_if(units, isMarked));
    if (markedCount == 0) return units[SafeMath::RandomIndex(units.size())];

    std::size_t toSkip = markedCount == 1 ? 0 : SafeMath::RandomIndex(markedCount);
    // The skip count drops only at marked units, because && stops at the others. With three marked
    // units and toSkip at 1, the first lowers it to 0 and the second is returned.
    return *std::ranges::find_if(units, [&](const Unit* unit) { return isMarked(unit) && toSkip-- == 0; });
}

void FrameEventBase::ChooseTargets(Enum_Unit::CreateBulletTargetType rule, std::vector<Unit*>& units) const {
    using enum Enum_Unit::CreateBulletTargetType;
    if (rule == OneEach) return;
    if (rule == Random || rule == OneByOne) {
        // OneByOne takes the unit at the bullet's index. With two units, index 2 is past the end
        // and leaves the list empty, so nothing is fired at.
        const auto index = static_cast<std::size_t>(snapshot->GetCreateBulletIndex());
        Unit* chosen = rule == Random ? PickRandom(units) : index < units.size() ? units[index] : nullptr;
        units.assign(chosen == nullptr ? 0 : 1, chosen);
        return;
    }
    // For the remaining rules the first listed unit wins, and the snapshot's own target is the
    // fallback.
    Unit* current = units.empty() ? snapshot->target.Readable() : units.front();
    units.assign(1, current);
}

}  // namespace rail::battle
