/*
 * Checks how TrainCameraManager keeps one camera per type while scenes come and go. Cameras
 * register when their object becomes active and leave when it is destroyed, and a request for a
 * type that is not there yet waits for it. The tests create cameras before or after such requests
 * and look at which objects are active, which post-processing bundle is held and how far a drag
 * moves the view.
 */
#include "train/cameras/train_camera_manager.h"

#include <gtest/gtest.h>

#include "engine/testing/pointer_script.h"
#include "engine/ui/event_system.h"
#include "resources/effects/vj_uber.h"
#include "tests/train/train_world.h"
#include "train/cameras/touch_camera.h"

namespace rail::train {
namespace {

using enum enCameraType;

class TrainCamerasTest : public testing::Test {
protected:
    enum class Effect : bool { No, Yes };

    // The object stays inactive until its type is set, because activation is what makes the camera
    // known to the manager. The effect is likewise in place, though disabled, by then.
    engine::GameObject& AddCamera(enCameraType type, Effect effect = Effect::No) {
        engine::GameObject& object = world.Place("Camera");
        object.SetActive(false);
        object.AddComponent<engine::Camera>();
        if (effect == Effect::Yes) object.AddComponent<VJUBer>().SetEnabled(false);
        object.AddComponent<CameraTypeSettings>().cameraType = type;
        object.SetActive(true);
        return object;
    }

    TrainWorld world{{{"Day/Look.asset", R"({"class": "Engine.PostProfile"})"},
                      {"Night/Look.asset", R"({"class": "Engine.PostProfile"})"}}};
    TrainCameraManager& cameras = world.Add<TrainCameraManager>();
};

TEST_F(TrainCamerasTest, OpeningACameraBeforeItsSceneLoadsTakesEffectLater) {
    const engine::GameObject& env = AddCamera(Env);
    cameras.OpenCamera(Store);
    cameras.OpenCamera(Store);
    // The repeated call adds no request. Adding the World and Store cameras then takes one each,
    // which leaves three.
    EXPECT_EQ(cameras.cameraPostRequset.size(), 5u);
    EXPECT_FALSE(env.IsActiveSelf());
    EXPECT_FALSE(AddCamera(World).IsActiveSelf());
    EXPECT_TRUE(AddCamera(Store).IsActiveSelf());
    EXPECT_EQ(cameras.cameraPostRequset.size(), 3u);

    cameras.SetCameraLock(true);
    cameras.OpenCamera(Env);
    EXPECT_EQ(cameras.curCameraType, Store);
    EXPECT_FALSE(env.IsActiveSelf());
}

TEST_F(TrainCamerasTest, AnOldScenesCameraLeavesItsSuccessorRegistered) {
    engine::GameObject& old = AddCamera(World);
    engine::GameObject& next = AddCamera(World);
    // The successor is already registered under the same type, so the old camera may remove the
    // entry only if it is still its own.
    engine::GameObject::DestroyImmediate(&old);
    EXPECT_EQ(cameras.GetCameraObj(World), &next);
    engine::GameObject::DestroyImmediate(&next);
    EXPECT_FALSE(cameras.CheckCameraExsit(World));
}

TEST_F(TrainCamerasTest, AProfileWaitsForACameraThatCanShowIt) {
    cameras.SetPostProcessing(World, "Day/Look");
    // A camera without the effect component cannot show the profile. The request must outlive it,
    // and the bundle is not loaded in vain.
    engine::GameObject::DestroyImmediate(&AddCamera(World));
    EXPECT_FALSE(world.Holds("day"));
    EXPECT_NE(AddCamera(World, Effect::Yes).GetComponent<VJUBer>()->profile(), nullptr);
    EXPECT_TRUE(world.Holds("day"));

    AddCamera(Env, Effect::Yes);
    cameras.SetPostProcessing(Env, "Night/Look");
    // Setting a profile on another camera lets go of the earlier bundle, so one look is held at a
    // time.
    EXPECT_FALSE(world.Holds("day"));
    EXPECT_TRUE(world.Holds("night"));
}

TEST_F(TrainCamerasTest, ScriptsLetThePlayerDragTheOpenCameraWithinItsLimits) {
    world.Place("Events").AddComponent<engine::EventSystem>();
    engine::GameObject& env = AddCamera(Env);
    auto& drag = env.AddComponent<TouchCamera>();
    drag.touchCamera = env.GetComponent<engine::Camera>();
    drag._leftx = -3;
    // The script passes -1 to mean the camera that is open, here Env.
    world.Lua(R"(local cameras = Game.CBus.Instance:GetManager("TrainCameraManager")
                 cameras:OpenCamera(1)
                 cameras:SetCameraDragEnable(-1, true))");
    engine::PointerScript pointer;
    pointer.Press({100, 0}).Move({300, 0});
    EXPECT_TRUE(cameras.IsCurCameraMoving());
    // A drag of 200 pixels to the right moves the camera 2 to the left, 0.01 a pixel. At 900 that
    // would be -8, but `_leftx` stops it at -3.
    EXPECT_FLOAT_EQ(env.GetTransform().LocalPosition().x, -2);
    pointer.Move({900, 0}).Release();
    EXPECT_FALSE(cameras.IsCurCameraMoving());
    EXPECT_EQ(env.GetTransform().LocalPosition().x, -3);

    pointer.Press({900, 0});
    cameras.SetCameraDragEnable(Env, false);
    // Dragging is disabled during the release. Had the old drag survived, the move from 900 to 700
    // would bring the camera from -3 to -1.
    pointer.Release();
    cameras.SetCameraDragEnable(Env, true);
    pointer.Move({700, 0});
    EXPECT_EQ(env.GetTransform().LocalPosition().x, -3) << "the drag ended with the touch, if unseen";
}

}  // namespace
}  // namespace rail::train
