/*
 * Moves a fish around inside its tank by choosing to wait or swim, turning towards a heading with
 * a tween and pushing a rigid body forward each physics step. SetOwner starts it off: it measures
 * the tank, picks a first heading and calls RandomMoveState, which FixedStep calls again whenever
 * the current decision runs out. Contacts arrive through callbacks that CreateView installs. They
 * only edit `_touching`, and FixedStep later turns that list into new headings. DoRotate is the
 * one way to change heading while swimming, so `targetForward` and the running tween stay in
 * agreement.
 */
#include "home/creatures/home_fish.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/class_extend.h"
#include "engine/math/random.h"
#include "engine/time/clock.h"
#include "engine/tween/transform_tweens.h"
#include "home/rooms/home_manager.h"
#include "records/home_creature_pos_vo.h"
#include "records/home_furniture_skin_ca.h"
#include "resources/loading/held_assets.h"
#include "train/touch/contact_relays.h"

namespace rail::home {

using engine::Random;
using engine::Vector3;

namespace {

constexpr float tankMargin = 0.1f;
constexpr float fastSpeed = 1.2f, fastMoveTime = 1.5f;  // of a dart, for every kind of fish

Vector3 Horizontal(const Vector3& v) { return {v.x, 0, v.z}; }

// Which way to go along one axis, and the range of how strongly.
struct Steering {
    float sign, low, high;
};

Steering SteerWithin(float min, float max, float lowLimit, float highLimit) {
    // The upper limit is tested first, so a box too close to both ends heads back down the axis.
    // With limits of -1 and 1, a box that reaches 0.95 is past 0.9 and gets sign -1 at strength
    // 0.7; one well inside gets a random sign and a range of 0.3 to 1.
    if (max > highLimit - tankMargin) return {-1, 0.7f, 0.7f};
    if (min < lowLimit + tankMargin) return {1, 0.7f, 0.7f};
    return {Random::Range(0, 2) == 0 ? 1.0f : -1.0f, 0.3f, 1};
}

}  // namespace

void HomeFish::Init() {
    HOT_PATCH(HomeFish, Init);
    HomeCreature::Init();
    // IsDesigning reads this without a check, so Init must run before any step or decision.
    _homeManager = _cbus->Get<HomeManager>();
}

void HomeFish::InitParams() {
    HOT_PATCH(HomeFish, InitParams);
    HomeCreature::InitParams();
    speed = static_cast<float>(ca().speed);
    timeRecord = 0;
    isFast = _isSwimming = false;
}

void HomeFish::RecyclePrivate() {
    HOT_PATCH(HomeFish, RecyclePrivate);
    // Contacts and the turn belong to the tank being left. The tween drives this fish's transform,
    // so it ends before the base class takes the fish back.
    _touching.clear();
    if (tween) tween->Kill();
    HomeCreature::RecyclePrivate();
}

engine::GameObject& HomeFish::CreateView() {
    engine::GameObject& view = Spawn(ca().resDir, *this);
    _render = view.GetComponentInChildren<engine::Renderer>();
    if (_render) {
        _extents = _render->GetBounds().extents;
        capsuleCollider = _render->GetComponent<engine::CapsuleCollider>();
    }
    if (capsuleCollider) {
        const Vector3 scale = view.GetTransform().LocalScale();
        // A capsule whose height is less than its diameter is really a sphere, so the larger value
        // counts: height 0.2 and radius 0.3 give 0.3, not 0.1.
        halfFishHeadOffset = std::max(capsuleCollider->height / 2, capsuleCollider->radius) * scale.x;
        halfFishHeight = capsuleCollider->radius * scale.y;
    }
    _rigidbody = ClassExtend::AddComponentIfNoExist<engine::RigidBody>(view);
    // Depth is steered by `ySpeed` alone; gravity would drag the fish to the bottom.
    _rigidbody->useGravity = false;
    auto& contacts = ClassExtend::AddComponentIfNoExist<train::CollisionHandler>(view);
    contacts.onCollisionEnter = [self = Ref(*this)](const engine::Collision& hit) { self->CollisionBegin(hit); };
    contacts.onCollisionExit = [self = Ref(*this)](const engine::Collision& hit) { self->CollisionEnd(hit); };
    return view;
}

void HomeFish::SetOwner(HomeFurniture* fur) {
    HOT_PATCH(HomeFish, SetOwner, fur);
    HomeCreature::SetOwner(fur);
    // Uses the fish's half sizes from CreateView and must come before RandomMoveState, which
    // steers by the limits set here.
    if (!owner->viewPart.boxColliders.empty()) MeasureTank();
    targetForward = Random::Range(0, 2) == 0 ? Vector3::right : -Vector3::right;
    // The heading has to be set before the first decision, because GetTimeBounds builds a rotation
    // from it.
    GetTran().SetForward(targetForward);
    RandomMoveState();
}

void HomeFish::MeasureTank() {
    for (const Ref<engine::BoxCollider>& box : owner->viewPart.boxColliders) box->isTrigger = true;  // it swims in them
    const Vector3 outside = owner->BoxBounds().Size();
    Vector3 inside = outside;
    // The first configured size, if there is one, replaces the collider's size as the room to swim
    // in. The vertical middle still comes from the collider.
    if (const auto& sizes = owner->skinCA().creaturePosList; !sizes.empty()) {
        inside = {static_cast<float>(sizes[0].x), static_cast<float>(sizes[0].y), static_cast<float>(sizes[0].z)};
    }
    const Vector3 half = inside * owner->view->GetTransform().LocalScale() / 2 - Vector3::one * tankMargin;
    // The limits apply to the fish's position, not its body, so its own size is taken off. An
    // inside width of 4 at scale 1 gives a half of 1.9, and a head offset of 0.3 then leaves -1.6
    // to 1.6. The position is at the fish's underside, so only the top limit gives up its full
    // height.
    tankMin = {halfFishHeadOffset - half.x, outside.y / 2 - half.y, halfFishHeadOffset - half.z};
    tankMax = {-tankMin.x, outside.y / 2 + half.y - 2 * halfFishHeight, -tankMin.z};
    tankLocalCenter = {0, owner->GetSelfHeight() / 2, 0};
}

void HomeFish::SetLocalPostion(Vector3 pos) {
    HOT_PATCH(HomeFish, SetLocalPostion, pos);
    HomeCreature::SetLocalPostion(RandomPos());
}

Vector3 HomeFish::RandomPos() const {
    return {Random::Range(tankMin.x, tankMax.x), Random::Range(tankMin.y, tankMax.y),
            Random::Range(tankMin.z, tankMax.z)};
}

void HomeFish::FixedStep() {
    HOT_PATCH(HomeFish, FixedStep);
    if (!isLoaded || !_view || !_view->IsActiveSelf()) return;
    // In design mode the fish has no collider, so it cannot get in the way of the furniture being
    // arranged.
    if (capsuleCollider) capsuleCollider->SetEnabled(!IsDesigning());
    const float step = engine::Clock::Get().fixedDeltaTime;
    timeRecord += step;
    fastTimeRecord += step;
    collisionCheckTimeRecord += step;
    if (isFast && fastTimeRecord > fastMoveTime) {
        isFast = false;
        speed = static_cast<float>(ca().speed);
    }
    // The swimming flag holds until the next decision, so a swimming fish keeps going through
    // `waitTime` as well.
    if (timeRecord > onceMoveTime + waitTime) RandomMoveState();
    if (IsDesigning()) _isSwimming = false;
    // Clears whatever push the last contacts gave, so that Move is the only source of motion and a
    // waiting fish does not drift.
    _rigidbody->velocity = {};
    if (!_isSwimming) return;

    ApplyWallCollision();
    // A turn takes `rotateRatio` steps. Reacting to neighbours more often would restart the tween
    // before it could finish.
    if (collisionCheckTimeRecord > step * ca().rotateRatio) {  // once per turn
        collisionCheckTimeRecord = 0;
        ApplyOtherCollision();
    }
    Move();
}

void HomeFish::Move() {
    // A level heading, as after a side wall, keeps the previous `ySpeed`, so the fish goes on
    // rising or sinking.
    if (targetForward.y != 0) ySpeed = std::copysign(speed / 2, targetForward.y);
    const Vector3 velocity = GetTran().Forward() * speed + Vector3::up * ySpeed;
    _rigidbody->MovePosition(GetTran().Position() + velocity * engine::Clock::Get().fixedDeltaTime);
}

void HomeFish::FastMove() {
    HOT_PATCH(HomeFish, FastMove);
    if (!isLoaded) return;
    isFast = true;
    fastTimeRecord = 0;
    speed = fastSpeed;
    if (_isSwimming) {
        // Winds the clock back if needed so the dart is not cut short by a new decision. With a
        // move time of 5, a record of 4.5 becomes 3.5, which leaves at least 1.5 seconds.
        timeRecord = std::min(timeRecord, onceMoveTime - fastMoveTime);
    } else {
        RandomMoveState(true);
    }
}

void HomeFish::RandomMoveState(bool forceMove) {
    HOT_PATCH(HomeFish, RandomMoveState, forceMove);
    timeRecord = 0;
    _isSwimming = false;
    // Leaves the old durations in place with the clock at zero, so FixedStep asks again after the
    // same interval until design mode ends.
    if (IsDesigning()) return;
    // A `waitProbability` of 0.3 means about three decisions in ten are to wait, unless a dart
    // forces movement.
    _isSwimming = forceMove || Random::Range(0.0f, 1.0f) >= ca().waitProbability;
    onceMoveTime = _isSwimming ? static_cast<float>(ca().moveTime) : 0;
    waitTime = Random::Range(static_cast<float>(ca().waitMinTime), static_cast<float>(ca().waitMaxTime));
    if (_isSwimming) DoRotate(RandomTargetDirection(GetTimeBounds(0)));
}

Vector3 HomeFish::RandomTargetDirection(const engine::Bounds& box) const {
    const Vector3 min = box.Min(), max = box.Max();
    // Near the top it always sinks, near the bottom it rises, and in between it rises about 35% of
    // the time. In a tank from 0 to 1, a box top at 0.95 sinks and a box bottom at 0.05 rises.
    const bool rises =
        max.y <= tankMax.y - tankMargin && (min.y < tankMin.y + tankMargin || Random::Range(0.0f, 1.0f) < 0.35f);
    const Steering x = SteerWithin(min.x, max.x, tankMin.x, tankMax.x);
    const Steering z = SteerWithin(min.z, max.z, tankMin.z, tankMax.z);
    return {x.sign * 2 * Random::Range(x.low, z.high), rises ? 1.0f : -1.0f, z.sign * 2 * Random::Range(z.low, x.high)};
}

engine::Bounds HomeFish::GetTimeBounds(float time) const {
    const auto heading = engine::Quaternion::LookRotation(Horizontal(targetForward));
    // Turning the half sizes can make them negative, hence the absolute values below. Half sizes
    // of (0.1, 0.2, 0.5) facing along x become (0.5, 0.2, -0.1), which is a box 0.5 long in x.
    const Vector3 ahead = heading * Vector3{0, ySpeed, speed} * std::max(time, 0.0f), corner = heading * _extents;
    return {.center = GetTran().LocalPosition() + Vector3::up * halfFishHeight + ahead,
            .extents = {std::abs(corner.x), std::abs(corner.y), std::abs(corner.z)}};
}

void HomeFish::DoRotate(Vector3 dircetion) {
    HOT_PATCH(HomeFish, DoRotate, dircetion);
    targetForward = dircetion;
    // Two tweens on one transform would fight over its rotation, so the old one goes first.
    if (tween) tween->Kill();
    tween = RotateLocal(GetTran(), engine::Quaternion::LookRotation(Horizontal(dircetion)).EulerAngles(),
                        static_cast<float>(ca().rotateRatio) * engine::Clock::Get().fixedDeltaTime);
}

void HomeFish::ApplyWallCollision() {
    const Vector3 heading = Horizontal(targetForward);
    Vector3 away;
    bool isVertical = false;
    for (const CollisionInfo& wall : _touching) {
        if (!wall.isWall || !wall.object || !wall.object->IsActiveSelf()) continue;
        const Vector3 side = Normalize(wall.object->GetTransform().LocalPosition() - tankLocalCenter);
        // Above 0.8 the part lies within about 37 degrees of straight up or down from the tank's
        // centre.
        if (std::abs(side.y) > 0.8f) {  // the lid or the bottom
            away.y -= side.y;
            isVertical = true;
            continue;
        }
        const Vector3 inwards = Normalize(owner->view->GetTransform().Position() + tankLocalCenter - wall.point);
        // Only walls the fish is heading into count, so one it is already leaving does not restart
        // the turn.
        if (Dot(heading, inwards) < 0) away += inwards;
    }
    if (!isVertical) away.y = 0;
    // Adding the old heading makes it veer off instead of reversing. Heading (1, 0, 0) against an
    // inward direction of (-0.8, 0, 0.6) gives (0.2, 0, 0.6).
    if (away != Vector3::zero) DoRotate(Normalize(away) + Normalize(heading));
}

void HomeFish::ApplyOtherCollision() {
    Vector3 away;
    for (const CollisionInfo& other : _touching) {
        if (other.isWall || !other.object || !other.object->IsActiveSelf()) continue;
        away += GetTran().LocalPosition() - other.object->GetTransform().LocalPosition();
    }
    if (away != Vector3::zero) DoRotate(Normalize(away) + Horizontal(targetForward));
}

void HomeFish::CollisionBegin(const engine::Collision& collision) {
    // Removes an earlier entry for the same object, so each object is listed once with its latest
    // contact point.
    CollisionEnd(collision);
    engine::GameObject& object = collision.collider->Owner();
    const engine::Transform* parent = object.GetTransform().Parent();
    // Accepts only grandchildren of the tank's view; contacts with anything else are ignored.
    if (!owner || !owner->view || parent == nullptr || parent->Parent() != &owner->view->GetTransform()) return;
    _touching.push_back({object, collision.contact.point, object.name.View().find("Wall") != std::string_view::npos});
}

void HomeFish::CollisionEnd(const engine::Collision& collision) {
    std::erase_if(_touching, [&](const CollisionInfo& info) {
        // Entries whose object is gone are swept out here too, since no exit callback may come for
        // them.
        return !info.object || info.object == &collision.collider->Owner();
    });
}

// Callers should prefer this to GetCenterPos, which uses the renderer without checking that it
// exists.
std::optional<Vector3> HomeFish::FishCenter() const {
    return isLoaded && _render ? std::optional(GetCenterPos()) : std::nullopt;
}

bool HomeFish::IsDesigning() const { return _homeManager->homeMode == HomeMode::DesignMode; }

}  // namespace rail::home
