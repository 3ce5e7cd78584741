/*
 * Casts rays at the enabled colliders and runs the fixed physics step. Step moves the bodies, then
 * FindTouches places all colliders and hands close pairs to Resolve, which records a touch and
 * pushes overlapping solids apart. Step then compares the new touches with those of the step
 * before, and Report tells the listeners on both sides what began, went on or ended. Listeners run
 * after the search is done, and touches hold Refs because a listener may destroy a collider.
 */
#include "engine/physics/physics.h"

#include <algorithm>

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "engine/time/loop.h"

namespace rail::engine {

namespace {

// Keeps a body that was pushed out to the surface in contact with it.
constexpr float contactMargin = 0.01f;

// Finds the nearest enabled body on the object or above it. A disabled body is passed over and the
// search goes on upwards; null means that nothing moves the collider.
RigidBody* BodyOf(const Collider& collider) {
    for (const Transform* node = &collider.GetTransform(); node != nullptr; node = node->Parent()) {
        if (auto* body = node->GetComponent<RigidBody>(); body != nullptr && body->IsEnabled()) return body;
    }
    return nullptr;
}

// A cheap test before the exact one. It includes the margin, or pairs that Resolve still counts as
// touching would be dropped here.
bool AreNear(const Bounds& a, const Bounds& b) {
    const Vector3 offset = a.center - b.center, reach = a.extents + b.extents + Vector3::one * contactMargin;
    return std::abs(offset.x) <= reach.x && std::abs(offset.y) <= reach.y && std::abs(offset.z) <= reach.z;
}

template <class Call>
void TellListeners(const Ref<GameObject>& object, const Call& call) {
    // By index: a listener may add components or destroy the object.
    for (std::size_t i = 0; object && i < object->Components().size(); ++i) {
        if (auto* listener = ComponentCast<ContactListener>(object->Components()[i].get())) {
            Callback::Run([&] { call(*listener); });
        }
    }
}

}  // namespace

std::vector<ColliderHit> PhysicsRaycaster::Raycast(Vector2 screen) const {
    const auto* camera = GetComponent<Camera>();
    if (camera == nullptr || !camera->IsEnabled() || !camera->PixelRect().Contains(screen)) return {};
    // A layer must be in both masks to be hit, and the distance is limited to the depth between
    // the clip planes.
    return Physics::Get().RaycastAll(camera->ScreenPointToRay(ToVector3(screen)),
                                     camera->farClipPlane - camera->nearClipPlane, eventMask & camera->cullingMask);
}

void PhysicsRaycaster::OnEnable() { Physics::Get()._raycasters.push_back(this); }

void PhysicsRaycaster::OnDisable() { std::erase(Physics::Get()._raycasters, this); }

Physics::Physics() {
    Loop::Get().Join(Phase::Physics, [this] { Step(); });
}

std::optional<ColliderHit> Physics::Raycast(const Ray& ray, float maxDistance, int layerMask) const {
    const std::vector<ColliderHit> hits = RaycastAll(ray, maxDistance, layerMask);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::vector<ColliderHit> Physics::RaycastAll(const Ray& ray, float maxDistance, int layerMask) const {
    std::vector<ColliderHit> hits;
    for (Collider* collider : _colliders) {
        // Masking with 31 keeps the shift within the bits of an int. Layer 5 is tested against bit
        // 5, so a mask of 32 lets it through.
        if ((layerMask >> (collider->Owner().layer & 31) & 1) == 0) continue;
        const std::optional<float> distance = Intersect(ray, collider->WorldShape());
        if (distance && *distance <= maxDistance) hits.push_back({collider, ray.PointAt(*distance), *distance});
    }
    std::ranges::stable_sort(hits, {}, &ColliderHit::distance);
    return hits;
}

void Physics::Step() {
    // Touches that are left after the last body was disabled still need one more step, which
    // reports their end.
    if (_bodies.empty() && _touches.empty()) return;
    for (RigidBody* body : _bodies) body->Advance(Clock::Get().fixedDeltaTime, gravity);
    _lastTouches.swap(_touches);
    FindTouches();

    // Compares pairs in either order, since enabling a collider again moves it to the end of the
    // list and can swap the two. A pair whose isTrigger changed counts as another touch, so the
    // old kind ends and the new one begins.
    const auto isIn = [](const std::vector<Touch>& touches, const Touch& wanted) {
        return std::ranges::any_of(touches, [&](const Touch& touch) {
            return touch.isTrigger == wanted.isTrigger &&
                   ((touch.first == wanted.first && touch.second == wanted.second) ||
                    (touch.first == wanted.second && touch.second == wanted.first));
        });
    };
    for (const Touch& touch : _lastTouches) {
        if (!isIn(_touches, touch)) Report(touch, Change::Exit);
    }
    for (const Touch& touch : _touches) Report(touch, isIn(_lastTouches, touch) ? Change::Stay : Change::Enter);
}

void Physics::FindTouches() {
    _touches.clear();
    _placed.clear();
    for (Collider* collider : _colliders) {
        // Shapes are taken once per search, so a push in Resolve shows in the shapes of the next
        // step.
        const Shape shape = collider->WorldShape();
        _placed.push_back({collider, BodyOf(*collider), shape, BoundsOf(shape)});
    }
    for (const Placed& first : _placed) {
        if (first.body == nullptr) continue;
        for (const Placed& second : _placed) {
            // A pair in which both colliders have bodies comes up twice and is skipped when the
            // second is earlier in the list. A collider without a body is never first, so its pair
            // comes up once and must not be skipped.
            const bool isSeen = second.body != nullptr && &second < &first;
            if (!isSeen && second.body != first.body && AreNear(first.bounds, second.bounds)) Resolve(first, second);
        }
    }
}

void Physics::Resolve(const Placed& first, const Placed& second) {
    const bool isTrigger = first.collider->isTrigger || second.collider->isTrigger;
    const bool movesFirst = !first.body->isKinematic, movesSecond = second.body != nullptr && !second.body->isKinematic;
    if (!isTrigger && !movesFirst && !movesSecond) return;
    // Solids count as touching up to the margin apart, so a body that was just pushed out to the
    // surface keeps its contact instead of ending and beginning it in turns. Triggers get no
    // margin.
    const std::optional<ContactPoint> contact = FindContact(first.shape, second.shape, isTrigger ? 0 : contactMargin);
    if (!contact) return;
    _touches.push_back({first.collider, second.collider, *contact, isTrigger});
    if (isTrigger || contact->separation >= 0) return;

    // Two movable bodies share the way out: at a separation of -0.2 each moves 0.1, while a single
    // movable one goes the full 0.2.
    const float depth = -contact->separation / (movesFirst && movesSecond ? 2 : 1);
    if (movesFirst) first.body->PushOut(contact->normal, depth);
    if (movesSecond) second.body->PushOut(-contact->normal, depth);
}

void Physics::Report(const Touch& touch, Change change) {
    // Tells one side about the other. The normal is kept as first sees it, so side is -1 for the
    // second collider to turn it around.
    const auto tell = [&](const Ref<Collider>& own, const Ref<Collider>& other, float side) {
        if (!own || !other) return;
        Collision collision{.collider = other};
        if (change != Change::Exit) {
            collision.contact = {touch.contact.point, touch.contact.normal * side, touch.contact.separation};
            collision.contactCount = 1;
        }
        const auto call = [&](ContactListener& listener) {
            // Checked again for each listener, because the one before may have destroyed the other
            // collider, which is dereferenced below.
            if (!other) return;
            if (change == Change::Enter) {
                touch.isTrigger ? listener.OnTriggerEnter(*other) : listener.OnCollisionEnter(collision);
            } else if (change == Change::Exit) {
                touch.isTrigger ? listener.OnTriggerExit(*other) : listener.OnCollisionExit(collision);
            } else if (!touch.isTrigger) {
                listener.OnCollisionStay(collision);
            }
        };
        const RigidBody* body = BodyOf(*own);
        const Ref<GameObject> object = own->Owner(), bodyObject = body == nullptr ? nullptr : &body->Owner();
        TellListeners(object, call);
        // When collider and body share an object, its listeners have been told above and must not
        // be told twice.
        if (bodyObject != object) TellListeners(bodyObject, call);
    };
    tell(touch.first, touch.second, 1);
    tell(touch.second, touch.first, -1);
}

}  // namespace rail::engine
