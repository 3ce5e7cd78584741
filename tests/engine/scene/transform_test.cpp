/*
 * Checks how a parent and a child transform convert between local and world values, hold their
 * place when reparented, stay rigid under long rotation and order their siblings. The fixture
 * makes both objects inside a HeadlessApp; the tests change the parent and then ask the child, so
 * the answers depend on the whole chain. The first two tests compare text rounded to hundredths,
 * which hides float noise.
 */
#include "engine/scene/transform.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// Rounding to whole hundredths turns 12.9999 into 1300 and a tiny negative value into 0, so the
// expected strings can be exact.
std::string Text(const Vector3& v) {
    const auto round = [](float value) { return std::to_string(std::lround(value * 100)); };
    return round(v.x) + " " + round(v.y) + " " + round(v.z);
}

class Transforms : public testing::Test {
protected:
    static Transform& Make(const char* name, Transform* parent = nullptr) {
        return parent == nullptr ? GameObject::Create(name).GetTransform()
                                 : GameObject::Create(name, *parent).GetTransform();
    }

    // Members are initialised in this order: the app has to exist before Make creates objects, and
    // parent has to be bound before child uses it.
    HeadlessApp app;
    Transform& parent = Make("parent");
    Transform& child = Make("child", &parent);
};

TEST_F(Transforms, WorldPositionCombinesAllParents) {
    struct Case {
        const char* name;
        Vector3 angles, scale, childAngles;
        const char* position;  // of a child at (1, 2, 3), in hundredths
        const char* eulerAngles;
        const char* size;
    };
    // In the first case a yaw of 90 turns x into -z and z into x, so (1, 2, 3) becomes (3, 2, -1)
    // and the parent's 10 makes it (13, 2, -1). Mirroring x reverses the sense of a turn about z,
    // so a local 30 reads as 330 in the world.
    constexpr Case cases[] = {
        {"turned", {0, 90, 0}, {1, 1, 1}, {0, 0, 30}, "1300 200 -100", "0 9000 3000", "100 100 100"},
        {"z before x before y", {90, 90, 0}, {1, 1, 1}, {}, "1200 -300 -100", "9000 9000 0", "100 100 100"},
        {"scaled", {}, {2, 3, 4}, {}, "1200 600 1200", "0 0 0", "200 300 400"},
        {"mirrored", {}, {-1, 1, 1}, {0, 0, 30}, "900 200 300", "0 0 33000", "-100 100 100"},
        {"flat", {}, {1, 1, 0}, {}, "1100 200 0", "0 0 0", "100 100 0"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        parent.SetPosition({10, 0, 0});
        parent.SetEulerAngles(c.angles);
        parent.SetLocalScale(c.scale);
        child.SetLocalPosition({1, 2, 3});
        child.SetLocalEulerAngles(c.childAngles);
        EXPECT_EQ(Text(child.Position()), c.position);
        EXPECT_EQ(Text(child.EulerAngles()), c.eulerAngles);
        EXPECT_EQ(Text(child.LossyScale()), c.size);

        // Setting world values round-trips.
        child.SetPosition(child.Position());
        child.SetRotation(child.Rotation());
        // A z scale of 0 flattens the child's depth of 3, which cannot be won back from the world
        // position and returns as 0.
        EXPECT_EQ(Text(child.LocalPosition()), c.scale.z == 0 ? "100 200 0" : "100 200 300");
        EXPECT_EQ(Text(child.LocalEulerAngles()), Text(c.childAngles));
    }
}

TEST_F(Transforms, ReparentingKeepsTheWorldOrLocalTransform) {
    parent.SetPosition({10, 0, 0});
    parent.SetEulerAngles({0, 90, 0});
    parent.SetLocalScale({2, 2, 2});
    Transform& guest = Make("guest");
    guest.SetPosition({1, 2, 3});
    guest.SetEulerAngles({0, 30, 0});
    guest.SetParent(&parent);
    EXPECT_EQ(Text(guest.Position()), "100 200 300");
    EXPECT_EQ(Text(guest.EulerAngles()), "0 3000 0");
    EXPECT_EQ(Text(guest.LossyScale()), "100 100 100");
    // To stay at world size 1 below a parent of scale 2, the guest needs a local scale of 0.5.
    EXPECT_EQ(Text(guest.LocalScale()), "50 50 50");

    guest.SetParent(nullptr);
    EXPECT_EQ(Text(guest.LocalPosition()), "100 200 300");
    guest.SetParent(&parent, Placement::KeepLocal);
    EXPECT_EQ(Text(guest.LocalPosition()), "100 200 300");
    // This call and the next would each close a loop, guest below itself or parent below its own
    // child, so neither may change guest's parent.
    guest.SetParent(&guest);
    parent.SetParent(&guest);
    EXPECT_EQ(guest.Parent(), &parent) << "nothing gets below itself";
}

TEST_F(Transforms, KeepsItsShapeOverHours) {
    for (int i = 0; i < 200'000; ++i) child.Rotate({0.3f, 0.7f, 0.1f});
    for (int i = 0; i < 10'000; ++i) {
        parent.Rotate({0.3f, 0.7f, 0.1f});
        // Every switch converts the child between world and local values, so small errors would
        // add up over 10,000 of them. The last i is odd, which leaves the child below parent.
        child.SetParent(i % 2 == 0 ? nullptr : &parent);
    }
    EXPECT_NEAR(Length(child.TransformPoint({3, 0, 0}) - child.Position()), 3, 1e-4);
    EXPECT_EQ(child.LocalScale(), Vector3::one);
}

TEST_F(Transforms, SiblingsKeepTheirOrder) {
    Transform& b = Make("b", &parent);
    Transform& c = Make("c", &parent);
    const auto order = [&] {
        std::string names;
        for (int i = 0; i < parent.ChildCount(); ++i) names += parent.GetChild(i).Owner().name.View().front();
        return names;
    };
    child.SetAsLastSibling();
    EXPECT_EQ(order(), "bcc");
    // The names "child" and "c" share a first letter, so the index has to tell which of them is
    // last.
    EXPECT_EQ(child.SiblingIndex(), 2);
    c.SetAsFirstSibling();
    EXPECT_EQ(c.SiblingIndex(), 0);
    // An index past the end is clamped to the last place, 2 among three siblings.
    b.SetSiblingIndex(99);
    EXPECT_EQ(b.SiblingIndex(), 2);
    parent.DetachChildren();
    EXPECT_EQ(parent.ChildCount(), 0);
    EXPECT_EQ(b.Parent(), nullptr);
    EXPECT_THROW(parent.GetChild(0), OutOfRangeException);
}

}  // namespace
}  // namespace rail::engine
