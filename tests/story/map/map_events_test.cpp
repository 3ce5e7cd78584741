/*
 * Applies map event and script records in a running game and checks how an event that waits
 * resumes or ends its script. Records are loaded, one is started with Apply or Run, and the test
 * then plays the outside world: Panel() confirms or cancels, Answer() speaks for the server, and
 * Frames lets camera moves run. Callbacks write to outcome and the Lua stubs to calls, so these
 * two strings show what ran.
 */
#include "story/map/map_events.h"

#include "tests/story/map/map_fixture.h"
#include "ui/panels/lua_behaviour.h"

namespace rail::story {
namespace {

using testing::HasSubstr;

class MapEvents : public WorldMapTest {
protected:
    MapEvents() {
        // The rows become 53000001 to 53000007, ids that the scripts below spell out, so a new row
        // belongs at the end. Row 6 is its own callee, and row 7 calls row 1 with another panel
        // path.
        Events({"<mod>UI事件</mod><prefabPath>UI/MainUI/MainUI</prefabPath>",
                "<mod>镜头移动</mod><cameraPath>Far</cameraPath><cameraUseTween>true</cameraUseTween>"
                "<durationFrame>1</durationFrame>",
                "<mod>镜头移动</mod><cameraPath>Far</cameraPath>", "<mod>插旗事件</mod>",
                "<mod>镜头移动</mod><cameraPath>Nowhere</cameraPath>",
                "<mod>调用产品参数壳</mod><callee>53000006</callee>",
                "<mod>调用产品参数壳</mod><callee>53000001</callee><calleeArgs>UI/Login/Login</calleeArgs>"});
    }
    // Replaces the script of the previous Run, always as record 60000001. If the script reaches an
    // event that waits, this returns with outcome still empty.
    void Run(const std::string& script) {
        outcome.clear();
        Scripts({Script(script)});
        Apply(logicId + 1);
    }
    // Uses the sid of the event waiting at this moment, so there must be one.
    void Answer(const char* json) { map.ProtocolCallback(map.waitingMapEvent()->sid, "", json); }
    ui::LuaBehaviour& Panel() { return *panels.GetPanel(panels.GetCurrentPanelURL()); }
    int LiveEvents() {
        app.Frames(2);
        return bus.GetFactory("MapEventFactory")->productList().count;
    }
};

TEST_F(MapEvents, APanelResumesTheScriptWithTheNewFlagsOrShutsIt) {
    // $before is set ahead of the panel and $choice is read again after it, so changing the flag
    // in between gives tea-coffee.
    const std::string script = "set $before $choice\n applyProduction 53000001\n ret $before+\"-\"+$choice";
    map.sessionFlagObj->Add("$choice", "tea");
    map.sessionFlagObj->Add("unmarked", "is no variable");
    Run(script);
    EXPECT_EQ(outcome, "");
    map.sessionFlagObj->Add("$choice", "coffee");
    Panel().Confirm();
    // A second Confirm must not resume the script again, which would add another end to outcome.
    Panel().Confirm();
    EXPECT_EQ(outcome, "end tea-coffee;");

    Run(script);
    Panel().Cancel();
    EXPECT_EQ(outcome, "end ;");
    EXPECT_EQ(LiveEvents(), 0);
}

TEST_F(MapEvents, AShellPassesItsArgumentsAndAnEmptyCellIsNoAddress) {
    // An empty argument leaves the record's own prefabPath in force, whereas the calleeArgs of row
    // 7 replace it.
    map.ApplyProduct(eventId + 1, "");
    EXPECT_EQ(panels.GetCurrentPanelURL(), "UI/MainUI/MainUI");
    Panel().Cancel();
    EXPECT_EQ(LiveEvents(), 0);
    Apply(eventId + 7);
    EXPECT_EQ(panels.GetCurrentPanelURL(), "UI/Login/Login");
    Panel().Confirm();
    EXPECT_EQ(outcome, "");
}

TEST_F(MapEvents, OneMoveOrFlagEventMayFollowAnother) {
    Run("applyProduction 53000002\n applyProduction 53000002\n applyProduction 53000004\n"
        "applyProduction 53000004 => $answer\n ret \"done\"");
    // The moves run one after the other, so 110 frames are too few for both and 130 are enough.
    // Had they overlapped, the first flag would already show in calls.
    app.Frames(110);
    EXPECT_EQ(TakeCalls(), "") << "each move takes a second";
    app.Frames(20);
    Answer("{}");
    Answer("{}");
    EXPECT_EQ(TakeCalls() + outcome, "flag4 flag4 end done;");
    EXPECT_EQ(LiveEvents(), 0);
}

TEST_F(MapEvents, AnAnswerFromInsideTheApplicationIsKeptAndDoesntRecurse) {
    std::string moves;
    // Row 3 has no tween, so each move ends while it is being applied. If every end resumed the
    // script from within, the calls would nest 600 deep.
    for (int i = 0; i < 600; ++i) moves += "applyProduction 53000003\n";
    Run(moves + "ret \"break\"");
    EXPECT_EQ(outcome, "end break;");
    // Nothing here waits, so the result is also the return value.
    EXPECT_EQ(map.ApplyProduct(logicId + 1, {}), Value("break"));
    EXPECT_EQ(CameraZ(), 100);
}

TEST_F(MapEvents, TheServersAnswerReachesOnlyTheEventThatWaitsForIt) {
    std::vector<std::string> answers;
    const auto apply = [&](const std::string& name) {
        map.ApplyProduct(eventId + 4, {}, [&answers, name](const Value&, const Value& got) {
            answers.push_back(name + " " + TextOf(got.GetCollection()->Find("gate")).Str());
        });
        return map.waitingMapEvent()->sid;
    };
    const std::int32_t first = apply("first"), second = apply("second");
    map.ProtocolCallback(first, "", R"({"gate": "open"})");
    map.ProtocolCallback(second, "", R"({"gate": "shut"})");
    EXPECT_THAT(answers, testing::ElementsAre("first open", "second shut"));

    apply("dropped");
    // This sid belongs to an event already answered. The third event's callback isn't called, and
    // the event is dropped instead of left waiting.
    map.ProtocolCallback(first, "", "{}");
    EXPECT_EQ(map.waitingMapEvent(), nullptr);
    EXPECT_EQ(answers.size(), 2u);
    EXPECT_EQ(LiveEvents(), 0);
}

// The session's enter event is a sequence whose steps wait at the same time.
TEST_F(MapEvents, ASessionEndsOnceEveryStepOfItsEnterEventWasAnswered) {
    const auto step = [](int row) { return Format("<_item><logic>{0}</logic></_item>", logicId + row); };
    Sessions({"<onEnterId>60000001</onEnterId>"});
    for (const bool isPanelFirst : {false, true}) {
        Load("LogicFactory", logicId,
             {"<mod>顺序执行</mod><logics>" + step(2) + step(3) + "</logics>",
              "<mod>执行GS脚本</mod>" + Script("applyProduction 53000004\n applyProduction 53000004\n ret 1"),
              "<mod>执行GS脚本</mod>" + Script("applyProduction 53000001\n ret 2")});
        Apply(sessionId + 1);
        // Both steps still wait, so the end is held back until the last one finishes and carries
        // its result: 1 if the flags come last, 2 if the panel does.
        map.SessionOnEnd({});
        if (isPanelFirst) Panel().Confirm();
        Answer("{}");
        Answer("{}");
        if (!isPanelFirst) {
            EXPECT_EQ(outcome, "");
            Panel().Confirm();
        }
        EXPECT_EQ(std::exchange(outcome, ""), isPanelFirst ? "end 1;" : "end 2;");
        map.GobackToMainScene();
    }
}

TEST_F(MapEvents, AFailureEndsTheScriptAndReachesItsCaller) {
    // A null answer marks a script that fails while being applied. The others wait at the flag
    // event first and fail on resuming, when Apply has already returned.
    const struct {
        const char* script;
        const char* answer;
        const char* error;
    } cases[] = {
        {"applyProduction 53000005", nullptr, "no camera Event_Camera_System/Nowhere"},
        {"applyProduction 53000006", nullptr, "nested more than"},
        {"applyProduction 53000004", "{broken", "the server's answer"},
        {"applyProduction 53000004", "[1]", "expected a JSON object"},
        {"applyProduction 53000004\n doString \"error('late')\"", "{}", "late"},
        {"applyProduction 53000004\n throw late", "{}", "late"},
    };
    for (const auto& c : cases) {
        Run(c.script + std::string("\n ret \"went on\""));
        if (c.answer != nullptr) Answer(c.answer);
        EXPECT_THAT(outcome, testing::AllOf(testing::StartsWith("error "), HasSubstr(c.error))) << c.script;
        EXPECT_THAT(outcome, testing::Not(HasSubstr("went on")));
    }
    // Applied directly, the event throws to its caller. Within a script the same failure goes to
    // the error callback or the log.
    EXPECT_THROW(map.ApplyProduct(eventId + 5, {}), MissingKeyException);
    Scripts({Script("applyProduction 53000005")});
    map.ApplyProduct(logicId + 1, {});
    EXPECT_TRUE(Said("Nowhere")) << "without a callback it is logged";
}

TEST_F(MapEvents, ASessionFromAScriptStaysOnTheStackAndEndsWithItsScene) {
    Sessions({""});
    Run("pushProperty durationFrame \"7\"\n applyProduction 51000001 => $result\n applyProduction 53000004\n ret 0");
    const Ref<MapSessionBase> session = map.currentSession;
    EXPECT_EQ(session->durationFrame, 7);
    map.SessionOnEnd({});
    map.SessionOnEnd({});  // must not answer for the flag event
    EXPECT_FALSE(session->isRecycled);
    EXPECT_EQ(TakeCalls() + outcome, "flag4 ");

    const Ref<MapEventProtocol> waiting = map.waitingMapEvent();
    LeaveScene();
    // Both Refs turn false although the test still holds them, and the waiting script is given up
    // without a callback.
    EXPECT_FALSE(session || waiting);
    EXPECT_EQ(outcome, "");
}

}  // namespace
}  // namespace rail::story
