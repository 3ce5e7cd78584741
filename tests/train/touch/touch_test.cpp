/*
 * Checks touches on objects in the world, from the pointer through the raycast to the handler's
 * actions, and then the trigger box, the map and the follower. The fixture supplies what a touch
 * needs, an event system and a camera with a raycaster. AddTarget makes handlers that write to
 * story, so a test compares the whole order of presses, long presses and releases at once. Time
 * passes through world.app.Frames, which long presses and the map's movements depend on.
 */
#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/testing/pointer_script.h"
#include "engine/ui/event_system.h"
#include "tests/train/train_world.h"
#include "train/cameras/train_camera_manager.h"
#include "train/touch/contact_relays.h"
#include "train/touch/touch_handler.h"
#include "train/touch/ui_map.h"

namespace rail::train {
namespace {

using engine::PointerScript;

// The camera stands at the origin and looks along z, so this point hits targets placed at x = 0
// and y = 0.
constexpr engine::Vector2 centre{960, 540};

class Touches : public testing::Test {
protected:
    Touches() {
        world.Place("Events").AddComponent<engine::EventSystem>();
        camera.Owner().AddComponent<engine::PhysicsRaycaster>();
    }

    // The name is also the handler's data, which both actions receive; story therefore tells which
    // target was hit.
    TouchHandler& AddTarget(const char* name, float z) {
        engine::GameObject& object = world.Place(name, {0, 0, z});
        object.AddComponent<engine::BoxCollider>();
        auto& handler = object.AddComponent<TouchHandler>();
        handler.data = name;
        handler.clickDownAction = [this](const Value& data) { story += "down " + data.Text().Str() + ";"; };
        handler.clickUpAction = [this](const Value& data) { story += "up " + data.Text().Str() + ";"; };
        return handler;
    }

    TrainWorld world;
    engine::Camera& camera = world.Place("Camera").AddComponent<engine::Camera>();
    std::string story;
};

TEST_F(Touches, AReleaseCountsWithinTwoPixelsOfThePress) {
    AddTarget("box", 5);
    // The pointer ends 2 pixels from the press here and 3 in the next line, which gives no
    // release.
    PointerScript().Press(centre).Move({962, 540}).Release();
    PointerScript().Press(centre).Move({963, 540}).Release();
    EXPECT_EQ(story, "down box;up box;down box;");
}

TEST_F(Touches, WithALongPressActionOnlyALongPressIsReleased) {
    AddTarget("box", 5).longPressAcion = [this] { story += "held;"; };
    // With a long press action set, a short click reports its press but no release. Holding for 60
    // frames fires the action, and then the release counts.
    PointerScript().Click(centre);
    PointerScript pointer;
    pointer.Press(centre);
    world.app.Frames(60);
    pointer.Release();
    EXPECT_EQ(story, "down box;down box;held;up box;");
}

TEST_F(Touches, WhatIsHiddenLeavesTheHand) {
    TouchHandler& guest = AddTarget("guest", 5);
    guest.longPressAcion = [this] { story += "held;"; };
    // Hides the target during the press and shows it again afterwards. The last 60 frames would
    // let a forgotten long press fire late; exchange empties story for the next case.
    const auto hideAfter = [&](int frames) {
        PointerScript pointer;
        pointer.Press(centre);
        world.app.Frames(frames);
        guest.Owner().SetActive(false);
        pointer.Release();
        guest.Owner().SetActive(true);
        world.app.Frames(60);
        return std::exchange(story, "");
    };
    EXPECT_EQ(hideAfter(1), "down guest;");
    // After the long press the target is in the hand, and hiding it lets go of it with one
    // release.
    EXPECT_EQ(hideAfter(60), "down guest;held;up guest;");
    guest.longPressAcion = nullptr;
    EXPECT_EQ(hideAfter(60), "down guest;") << "it was never in the hand";
}

TEST_F(Touches, WhatWasReleasedIsNotTappedAgainWhenItIsHidden) {
    TouchHandler& pin = AddTarget("pin", 5);
    const auto touch = [&](engine::Vector2 end) {
        PointerScript pointer;
        pointer.Press(centre);
        world.app.Frames(60);
        pointer.Move(end).Release();
        // Hiding also releases what is held, so a handler that forgot its earlier release would
        // report a second one here.
        pin.Owner().SetActive(false);
        pin.Owner().SetActive(true);
        return std::exchange(story, "");
    };
    EXPECT_EQ(touch(centre), "down pin;up pin;");
    // The pointer has moved 40 pixels, so there is no release, and hiding must not add one.
    EXPECT_EQ(touch({1000, 540}), "down pin;");
    // The action clears itself while it runs. The handler has none left when the pointer goes up,
    // and still reports one release.
    pin.longPressAcion = [&] { pin.longPressAcion = nullptr; };
    EXPECT_EQ(touch(centre), "down pin;up pin;");
}

TEST_F(Touches, ASecondFingerTakesOverFromTheFirst) {
    AddTarget("guest", 5).longPressAcion = [this] { story += "held;"; };
    auto& input = engine::Input::Get();
    // The second finger lands while the first is still down. No finger has been lifted by then, so
    // the first "up" comes from the takeover, and lifting finger 0 later adds nothing.
    for (const int finger : {0, 1}) {
        input.MoveFinger(finger, centre);
        world.app.Frames(60);
    }
    for (const int finger : {0, 1}) {
        input.LiftFinger(finger);
        world.app.Frame();
    }
    EXPECT_EQ(story, "down guest;held;up guest;down guest;held;up guest;");
}

TEST_F(Touches, AMapButtonPassesItsTextOn) {
    engine::GameObject& pin = world.Place("Pin", {0, 0, 5});
    pin.AddComponent<engine::BoxCollider>();
    auto& button = pin.AddComponent<MapBtn>();
    button.SetClickFunction([this](const String& text) { story += text.Str(); });
    button.SetClickParam("Harbour");
    PointerScript().Click(centre);
    EXPECT_EQ(story, "Harbour");
}

// The table at 5 hides the guest at 8 until the flag is set. Then the guest gets the touch and the
// table gets none.
TEST_F(Touches, ASpecialCharacterIsTouchedThroughWhatIsInFront) {
    AddTarget("table", 5);
    TouchHandler& guest = AddTarget("guest", 8);
    PointerScript().Click(centre);
    guest.isSpecialCharacter = true;
    PointerScript().Click(centre);
    EXPECT_EQ(story, "down table;up table;down guest;up guest;");
}

TEST_F(Touches, ATriggerBoxReportsOnlyEnemies) {
    engine::GameObject& ram = world.Place("Ram");
    ram.AddComponent<engine::BoxCollider>().isTrigger = true;
    // Trigger contacts are reported if one of the two has a rigid body; a kinematic one isn't
    // moved by the physics. All three boxes overlap at the origin from the start.
    ram.AddComponent<engine::RigidBody>().isKinematic = true;
    ram.AddComponent<TriggerBox>().OnTrigger = [this](engine::Collider* other) { story += other->Owner().name.Str(); };
    world.Place("Bush").AddComponent<engine::BoxCollider>();
    world.Place("Wolf").AddComponent<engine::BoxCollider>().Owner().tag = "Enemy";
    world.app.Frames(3);
    EXPECT_EQ(story, "Wolf");
}

TEST_F(Touches, TheMapCentresTargetsAndNamesPins) {
    auto& map = world.Place("Map", {5, 5, 10}).AddComponent<UIMap>();
    engine::GameObject& pin = world.Place("Harbour", {3, -2, 0}, &map.Owner());
    world.Place("Icon", {}, &pin).AddComponent<engine::BoxCollider>();
    // The pin is at (8, 3, 10) in the world, off the camera's axis, so the ray meets nothing yet.
    EXPECT_EQ(map.Raycast(camera, ToVector3(centre)), nullptr);
    map.Center(
        pin.GetTransform(), &camera, true, 0.5f, [this] { story += "there"; }, 0, 0);
    // 40 frames are 0.67 s, enough for the movement of 0.5 s. The collider is on the icon, but the
    // ray returns the name of the pin above it.
    world.app.Frames(40);
    EXPECT_EQ(map.Raycast(camera, ToVector3(centre)), "Harbour");
    EXPECT_EQ(story, "there");
    EXPECT_NEAR(map.GetAngle({}, {0, -1, 0}), 270, 1e-3);
    // Two equal points have no direction, and the answer is 0.
    EXPECT_EQ(map.GetAngle({}, {}), 0);
}

TEST_F(Touches, AFollowerTakesItsTargetsViewportPosition) {
    world.Add<TrainCameraManager>().AddCamera(enCameraType::World, camera.Owner());
    auto& label = world.Place("Label").AddComponent<UIFollow>();
    label.follow = world.Place("Pin", {0, 0, 30});
    label.offset = {0, 1, 0};
    world.app.Frame();
    // The pin on the camera's axis is at (0.5, 0.5) in the viewport. The offset is added in those
    // units, which gives 1.5, and z is 0.
    EXPECT_LT(Distance(label.GetTransform().Position(), {0.5f, 1.5f, 0}), 1e-4);
}

TEST_F(Touches, ASteppedBarHoldsEachStep) {
    engine::Transform& bar = world.Place("Bar").GetTransform();
    // Starting at step 2 of 4 the bar is 2/4, 3/4 and 4/4 wide, for 1 s each. Each round passes 63
    // frames and looks after 30, so it checks well inside a step, and "full" comes once the last
    // one has been held.
    world.Place("Map").AddComponent<UIMap>().RunSteps(bar, 1, 4, 2, [this] { story += "full"; });
    for (const float width : {0.5f, 0.75f, 1.0f}) {
        world.app.Frames(30);
        EXPECT_EQ(bar.LocalScale().x, width);
        EXPECT_EQ(story, "");
        world.app.Frames(33);
    }
    EXPECT_EQ(story, "full");
}

}  // namespace
}  // namespace rail::train
