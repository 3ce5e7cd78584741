/*
 * Implements what the concrete frame events do when they fire: hit an area, give buffs, create
 * bullets or play a movie. Fire is called from Excute, so the snapshot and position are already
 * set. Units come from a rectangle test, a filtered search or the snapshot's target list and are
 * copied into _targets, then each goes to GiveBuff or CreateBullet, which also do the counting.
 */
#include "battle/actions/frame_event_kinds.h"

#include "battle/actions/hit_test_manager.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/target_search.h"
#include "battle/bullets/bullet_base.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/view/battle_movie.h"
#include "battle/view/battle_sound.h"
#include "records/bullet_base_ca.h"
#include "records/frame_event_add_buff_ca.h"
#include "records/frame_event_attack_ca.h"
#include "records/frame_event_create_bullet_ca.h"
#include "records/frame_event_play_movie_ca.h"

namespace rail::battle {

void FrameEventAttack::Fire() {
    const Unit& attacker = GetOwner();
    _targets = Peers().hitTests->HitTestRectReturnAll({
        .x_SN = _position.x_SN,
        .y_SN = _position.y_SN,
        .halfWidth_SN = _wHalf_SN,
        .halfHeight_SN = _hHalf_SN,
        .hitMask = snapshot->targetMask,
        .fromSide = attacker.Side(),
    });
    if (_targets.empty()) return;
    for (Unit* unit : _targets) GiveBuff(*unit, *unit);
    // One sound per firing, however many units were hit, and none if the area was empty.
    if (Sound* sound = CreateSound(attacker.GetViewExchangeSound(ca().hitSoundID.id))) sound->Play();
}

void FrameEventAddBuffToSelf::Fire() { GiveBuff(GetOwner(), GetOwner()); }

void FrameEventAddBuff::Fire() {
    snapshot->CopyTargetList(_targets);
    ChooseTargets(ca().targetType, _targets);
    for (Unit* unit : _targets) {
        // The buff is made for the owner, at the owner's position, but added to the unit.
        // ChooseTargets can leave a null entry, hence the check.
        if (unit != nullptr) GiveBuff(GetOwner(), *unit);
    }
}

void FrameEventCreateBullet::Fire() {
    const PointSN point{snapshot->targetX_SN, snapshot->targetY_SN, snapshot->targetZ_SN};
    std::int32_t mask = snapshot->targetMask;
    if (ca().isUseTargetFilter) {
        // The filter's mask replaces the snapshot's for the search and is also passed on to the
        // bullets.
        mask = TargetSearch::MaskOf(ca().targetFilterType, GetOwner(), mask);
        const TargetSearch search{
            .owner = GetOwner(),
            .type = ca().targetFilterType,
            .mask = mask,
            .x_SN = point.x_SN,
            .y_SN = point.y_SN,
            .referenceX_SN = _position.x_SN,
            .target = snapshot->target.Get(),
        };
        search.Run(ca(), _targets);
    } else {
        snapshot->CopyTargetList(_targets);
    }

    // Fires a single bullet without a target unit, whatever units were found. With the area's
    // center at 5000 and an offset of -300 it aims at x 4700 and y 0.
    if (ca().targetType == Enum_Unit::CreateBulletTargetType::FixedPosition) {
        const std::int64_t x_SN = Peers().levels->GetFightAreaCenterX_SN() + ca().offSetX_SN;
        return CreateBullet(nullptr, {x_SN, 0, ca().offSetZ_SN}, mask);
    }
    ChooseTargets(ca().targetType, _targets);
    // An entry may be null, and CreateBullet decides whether that bullet can do without a unit. An
    // empty list creates none.
    for (Unit* unit : _targets) CreateBullet(unit, point, mask);
}

void FrameEventCreateBullet::CreateBullet(Unit* target, PointSN point, std::int32_t targetMask) {
    constexpr std::int64_t depthNudge_SN = 10;  // so that the bullet isn't drawn in its owner's plane
    FactoryBase& factory = *Peers().bulletFactory;
    // A null owner is accepted here and leaves the record's bullet id as it is.
    const std::int32_t id = owner != nullptr ? owner->GetViewExchangeBullet(ca().bulletId.id) : ca().bulletId.id;
    // Asked of the record before a bullet is produced, so that none has to be given back.
    if (target == nullptr && BulletBase::NeedsTargetUnit(GetReferenced<BulletBaseCA>(factory, id, ca(), "bulletId"))) {
        return;
    }
    auto& bullet = ProduceReferenced<BulletBase>(factory, id, ca(), "bulletId");
    bullet.isSkill = isSkill;
    bullet.SetOwner(owner);
    bullet.action = action;
    bullet.SetPositionSN(_position.x_SN, _position.y_SN, _position.z_SN + depthNudge_SN);
    bullet.SetSnapshot(*snapshot);
    bullet.SetTarget(target, point.x_SN, point.y_SN, point.z_SN, targetMask);
    bullet.SetBuffId(ca().buffId.id);
    // Passing true leaves the targets out: four bullets of one firing add one search here and no
    // targets.
    RecordSkillFindTimesAndTargets(true);
}

void FrameEventPlayMovie::Fire() { PlayMovie(ca()); }

}  // namespace rail::battle
