/*
 * Keeps suspended bullets in a ring around a unit until they are released. `AddBullet` asks the
 * kind for a slot through `TakeSlot` and places the bullet there, or releases it at once if there
 * is none. Each step `FollowOwner` renews the anchor, from which `ToWorld` turns places in the
 * ring into places in the world. The fixed kind has a set number of slots that may be empty; the
 * rotating kind has one slot per bullet, spreads them anew on each change and turns them. Releases
 * go through `RemoveBullet`, which frees the slot before it calls `Active`.
 */
#include "battle/bullets/bullet_controller.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/bullets/bullet_suspend.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/math/scalar.h"
#include "records/bullet_controller_fixed_ca.h"
#include "records/bullet_controller_rotate_ca.h"
#include "records/bullet_suspend_ca.h"

namespace rail::battle {

namespace {

constexpr float fullTurn = 2 * engine::pi;

// Brings an angle into the range from 0 to a full turn. `fmod` keeps the sign of its input, hence
// the correction: 7 becomes about 0.717, and -1 about 5.283.
float WrapRadian(float radian) {
    const float rest = std::fmod(radian, fullTurn);
    return rest < 0 ? rest + fullTurn : rest;
}

}  // namespace

void BulletControllerBase::Init() {
    HOT_PATCH(BulletControllerBase, Init);
    Product::Init();
    RequireBattle(ca());
    // Depends on the record alone, so it is computed here and not again for each use in
    // `InitParams`.
    _tilt = engine::Quaternion::Euler(static_cast<float>(ca().angleX), static_cast<float>(ca().angleY),
                                      static_cast<float>(ca().angleZ));
}

void BulletControllerBase::InitParams() {
    HOT_PATCH(BulletControllerBase, InitParams);
    Product::InitParams();
    _slots.clear();
    _anchor = {};
    _extraDepth = 0;
    OEF::Instance().Add(*this, {"Update", [this] { Update(); }});
}

void BulletControllerBase::RecyclePrivate() {
    HOT_PATCH(BulletControllerBase, RecyclePrivate);
    // The bullets go first, while the controller still has its owner.
    ClearAllBullet(false);
    SetOwner(nullptr);
    Product::RecyclePrivate();
}

void BulletControllerBase::SetOwner(Unit* unit) {
    HOT_PATCH(BulletControllerBase, SetOwner, unit);
    // Setting the same unit again must not enter the controller twice in its list. Recycled units
    // and controllers are not linked, but null always passes, as `RecyclePrivate` needs it to undo
    // the link.
    if (unit == owner || (unit != nullptr && (isRecycled || unit->isRecycled))) return;
    if (owner != nullptr) std::erase(owner->bulletControllerList, this);
    owner = unit;
    if (owner != nullptr) owner->bulletControllerList.push_back(this);
}

void BulletControllerBase::Update() {
    HOT_PATCH(BulletControllerBase, Update);
    if (!Peers().control->IsStepSkipped()) UpdatePrivate();
}

void BulletControllerBase::UpdatePrivate() { FollowOwner(); }

void BulletControllerBase::FollowOwner() {
    // Without an owner the anchor stays where it was last.
    if (owner == nullptr) return;
    _anchor = {.position = owner->GetUnitOffsetPosition().ExchangeToVector3(),
               .isTurned = owner->direction() != Direction::right,
               .isSet = true};
}

// Returns true if the formation was full and the bullet was released at once, false if it now has
// a slot. A bullet that is recycled or already in a formation is refused with an exception.
bool BulletControllerBase::AddBullet(BulletSuspend& bullet) {
    HOT_PATCH(BulletControllerBase, AddBullet, bullet);
    if (bullet.isRecycled || bullet.IsInFormation()) {
        throw InvalidOperationException(Format("{0} has been in a formation before", bullet.ca().DebugName()));
    }
    if (!_anchor.isSet) FollowOwner();  // a passive skill may fire before the first step
    // Points into `_slots`, so it is valid only until a slot is added or erased.
    BulletControllerInfo* slot = TakeSlot();
    if (slot == nullptr) {
        ReleaseExtra(bullet);
        return true;
    }
    slot->bullet = &bullet;
    Place(bullet, slot->radian);
    return false;
}

// `Active` may fire another bullet into the same full formation and so lead back here.
// `_extraDepth` counts these nested calls: the first 16 levels launch if the record allows it, the
// next one reports an error and passes false, which ends the chain.
void BulletControllerBase::ReleaseExtra(BulletSuspend& bullet) {
    constexpr std::int32_t maxDepth = 16;
    const bool isEndless = _extraDepth >= maxDepth;
    if (isEndless) {
        engine::Log::Error(Format("{0} frameEvent: launching it fires it again without end", bullet.ca().DebugName()));
    }
    Place(bullet, OriginRadian());
    bullet.SetAppearEffect();
    ++_extraDepth;
    bullet.Active(ca().isActiveExtraBullet && !isEndless);
    --_extraDepth;
}

void BulletControllerBase::RemoveBullet(BulletSuspend& bullet, bool isActive) {
    HOT_PATCH(BulletControllerBase, RemoveBullet, bullet, isActive);
    const auto slot = std::ranges::find(_slots, &bullet, &BulletControllerInfo::bullet);
    if (slot == _slots.end()) return;
    // The slot is freed before `Active` runs, so a bullet fired by the launch can already take it.
    FreeSlot(static_cast<std::size_t>(slot - _slots.begin()));
    bullet.Active(isActive);
}

void BulletControllerBase::ActiveNumberOfBullet(std::int32_t count) {
    HOT_PATCH(BulletControllerBase, ActiveNumberOfBullet, count);
    // A negative count has to be stopped before the cast, which would turn -1 into a huge number
    // and release all bullets.
    if (count > 0) ReleaseFirst(static_cast<std::size_t>(count), true);
}

void BulletControllerBase::ClearAllBullet(bool isActive) {
    HOT_PATCH(BulletControllerBase, ClearAllBullet, isActive);
    ReleaseFirst(_slots.size(), isActive);
}

// Chooses them first: a launch may add new bullets to this formation.
void BulletControllerBase::ReleaseFirst(std::size_t count, bool isActive) {
    std::vector<BulletSuspend*> chosen;
    for (const BulletControllerInfo& slot : _slots) {
        if (slot.bullet != nullptr && chosen.size() < count) chosen.push_back(slot.bullet);
    }
    // A bullet that has left the formation through an earlier launch is no longer found by
    // `RemoveBullet` and is passed over.
    for (BulletSuspend* bullet : chosen) RemoveBullet(*bullet, isActive);
}

// The point lies on a flat circle, which is then tilted: before the tilt, angle 0 is at (radius,
// 0, 0) and a quarter turn at (0, 0, radius).
void BulletControllerBase::Place(BulletSuspend& bullet, float radian) {
    const auto radius = static_cast<float>(ca().radius);
    bullet.SetSuspendPos(_tilt * engine::Vector3{engine::Cos(radian) * radius, 0, engine::Sin(radian) * radius}, *this);
}

float BulletControllerBase::OriginRadian() const {
    return static_cast<float>(ca().originAngle) * engine::degreesToRadians;
}

engine::Vector3 BulletControllerBase::ToWorld(engine::Vector3 fromCenter) const {
    const engine::Vector3 center = PointSN{ca().offsetX_SN, ca().offsetY_SN, ca().offsetZ_SN}.ExchangeToVector3();
    const engine::Vector3 local = center + fromCenter;
    // For an owner that does not face right, the formation makes a half turn about the vertical
    // axis: (2, 1, 3) becomes (-2, 1, -3).
    return _anchor.position + (_anchor.isTurned ? engine::Vector3{-local.x, local.y, -local.z} : local);
}

void BulletControllerFixed::InitParams() {
    BulletControllerBase::InitParams();
    const std::int32_t count = ca().maxCount;
    for (std::int32_t i = 0; i < count; ++i) {
        // The slots are spread evenly and keep their angles: four of them from an origin of 0
        // stand at 0, 90, 180 and 270 degrees.
        _slots.push_back({.radian = OriginRadian() + fullTurn * static_cast<float>(i) / static_cast<float>(count)});
    }
}

// Takes the first gap, so a place that was freed is filled again before later ones.
BulletControllerBase::BulletControllerInfo* BulletControllerFixed::TakeSlot() {
    const auto empty = std::ranges::find(_slots, nullptr, &BulletControllerInfo::bullet);
    return empty == _slots.end() ? nullptr : &*empty;
}

void BulletControllerRotate::InitParams() {
    BulletControllerBase::InitParams();
    // Speed along the ring divided by the radius is radians per second, and by `fps` radians per
    // step: speed 6, radius 2 and 30 steps give 0.1. A radius of 0 gives no finite number, which
    // is caught below.
    _radianFrame = static_cast<float>(ca().speed / (ca().radius * Peers().setting->fps));
    if (!ca().isForward) _radianFrame = -_radianFrame;
    if (std::isfinite(_radianFrame)) return;
    _radianFrame = 0;
    engine::Log::Error(Format("{0} radius: a ring of radius {1} can't turn", ca().DebugName(), ca().radius));
}

// New slots are added at the back, so the front holds the bullet that has been in the ring
// longest.
void BulletControllerRotate::RemoveBullet(bool isActive) {
    if (!_slots.empty()) RemoveBullet(*_slots.front().bullet, isActive);
}

void BulletControllerRotate::UpdatePrivate() {
    BulletControllerBase::UpdatePrivate();
    for (BulletControllerInfo& slot : _slots) {
        slot.radian = WrapRadian(slot.radian + _radianFrame);
        // The bullet is used without a null check, as a slot here exists only with one:
        // `AddBullet` fills it right after `TakeSlot`, and `FreeSlot` erases it whole.
        Place(*slot.bullet, slot.radian);
    }
}

BulletControllerBase::BulletControllerInfo* BulletControllerRotate::TakeSlot() {
    if (GetCurrentBullentCount() >= ca().maxCount) return nullptr;
    // The origin angle matters only for the first bullet of an empty ring; for later ones `Spread`
    // replaces it.
    _slots.push_back({.radian = WrapRadian(OriginRadian())});
    Spread();
    return &_slots.back();
}

// If the first slot goes, the next one becomes first, and the others are spread from its angle.
void BulletControllerRotate::FreeSlot(std::size_t index) {
    _slots.erase(_slots.begin() + static_cast<std::ptrdiff_t>(index));
    Spread();
}

// The first keeps its angle. The bullets jump to their new places at the next update.
void BulletControllerRotate::Spread() {
    for (std::size_t i = 1; i < _slots.size(); ++i) {
        // With three bullets and the first at 1 radian, the others come to about 3.09 and 5.19. If
        // one leaves, the second of the remaining two goes to about 4.14.
        _slots[i].radian = WrapRadian(_slots[i - 1].radian + fullTurn / static_cast<float>(_slots.size()));
    }
}

}  // namespace rail::battle
