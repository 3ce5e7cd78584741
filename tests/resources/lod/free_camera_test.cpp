/*
 * Sends simulated pointer and finger input through whole frames and checks how the rig turns,
 * zooms and places its lens. A drag changes yaw and pitch, from which the rotation follows;
 * loading, shakes and, unless ignoreUI is set, widgets under the press keep it from having an
 * effect. Tracing, shaking and setting the camera directly act on the same pose, so some tests
 * start one while another is running.
 */
#include "resources/lod/free_camera.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/layers.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "resources/lod/lod_asset_load_manager.h"

namespace rail {
namespace {

using engine::GameObject;
using engine::Vector3;

// Without tables the rig uses its defaults: yaw -180, pitch 0, and a 10-pixel drag turns 5 degrees.
class FreeCameraTest : public testing::Test {
protected:
    // The camera is a child of the rig and exists before the FreeCamera component does. The frame
    // at the end lets the rig start up before a test touches it.
    FreeCameraTest() {
        GameObject::Create("Events").AddComponent<engine::EventSystem>();
        GameObject& object = GameObject::Create("FreeCamera");
        lens = GameObject::Create("Main_Camera", object.GetTransform()).AddComponent<engine::Camera>();
        rig = object.AddComponent<FreeCamera>();
        app.Frame();
    }
    // Runs before the members are destroyed, so the managers go while the engine still exists.
    ~FreeCameraTest() override { CBus::Instance().Destroy(); }

    engine::HeadlessApp app;
    engine::PointerScript pointer;
    Ref<FreeCamera> rig;
    Ref<engine::Camera> lens;
};

TEST_F(FreeCameraTest, ADragTurnsTheRig) {
    pointer.Press({300, 300});
    EXPECT_FALSE(rig->IsMoving());
    pointer.Move({310, 320});
    EXPECT_TRUE(rig->IsMoving());
    EXPECT_FLOAT_EQ(rig->m_yaw, -175);
    EXPECT_FLOAT_EQ(rig->m_pitch, -10);
    EXPECT_TRUE(
        Approximately(rig->GetTransform().Forward(), engine::Quaternion::Euler(-10, -175, 0) * Vector3::forward));
    pointer.Release();
    app.Frame();
    EXPECT_FALSE(rig->IsMoving());

    rig->m_yaw = 355;
    rig->m_pitch = -180;
    // Yaw wraps around: 355 + 10 = 365 becomes 5. Pitch isn't carried on from -180 either: it ends
    // at -10, not at -190.
    pointer.Press({300, 300}).Move({320, 320});
    EXPECT_FLOAT_EQ(rig->m_yaw, 5);
    EXPECT_FLOAT_EQ(rig->m_pitch, -10);
}

TEST_F(FreeCameraTest, WidgetsAndLoadingBlockInput) {
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.AddComponent<engine::RectTransform>();
    canvas.AddComponent<engine::Canvas>();
    GameObject& panel = GameObject::Create("Panel", canvas.GetTransform());
    panel.layer = engine::Layers::Find("UI");
    panel.AddComponent<engine::RectTransform>().SetSizeDelta({100, 100});
    panel.AddComponent<engine::Image>();
    app.Frame();
    const engine::Vector2 middle = lens->PixelRect().Center();
    const auto turns = [&](engine::Vector2 start) {
        const float before = rig->m_yaw;
        pointer.Press(start).Move(start + engine::Vector2{10, 0}).Release();
        return rig->m_yaw != before;
    };
    EXPECT_FALSE(turns(middle));
    EXPECT_TRUE(turns(middle + engine::Vector2{100, 0}));
    rig->ignoreUI = true;
    EXPECT_TRUE(turns(middle));

    LodAssetLoadManager::state = LodAssetLoadManager::LoadState::Loading;
    EXPECT_FALSE(turns(middle));
    // The state is static. If loading went on, the last check below would hold even with a drag
    // left open.
    LodAssetLoadManager::Clean();

    rig->ignoreUI = false;
    // The release falls into the shake, during which input has no effect. If the rig missed it,
    // the next drag would count as the continuation of one begun outside the panel, and would turn
    // the rig.
    pointer.Press(middle + engine::Vector2{100, 0});
    rig->Shake(0.1f, 1, 0.5f, 0);
    pointer.Release();
    app.Frames(20);
    EXPECT_FALSE(turns(middle)) << "the last drag ended during the shake";
}

TEST_F(FreeCameraTest, FingersThatMoveApartWidenTheView) {
    engine::Input& input = engine::Input::Get();
    rig->fieldOfView = 50;
    for (const float x : {200.0f, 250.0f, 5000.0f}) {
        input.MoveFinger(0, {100, 100});
        input.MoveFinger(1, {x, 100});
        app.Frame();
        // The first distance, 100 pixels, sets the start. At 150 pixels the view gains 50 * 0.01 =
        // 0.5 degrees; at 4900 it would gain 48 and is held at 56.
        EXPECT_FLOAT_EQ(lens->fieldOfView, x == 200 ? 50 : x == 250 ? 50.5f : 56);
    }
    input.LiftFinger(1);
    app.Frames(2);
    // Measured against the old distance of 4900 pixels, the new 3900 would count as fingers moving
    // together.
    input.MoveFinger(1, {4000, 100});  // a new pinch starts from the current zoom
    app.Frame();
    EXPECT_FLOAT_EQ(lens->fieldOfView, 56);
}

TEST_F(FreeCameraTest, TheCameraMovesCloserAndHigherOutsideItsPitchRange) {
    struct Case {
        float pitch;
        Vector3 place;
    };
    // The lens stands at 25 behind from pitch 5 to 120, and at 22.5 outside. The pitch isn't
    // wrapped: 370 counts as outside, although it points the same way as 10.
    const Case cases[] = {{0, {0, 2.7f, -22.5f}},
                          {5, {0, 1.8f, -25}},
                          {90, {0, 1.8f, -25}},
                          {120, {0, 1.8f, -25}},
                          {370, {0, 2.7f, -22.5f}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.pitch);
        rig->SetCameraAngle(30, c.pitch);
        rig->AdjustCamera();
        EXPECT_TRUE(Approximately(lens->GetTransform().LocalPosition(), c.place));
        EXPECT_EQ(rig->m_yaw, 30);
        const Vector3 forward = rig->GetTransform().Forward();
        // Has to hold at pitch 90 too, where the rig looks along the vertical and the world's up
        // says nothing about its roll.
        rig->RefreshCameraRoll(0);
        EXPECT_TRUE(Approximately(rig->GetTransform().Up(), engine::Quaternion::Euler(c.pitch, 30, 0) * Vector3::up));
        EXPECT_TRUE(Approximately(rig->GetTransform().Forward(), forward));
    }
}

TEST_F(FreeCameraTest, ChecksWhetherObjectsAreInRange) {
    rig->SetCamera({}, {}, {});
    struct Case {
        Vector3 place;
        bool isIn, isOut;
    };
    // The two answers aren't opposites: 1000 up is both in and out, 600 ahead is neither. Height
    // plays no part in being in.
    constexpr Case cases[] = {{{400, 0, 0}, true, false}, {{400, 1000, 0}, true, true}, {{0, 0, 600}, false, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.place.z);
        EXPECT_EQ(rig->IsInCamera(c.place), c.isIn);
        EXPECT_EQ(rig->IsOutCamera(c.place), c.isOut);
    }
}

TEST_F(FreeCameraTest, FollowingAndShakingOverridePlayerInput) {
    GameObject& monster = GameObject::Create("Monster");
    monster.GetTransform().SetPosition({10, 0, 0});
    rig->BeginTrace(monster.GetTransform());
    app.Frames(59);
    EXPECT_LT(Angle(rig->GetTransform().Forward(), Vector3::right), 1);
    rig->StopTrace();
    app.Frame();
    // The yaw reached while tracing has to be taken over, or the rig would swing back to the -180
    // it had before.
    EXPECT_NEAR(rig->m_yaw, 90, 1) << "it goes on from there";

    rig->Shake(0.5f, 1, 0.5f, 0);
    pointer.Press({300, 300}).Move({310, 300}).Release();
    EXPECT_FALSE(rig->IsMoving());
    app.Frames(40);
    pointer.Press({300, 300}).Move({310, 300});
    EXPECT_TRUE(rig->IsMoving());
}

TEST_F(FreeCameraTest, KeepsTheViewOfAPanelThatOpensDuringAShake) {
    rig->StopTrace();
    rig->Shake(0.5f, 1, 0.5f, 0);
    app.Frames(5);
    rig->StopTrace();
    // The shake of half a second is still running. Its end must not bring back the pose from its
    // start, since another one has been set meanwhile.
    rig->SetCamera({1, 2, 3}, {10, 20, 0}, {0, 4, 5});
    app.Frames(60);
    EXPECT_TRUE(Approximately(rig->GetTransform().LocalEulerAngles(), {10, 20, 0}));
    EXPECT_EQ(lens->GetTransform().LocalPosition(), (Vector3{0, 4, 5}));
}

TEST_F(FreeCameraTest, TurnsBackWithinASecond) {
    bool isBack = false;
    rig->ChangeCameraBackYaw([&] { isBack = true; });
    app.Frames(30);
    EXPECT_FALSE(isBack);
    app.Frames(32);
    EXPECT_TRUE(isBack);
    EXPECT_TRUE(Approximately(rig->GetTransform().Forward(), Vector3::forward));
}

}  // namespace
}  // namespace rail
