/*
 * Checks the physics from the bare geometry up to falling bodies. The Shapes tests call Intersect
 * and FindContact on plain shapes, without an app. The Physics tests build a small scene with
 * AddSolid, then cast rays into it or run frames, and a ContactLog on an object collects the
 * messages it gets as one string, so that their order is checked along with their number.
 */
#include "engine/physics/physics.h"

#include <gtest/gtest.h>

#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/event_system.h"

namespace rail::engine {
namespace {

// Serves for any component that needs a place, a camera or a body as well as a collider.
template <class T>
T& AddSolid(const char* name, Vector3 position) {
    GameObject& object = GameObject::Create(name);
    object.GetTransform().SetPosition(position);
    return object.AddComponent<T>();
}

class ContactLog final : public Behaviour, public ContactListener {
public:
    void OnCollisionEnter(const Collision& collision) override {
        Note("hit", *collision.collider);
        normal = collision.contact.normal;
    }
    void OnCollisionExit(const Collision& collision) override { Note("left", *collision.collider); }
    void OnTriggerEnter(Collider& other) override {
        Note("entered", other);
        // The note must come first: the other collider is gone after this line.
        if (destroysOther) GameObject::DestroyImmediate(&other.Owner());
    }
    void OnTriggerExit(Collider& other) override { Note("exited", other); }

    std::string text;
    Vector3 normal;
    bool destroysOther = false;

private:
    // The inner brackets make a string before the text in front is joined; two plain character
    // pointers can't be added.
    void Note(const char* what, const Collider& other) { text += what + (" " + other.Owner().name.Str()) + ";"; }
};

TEST(Shapes, RaysEnterWhereTheSurfaceIs) {
    const BoxShape flat{.center = {0, 0, 5}, .extents = {1, 1, 0}};
    const Vector3 diagonal = Normalize(Vector3{1, 0, 1}), across = Normalize(Vector3{-1, 0, 1});
    // Turned by 45 degrees about the y axis, so that an edge faces the ray. It lies half a
    // diagonal before the centre: 5 - 1.4142 = 3.5858.
    const BoxShape turned{.center = {0, 0, 5}, .axes = {diagonal, Vector3::up, across}, .extents = {1, 1, 1}};
    const CapsuleShape upright{.from = {0, -1, 5}, .to = {0, 1, 5}, .radius = 1};
    // A ray that starts inside a shape misses it. For the cap, the ray passes 0.6 above the end of
    // the axis, where the round surface is sqrt(1 - 0.36) = 0.8 before it: 5 - 0.8 = 4.2.
    const struct {
        const char* name;
        Shape shape;
        Ray ray;
        float distance;  // -1 for a miss
    } cases[] = {
        {"flat box", flat, {{0.5f, 0, 0}, Vector3::forward}, 5},
        {"beside it", flat, {{1.5f, 0, 0}, Vector3::forward}, -1},
        {"behind the ray", flat, {{0, 0, 6}, Vector3::forward}, -1},
        {"an edge", turned, {{}, Vector3::forward}, 3.5858f},
        {"from inside", turned, {{0, 0, 5}, Vector3::forward}, -1},
        {"side", upright, {{0, 0.9f, 0}, Vector3::forward}, 4},
        {"cap", upright, {{0, 1.6f, 0}, Vector3::forward}, 4.2f},
        {"over the cap", upright, {{0, 2.1f, 0}, Vector3::forward}, -1},
        {"along the axis", upright, {{0, 9, 5}, -Vector3::up}, 7},
        {"from inside a capsule", upright, {{0, 0.5f, 5}, -Vector3::up}, -1},
    };
    for (const auto& c : cases) EXPECT_NEAR(Intersect(c.ray, c.shape).value_or(-1), c.distance, 1e-3) << c.name;
}

TEST(Shapes, ContactsPointAwayFromTheOtherShape) {
    const BoxShape box{.extents = {1, 1, 1}};
    const CapsuleShape lying{.from = {-5, 1.4f, 0}, .to = {5, 1.4f, 0}, .radius = 0.5f};
    // The normal points from the other shape to the first, so swapping the two turns it round. A
    // negative separation is the depth of the overlap: the lying capsule reaches down to 1.4 - 0.5
    // = 0.9, which is 0.1 into the box. The two boxes overlap by 0.3 along x and 1.5 along y, and
    // the smaller one decides.
    const struct {
        const char* name;
        Shape shape, other;
        Vector3 normal;
        float separation;  // 1 for no contact
    } cases[] = {
        {"capsule across a box", lying, box, Vector3::up, -0.1f},
        {"box under a capsule", box, lying, -Vector3::up, -0.1f},
        {"crossed capsules", CapsuleShape{{0, 2, -5}, {0, 2, 5}, 0.5f}, lying, Vector3::up, -0.4f},
        {"boxes", BoxShape{.center = {1.7f, 0.5f, 0}, .extents = {1, 1, 1}}, box, Vector3::right, -0.3f},
        {"clear of a corner", CapsuleShape{{1.4f, 1.4f, 0}, {1.4f, 1.4f, 0}, 0.5f}, box, {}, 1},
    };
    for (const auto& c : cases) {
        const ContactPoint contact = FindContact(c.shape, c.other).value_or(ContactPoint{.separation = 1});
        EXPECT_NEAR(contact.separation, c.separation, 1e-3) << c.name;
        EXPECT_LT(Distance(contact.normal, c.normal), 0.01) << c.name;
    }
}

TEST(Physics, RaysHitTheNearestEnabledColliderOfTheWantedLayers) {
    const HeadlessApp app;
    auto& far = AddSolid<BoxCollider>("far", {0, 0, 10});
    // A negative scale mirrors the box but must not turn it inside out: it is 4 deep, and its near
    // side lies at 10 - 2 = 8.
    far.GetTransform().SetLocalScale({1, 1, -4});
    far.Owner().layer = 5;
    auto& near = AddSolid<CapsuleCollider>("near", {0, 0, 3});
    const Physics& physics = Physics::Get();
    const Ray ray{{}, Vector3::forward};
    EXPECT_EQ(physics.Raycast(ray)->collider, &near);
    EXPECT_FLOAT_EQ(physics.Raycast(ray, Physics::unlimited, 1 << 5)->distance, 8);
    near.SetEnabled(false);
    // The 7 is the greatest distance, not a layer mask, and the box begins at 8.
    EXPECT_FALSE(physics.Raycast(ray, 7));
    GameObject::DestroyImmediate(&far.Owner());
    EXPECT_FALSE(physics.Raycast(ray));
}

TEST(Physics, ThePointerReachesCollidersThroughARaycaster) {
    const HeadlessApp app;
    const auto& events = GameObject::Create("events").AddComponent<EventSystem>();
    auto& raycaster = AddSolid<Camera>("camera", {}).Owner().AddComponent<PhysicsRaycaster>();
    const auto& box = AddSolid<BoxCollider>("box", {0, 0, 10});
    PointerEvent pointer;
    // The middle of a screen of 1920 by 1080, where a camera without a turn looks straight along z
    // at the box.
    pointer.position = {960, 540};
    ASSERT_EQ(events.RaycastAll(pointer).size(), 1u);
    EXPECT_EQ(events.RaycastAll(pointer)[0].object, &box.Owner());
    raycaster.SetEnabled(false);
    EXPECT_TRUE(events.RaycastAll(pointer).empty());
}

TEST(Physics, ABodyFallsThroughTriggersAndRestsOnSolids) {
    HeadlessApp app;
    AddSolid<BoxCollider>("floor", {});
    auto& gate = AddSolid<BoxCollider>("gate", {0, 3, 0});
    gate.isTrigger = true;
    const auto& gateLog = gate.Owner().AddComponent<ContactLog>();
    auto& body = AddSolid<RigidBody>("body", {0, 5, 0});
    // The collider sits on a child. The body's own log hears of its contacts, while the gate's log
    // names the child, "ball".
    GameObject::Create("ball", body.GetTransform()).AddComponent<CapsuleCollider>();
    const auto& log = body.Owner().AddComponent<ContactLog>();

    app.Frames(120);
    // The floor's upper side is at 0.5, and the ball's centre rests 0.5 above it.
    EXPECT_NEAR(body.GetTransform().Position().y, 1, 0.02);
    EXPECT_EQ(log.text, "entered gate;exited gate;hit floor;");
    EXPECT_EQ(log.normal, Vector3::up);
    EXPECT_EQ(gateLog.text, "entered ball;exited ball;");

    // Far off the floor, which ends at x = 0.5. The next physics step reports the parting.
    body.MovePosition({9, 0, 0});
    app.Step();
    EXPECT_TRUE(log.text.ends_with("hit floor;left floor;"));
}

TEST(Physics, AListenerMayDestroyWhatItTouches) {
    HeadlessApp app;
    auto& gate = AddSolid<BoxCollider>("gate", {});
    gate.isTrigger = true;
    auto& log = gate.Owner().AddComponent<ContactLog>();
    log.destroysOther = true;
    for (const char* name : {"a", "b"})
        AddSolid<BoxCollider>(name, {}).Owner().AddComponent<RigidBody>().isKinematic = true;
    app.Frames(3);
    // Each is destroyed at its first touch, so no "exited" follows, and losing the first doesn't
    // keep the second from being reported.
    EXPECT_EQ(log.text, "entered a;entered b;");
}

}  // namespace
}  // namespace rail::engine
