/*
 * Checks how map sessions stack up, are left, move the camera and run their events, on top of the
 * WorldMapTest fixture. A test writes session rows as XML with Sessions, enters row n with
 * Apply(sessionId + n), counting from 1, and then drives `map` and the engine's frames. Stack()
 * lists the rows with the newest first, so entering 1 and then 2 reads "21". Callbacks report into
 * the string `outcome`, so a check of it depends on what was taken out before.
 */
#include "core/settings/game_setting.h"
#include "engine/animation/animator.h"
#include "engine/testing/pointer_script.h"
#include "resources/loading/res_manager.h"
#include "resources/lod/free_camera.h"
#include "tests/story/map/map_fixture.h"

namespace rail::story {
namespace {

using MapSessions = WorldMapTest;

// The last row entered decides what Goback does. After 4, 2, 1 the stack is "124" and the POP of
// row 1 leaves "24"; after 1, 2, 3 the RETURN_TO_WORLD of row 3 empties it; after 1, 4 the NONE of
// row 4 leaves "41" as it was.
TEST_F(MapSessions, GoingBackFollowsTheLeaveAction) {
    const auto leaving = [](const std::string& action) {
        return "<durationFrame>30</durationFrame><onLeaveActon>" + action + "</onLeaveActon>";
    };
    Sessions({leaving("POP"), leaving("DIRECT_POP"), leaving("RETURN_TO_WORLD"), leaving("NONE")});
    const struct {
        std::vector<int> entered;
        const char* left;
        // The durationFrame expected of the session that is current afterwards. POP keeps the 30
        // from the row, but DIRECT_POP makes it 0, as for "14".
        int frames = 30;
    } cases[] = {
        {{4, 2, 1}, "24"}, {{4, 1, 2}, "14", 0}, {{1, 2, 3}, ""}, {{1, 4}, "41"}, {{1}, ""}, {{2}, ""}, {{}, ""},
    };
    for (const auto& c : cases) {
        for (const int row : c.entered) Apply(sessionId + row);
        map.Goback();
        EXPECT_EQ(Stack(), c.left);
        // An empty stack has no current session; the 30 then stands for the default, so the check
        // passes.
        EXPECT_EQ(map.currentSession ? map.currentSession->durationFrame : 30, c.frames) << c.left;
        // The next case counts on an empty stack.
        map.GobackToMainScene();
    }
    app.Frames(2);
    EXPECT_EQ(bus.GetFactory("MapSessionFactory")->productList().count, 0);
    EXPECT_EQ(outcome + faults, "");
}

TEST_F(MapSessions, ASessionLocksTheFreeCameraUntilTheWorldViewReturns) {
    Sessions({"<cameraPath>Far</cameraPath><durationFrame>60</durationFrame>"});
    const FreeCamera& rig = camera->GetTransform().Parent()->Owner().AddComponent<FreeCamera>();
    Apply(sessionId + 1);
    EXPECT_FALSE(rig.IsEnabled() || rig.enableInputCapture);
    map.MoveTo([&] { outcome += "arrived"; });
    // Leaves 20 frames into a move of 60. The 60 frames run after the return would be enough to
    // finish it, and `outcome` would then read "arrived".
    app.Frames(20);

    map.GobackToMainScene();
    EXPECT_TRUE(rig.IsEnabled());
    EXPECT_EQ(camera->GetTransform().LocalPosition(), (engine::Vector3{0, 1.8f, -25}));
    EXPECT_EQ(camera->farClipPlane, GameSetting::Instance().currentVisualFarNum);
    EXPECT_EQ(panels.GetCurrentPanelURL(), "UI/MainUI/MainUI");
    app.Frames(60);
    EXPECT_EQ(camera->fieldOfView, 56) << "the interrupted zoom must not go on";
    EXPECT_EQ(outcome, "");
}

TEST_F(MapSessions, APlaceStaysInViewWhileTheTrainRunsOn) {
    Sessions({"<cameraData>1,2,3,0,90,0</cameraData>"});
    engine::Transform& coach = engine::GameObject::Create("Coach").GetTransform();
    engine::Transform& rig = *camera->GetTransform().Parent();
    rig.SetParent(&coach);
    rig.SetLocalPosition({0, 5, 0});
    Apply(sessionId + 1);
    map.MoveTo([] {});
    coach.SetPosition({500, 0, 0});
    // The session's place is in world coordinates: the coach takes the rig along by 500, but not
    // the camera.
    EXPECT_EQ(camera->GetTransform().Position(), (engine::Vector3{1, 2, 3}));
    map.GobackToMainScene();
    // Back under the rig, the height is the rig's 5 plus the camera's own 1.8.
    EXPECT_TRUE(Approximately(camera->GetTransform().Position(), {500, 6.8f, -25}));
}

TEST_F(MapSessions, ThePanelComesOnceTheMainPanelHasLeftOrIsCovered) {
    auto& looks = *bus.Get<ResManager>().GetRes<engine::GameObject>("UI/MainUI/MainUI", nullptr);
    const auto leaving = MakeShared<engine::AnimationClip>();
    leaving->end = 0.5f;
    // The animator is added to the loaded resource before the panel is opened, which gives the
    // main panel a clip of half a second to leave by.
    auto& animator = looks.AddComponent<engine::Animator>();
    animator.controller = MakeShared<engine::AnimatorController>();
    animator.controller->layers = {{.name = "base", .states = {{.name = "Idle"}, {.name = "Out", .clip = leaving}}}};
    Sessions({""});
    for (const bool isCovered : {false, true}) {
        map.GobackToMainScene();
        panels.Open("UI/MainUI/MainUI");
        app.Frames(2);
        Apply(sessionId + 1);
        app.Frames(10);
        EXPECT_EQ(panels.GetCurrentPanelURL(), "UI/MainUI/MainUI") << "it is leaving";
        if (isCovered) panels.Open("UI/Ticket/Ticket");
        // Once covered, the main panel no longer holds the session panel up, so 5 more frames do;
        // otherwise the clip has to run out first.
        app.Frames(isCovered ? 5 : 40);
        EXPECT_EQ(panels.GetCurrentPanelURL(), map.defaultSessionUIPath);
    }
}

TEST_F(MapSessions, ASessionCantBeOnTheStackTwice) {
    Sessions({"", ""});
    Apply(sessionId + 1);
    MapSessionBase& first = *map.currentSession;
    Apply(sessionId + 2);
    first.OnApply({}, {}, {}, {}, [&](const Value&, const Exception& error) { outcome = error.Message(); });
    EXPECT_THAT(outcome, testing::HasSubstr("已存在于堆栈中"));
    EXPECT_EQ(Stack(), "21");

    // An id that is not on the stack must change nothing, while exiting to row 1 drops the session
    // above it.
    for (const int unknown : {-1, sessionId + 9}) map.ExitToSession(unknown);
    EXPECT_EQ(Stack(), "21");
    map.ExitToSession(sessionId + 1);
    EXPECT_EQ(Stack(), "1");
}

TEST_F(MapSessions, SingleShotEventsRunOncePerVisitAndTheEnterEventEndsTheSession) {
    Scripts({Script("ret \"break\"")});
    Events({"<mod>插旗事件</mod>"});
    Sessions({"<onInitId>60000001</onInitId><onEnterId>53000001</onEnterId>"});
    Apply(sessionId + 1);
    EXPECT_EQ(map.SessionOnInit(), Value("break"));
    EXPECT_EQ(map.SessionOnInit(), Value());

    // The first end starts the enter event and is held back; it is reported when the protocol
    // callback arrives.
    map.SessionOnEnd("first");
    EXPECT_EQ(TakeCalls() + outcome, "flag1 ");
    Lua("Game.CBus.Instance:GetManager('MapSessionManager'):ProtocolCallback(lastSid, '', '{}')");
    // Emptied here so that the next check sees just the second end, which is reported at once
    // because the event has already run.
    EXPECT_THAT(std::exchange(outcome, ""), testing::StartsWith("end "));
    map.SessionOnEnd("second");
    EXPECT_EQ(TakeCalls() + outcome, "end second;");

    map.GobackToMainScene();
    Apply(sessionId + 1);
    EXPECT_EQ(map.SessionOnInit(), Value("break"));
}

TEST_F(MapSessions, GlobalFlagsHoldOnlyPlainValuesAndSurviveTheScene) {
    MapSessionManager::SetGlobalFlag("gate", "open");
    // A refused value must also leave the flag alone, which is why "open" is still expected below.
    for (const Value& bad : {Value(std::int16_t{1}), Value(MakeShared<ValueList>())}) {
        EXPECT_THROW(MapSessionManager::SetGlobalFlag("gate", bad), ArgumentException);
    }
    LeaveScene();
    EXPECT_EQ(MapSessionManager::globalFlagObj()->Find("gate"), Value("open"));
    EXPECT_EQ(MapSessionManager::globalFlagObj()->Find("unset"), Value(0));
}

TEST_F(MapSessions, TheCameraReachesTheViewAndCompletesOnce) {
    Sessions({"<cameraData>0,0,40,0,90,0</cameraData>",
              "<cameraData>0,0,70,0,0,0</cameraData><durationFrame>30</durationFrame>",
              "<cameraPath>Far</cameraPath><durationFrame>30</durationFrame>", "<cameraPath>Far</cameraPath>"});
    // Rows 1 and 4 have no durationFrame and complete within MoveTo, before a frame has run. The
    // others may miss their 30 frames by 30 / 15 = 2.
    const struct {
        int frames;
        float z, fieldOfView;
    } views[] = {{0, 40, 60}, {30, 70, 60}, {30, 100, 20}, {0, 100, 20}};
    int id = sessionId;
    for (const auto& view : views) {
        SCOPED_TRACE(++id);
        Apply(id);
        int frames = 0, completions = 0;
        map.MoveTo([&] { ++completions; });
        // The limit of 100 ends the loop if the move never completes. The five frames after it
        // would reveal a second completion.
        for (; completions == 0 && frames < 100; ++frames) app.Frames(1);
        EXPECT_NEAR(frames, view.frames, view.frames / 15);
        app.Frames(5);
        EXPECT_EQ(completions, 1);
        EXPECT_FLOAT_EQ(CameraZ(), view.z);
        EXPECT_EQ(camera->fieldOfView, view.fieldOfView);
    }
}

TEST_F(MapSessions, DraggingTurnsTheCameraWithinItsLimitsAndItSwingsBack) {
    // Gives a signed angle, so that 352 degrees reads as -8 and can be compared with the limits.
    const auto yaw = [&] { return engine::DeltaAngle(0, camera->GetTransform().LocalEulerAngles().y); };
    engine::PointerScript pointer;
    map.EnableSessionCameraInput(true, 5, 5, 10, 20);
    pointer.Press({900, 500}).Move({1800, 500});
    EXPECT_NEAR(yaw(), 20, 0.01);
    pointer.Release();
    EXPECT_EQ(yaw(), 0);

    dragging->needDumpling = true;
    pointer.Press({1800, 500}).Move({100, 500}).Release();
    // With needDumpling the release starts a swing instead of jumping to 0, so the yaw is still on
    // its way back here.
    EXPECT_TRUE(yaw() > -10 && yaw() < -5) << yaw();
    app.Frames(50);
    EXPECT_EQ(yaw(), 0) << "it comes from just below 360 degrees";
}

}  // namespace
}  // namespace rail::story
