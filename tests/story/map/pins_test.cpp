/*
 * Places pins on the map, both global ones and those of a session, and checks when they show, what
 * a tap on them does and when they go. The constructor loads six pins with different flaws and a
 * session that lists five of them. Pins() then reads the scene itself, while Tap() sends a real
 * click through the camera, so the pin must be in view.
 */
#include "engine/testing/pointer_script.h"
#include "tests/story/map/map_fixture.h"

namespace rail::story {
namespace {

class MapPins : public WorldMapTest {
protected:
    MapPins() {
        const auto pin = [](const std::string& name, const std::string& position, const std::string& more = "") {
            return "<neddleName>" + name + "</neddleName><neddlePos>" + position + "</neddlePos>" + more;
        };
        Load("MapNeedleFactory", pinId,
             {pin("A", "0,0,20", "<triggerOrder>51000001</triggerOrder>"), pin("B", "8,3,20"), pin("Behind", "0,0,-20"),
              pin("Off", "0,0,30", "<defaultVisible>false</defaultVisible>"), pin("Unplaced", ""),
              pin("NoIcon", "1,1,1", "<neddleUrl>Missing</neddleUrl>")},
             "<mod>大世界剧情插针</mod>");
        std::string children;
        // The order matters: row 5 has no position and is skipped, while row 6 lacks its icon and
        // ends the list, so row 3 after it is never placed.
        for (const int row : {5, 2, 4, 6, 3}) children += Format("<_item><id>{0}</id></_item>", pinId + row);
        Sessions({"<mapNeedleList>" + children + "</mapNeedleList>", ""});
    }
    static std::string Pins() {  // hidden ones in brackets
        std::string names;
        const engine::Transform& root = engine::GameObject::Find("Env_UI")->GetTransform();
        for (int i = 0; i < root.ChildCount(); ++i) {
            const engine::GameObject& pin = root.GetChild(i).Owner();
            names += Format(pin.IsActiveSelf() ? "{0} " : "({0}) ", pin.name);
        }
        return names;
    }
    void Tap(int index) {
        // The index counts placed pins from zero, not rows.
        const engine::Vector3 point =
            camera->WorldToScreenPoint(map.GetGlobalNeddleByIndex(index)->GetTransform().Position());
        engine::PointerScript().Click({point.x, point.y});
    }
};

TEST_F(MapPins, GlobalOnesArePlacedOnceAndShownWhileInViewAndAllowed) {
    // Row 1 is placed once despite its repeat, and rows 5 and 6 not at all. That leaves four pins,
    // so index 4 finds none.
    for (const int row : {1, 2, 1, 3, 4, 5, 6}) map.SetGlobalNeedle(pinId + row);
    EXPECT_EQ(Pins(), "A B Behind (Off) ");
    EXPECT_EQ(map.GetGlobalNeddleByIndex(4), nullptr);
    Lua("hidden[52000001] = true");
    app.Frames(2);
    EXPECT_EQ(Pins(), "(A) B (Behind) Off ");
    const engine::Vector3 angles = map.GetGlobalNeddleByIndex(1)->GetTransform().LocalEulerAngles();
    // B stands at x 8 and z 20 from the camera: atan(8/20) is 21.8 degrees, plus 180 makes 201.8.
    // It turns about the vertical axis alone, so x stays 0 although B is 3 higher.
    EXPECT_NEAR(angles.y, 201.8, 0.1);
    EXPECT_NEAR(angles.x, 0, 0.01);
}

TEST_F(MapPins, ATapAppliesTheTriggerAndTellsLuaUntilThePinsAreCleared) {
    panels.Open("");
    for (const int row : {1, 2}) map.SetGlobalNeedle(pinId + row);
    app.Frames(30);
    Tap(1);
    EXPECT_EQ(TakeCalls() + Stack(), "tap2 ");
    Tap(0);
    EXPECT_EQ(TakeCalls() + Stack(), "tap1 1");

    panels.Open("");
    app.Frames(30);
    // Tap() finds its pin through the manager, so the click after clearing uses B's coordinates
    // directly. The pin objects stay in the scene but no longer react.
    const engine::Vector3 point = camera->WorldToScreenPoint({8, 3, 20});
    map.ClearGlobalNeedles();
    engine::PointerScript().Click({point.x, point.y});
    EXPECT_EQ(TakeCalls() + Pins(), "A B ");
}

TEST_F(MapPins, ASessionHasItsPinsFromItsArrivalUntilItIsCoveredOrLeft) {
    Apply(sessionId + 1);
    map.MoveTo([] {});
    EXPECT_EQ(Pins(), "B (Off) ") << "a missing icon ends the list";
    Lua("hidden[52000002] = true");
    // Index -1 addresses all pins of the session. Two were placed, so index 2 is refused.
    EXPECT_TRUE(map.currentSession->SetNeddleVisible(-1, true));
    EXPECT_FALSE(map.currentSession->SetNeddleVisible(2, true));
    EXPECT_EQ(Pins(), "(B) Off ") << "each is asked under its own id, although a row was skipped";

    Apply(sessionId + 2);
    map.Goback();
    map.MoveTo([] {});
    app.Frames(1);
    // Off was shown before the session was covered and is hidden again after the return, as on the
    // first arrival.
    EXPECT_EQ(Pins(), "(B) (Off) ");
    map.Goback();
    app.Frames(1);
    EXPECT_EQ(Pins(), "");
}

TEST_F(MapPins, AStopOnTheRouteAppliesItsTrigger) {
    Load("AFKEventFactory", 82800000, {"<mod>插针停车点</mod><triggerOrder>51000002</triggerOrder>"});
    // An id of -1 does nothing, so the stack holds just the session from the stop's trigger.
    map.InvokeNeedleEvent(-1);
    map.InvokeNeedleEvent(82800001);
    EXPECT_EQ(Stack(), "2");
}

}  // namespace
}  // namespace rail::story
