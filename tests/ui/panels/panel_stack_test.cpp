/*
 * Tests how UIManager arranges panels: which ones an opening closes, what going back restores, and
 * how tips, queued, child and special panels fit in. The fixture builds one game whose panels
 * differ mainly in their flags, and makes Home the page to fall back on. Tests open and close
 * panels by url and compare the visible ones, listed from back to front, as well as the current
 * url and the life cycle trace. A random walk and a run across scenes then check that the current
 * panel stays open and that nothing is left behind.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/error/exception.h"
#include "engine/tween/tweens.h"
#include "tests/damage.h"
#include "tests/ui/panel_game.h"

namespace rail::ui {
namespace {

// By default a panel closes those below it; with this flag they stay open underneath.
constexpr std::string_view covers = R"("isCloseOtherPanel": false)";
constexpr std::string_view queuedTip = R"("isTip": true, "isInQueue": true)";

class PanelStack : public testing::Test {
protected:
    PanelStack() { ui.SetHomePage("Home"); }

    // The panels on the screen, from back to front.
    static std::string Shown() {
        // The map sorts by order, and appending keeps panels that share one. Closed panels stay
        // loaded but inactive and so aren't found, nor are those on the loading canvas. Each url
        // is followed by a space, as in "A Over ".
        std::map<int, std::string> byOrder;
        for (const auto* panel : engine::GameObject::Find("Canvas")->GetComponentsInChildren<LuaBehaviour>())
            byOrder[panel->CurrOrder] += panel->url.Str() + " ";
        std::string text;
        for (const auto& [order, urls] : byOrder) text += urls;
        return text;
    }
    // Leaves the trace as it is, unlike TakeTrace().
    bool Traced(std::string_view part) { return game.Lua("return trace").find(part) != std::string::npos; }

    // Depot is registered under a longer path than its name, so only the text of its template is
    // taken. Plain lacks a LuaBehaviour, Damaged has a number where its children should be, and
    // Fading has the CanvasGroup that makes it fade.
    PanelGame game{
        {Panel("Home"),
         Panel("A"),
         Panel("B"),
         Panel("C"),
         Panel("Once", R"("isGoBack": false)"),
         Panel("Over", covers),
         Panel("Top", covers),
         Panel("Child", R"("isChild": true)"),
         Panel("Tip", R"("isTip": true)"),
         Panel("Q1", queuedTip),
         Panel("Q2", queuedTip),
         Panel("Gift", R"("isInQueue": true)"),
         Panel("News", R"("isInQueue": true, "isCloseOtherPanel": false)"),
         Panel("Mask"),
         {"UI/Depot/Depot.prefab", Panel("Depot").second},
         {"Plain.prefab", Node("Plain", {})},
         {"Damaged.prefab", R"({"name": "Damaged", "components": [{"class": "LuaBehaviour"}], "children": 7})"},
         {"Fading.prefab", Node("Fading", {"Engine.Canvas", "Engine.CanvasGroup", "LuaBehaviour"})}}};
    // Has to be declared after `game`, because members are initialized in order and the manager
    // exists only once the game does.
    UIManager& ui = game.panels();
};

// Once has "isGoBack": false, so going back from B leads straight to A. A gets the state that it
// serialized when it was closed, not the "first" that it was opened with.
TEST_F(PanelStack, GoingBackRestoresTheStateOfClosedPanelsAndSkipsThoseThatOptOut) {
    for (const char* url : {"A", "Once", "B"}) ui.Open(url, "first");
    EXPECT_EQ(Shown(), "B ");
    game.TakeTrace();
    ui.GoBack();
    EXPECT_EQ(game.TakeTrace(), "B.disenable B.ondestroy A.enable A.deserialize(state of A) ");
    EXPECT_EQ(ui.GetCurrentPanelURL(), "A");
    ui.GoBack();
    EXPECT_EQ(Shown(), "Home ") << "the history is empty";
}

TEST_F(PanelStack, APanelThatIsUsuallySplitOpensFromAPlainTemplateToo) {
    ui.Open("UI/Depot/Depot");
    EXPECT_EQ(Shown(), "UI/Depot/Depot ");
    EXPECT_EQ(game.said, "") << "the missing split version is no error";
}

// Closing by CloseUI() just shows the panel below, while GoBack() also hands it its saved state.
// Fading hasn't traced `disenable` yet, as no frame has passed.
TEST_F(PanelStack, APanelThatClosesItselfIsToldOnce) {
    for (const char* url : {"A", "Fading"}) ui.Open(url);
    game.TakeTrace();
    game.panel("Fading").CloseUI();
    EXPECT_EQ(game.TakeTrace(), "Fading.ondestroy A.enable ");
    ui.Open("Fading");
    game.TakeTrace();
    ui.GoBack();
    EXPECT_EQ(game.TakeTrace(), "Fading.ondestroy A.enable A.deserialize(state of A) ");
}

TEST_F(PanelStack, ACoveredPanelStaysOpenAndGetsItsStateBack) {
    ui.Open("A");
    ui.Open("Over");
    EXPECT_EQ(Shown(), "A Over ");
    // With `true`, CloseUI() gives the state back even to a panel that was never closed.
    game.panel("Over").CloseUI(true);
    EXPECT_EQ(Shown(), "A ");
    EXPECT_TRUE(Traced("A.deserialize(state of A)"));
}

// Opening a panel twice must not leave a second entry, or closing it once would bring it back. The
// same goes for one that is closed while another lies above it.
TEST_F(PanelStack, ACoveringPanelClosesAtOnceAndForGood) {
    ui.Open("A");
    ui.Open("Over", "first");
    ui.Open("Over", "again");
    game.panel("Over").CloseUI();
    EXPECT_EQ(Shown(), "A ") << "though it was opened twice";

    ui.Open("Over");
    ui.Open("Top");
    ui.ClosePanel(true, "Over");
    EXPECT_EQ(Shown(), "A Top ");
    game.panel("Top").CloseUI();
    EXPECT_EQ(Shown(), "A ") << "it was closed while it was covered";
}

// B closes A, Over and Top together, so they form one step. Going back from there removes only
// Top, since the other two are merely covered.
TEST_F(PanelStack, OneStepBackReopensAllPanelsThatWereClosedTogether) {
    for (const char* url : {"A", "Over", "Top", "B"}) ui.Open(url);
    ui.GoBack();
    EXPECT_EQ(Shown(), "A Over Top ");
    ui.GoBack();
    EXPECT_EQ(Shown(), "A Over ");
}

TEST_F(PanelStack, GoesBackSeveralStepsOrElseHome) {
    // Two steps from C lead over B to A. Zero steps mean home, and so do more steps than the
    // history holds.
    for (const auto& [steps, shown] : {std::pair{2, "A "}, {0, "Home "}, {9, "Home "}}) {
        ui.GoHome();
        for (const char* url : {"A", "B", "C"}) ui.Open(url);
        ui.GoBack(true, steps);
        EXPECT_EQ(Shown(), shown) << steps;
    }
}

TEST_F(PanelStack, RegisteredChildrenStayWithTheirPanelAndCloseWithIt) {
    // The child has to be registered with its panel first. It then never becomes the current
    // panel, and reopening its parent leaves it open.
    game.Open("A").RegChildPanel("Child");
    ui.Open("Child");
    EXPECT_EQ(ui.GetCurrentPanelURL(), "A");
    ui.Open("A");
    EXPECT_TRUE(ui.IsPanelOpened("Child"));
    ui.GoBack();
    EXPECT_EQ(Shown(), "Home ");
}

TEST_F(PanelStack, TipsLieOnTopUntilAnyPanelOpens) {
    ui.Open("A");
    ui.Open("Tip");
    // Each panel lies 10 above the one before: A has 500, the tip 510.
    EXPECT_EQ(game.panel("Tip").CurrOrder, 510);
    EXPECT_EQ(ui.GetCurrentPanelURL(true), "Tip");
    EXPECT_EQ(ui.GetCurrentPanelURL(false), "A");
    game.panel("Tip").isTip = false;  // a script's mistake, which must not recurse for ever
    ui.Open("Over");
    EXPECT_EQ(Shown(), "A Over ");
    EXPECT_FALSE(ui.IsTipOpened("Tip"));
}

TEST_F(PanelStack, APanelThatOpensItselfAgainWhenItClosesCanStillBeClosed) {
    for (const char* name : {"Tip", "B"}) {
        // `again` lets the script reopen its panel just once. The braces are doubled twice over,
        // since Format turns four into the two that the nested Lua table needs.
        game.scripts[Format("UI{0}/UI{0}LuaBehaviour", name)] =
            Format("return {{{{ondestroy = function() if again then again = false ui:Open('{0}') end end}}}}", name);
        game.Lua("again = true");
        ui.Open("A");
        ui.Open(name);
        // Opening C closes the panel, whose script opens it again in the middle of that. Going
        // home must still get rid of it.
        ui.Open("C");
        ui.GoHome();
        EXPECT_EQ(Shown(), "Home ");
    }
    ui.Open("Tip");
    ui.ClosePanel(true, "Tip");
    EXPECT_FALSE(ui.IsTipOpened("Tip"));
}

// The history has to keep the callback of the latest opening, not the first: going back to A and
// confirming must buy the shield only.
TEST_F(PanelStack, AQuestionThatIsAskedAgainGetsTheNewAnswer) {
    std::string bought;
    ui.Open("A", "sword?", [&] { bought += "sword "; });
    ui.Open("A", "shield?", [&] { bought += "shield "; });
    ui.Open("B");
    ui.GoBack();
    game.panel("A").Confirm();
    EXPECT_EQ(bought, "shield ");
}

// Q2 is announced to listeners only when its turn comes, not when it is requested. Its parameter
// and its callback are kept until then.
TEST_F(PanelStack, QueuePanelsWaitForTheirTurn) {
    struct Listener : Object {
        void OnOpen(String url) { opened += url.Str() + " "; }
        std::string opened;
    } listener;
    CBus::Instance().Get<EventManager>().AddOpenPanelEvent(listener, &Listener::OnOpen);
    int confirmed = 0;
    ui.Open("Q1");
    ui.Open("Q2", "second", [&] { ++confirmed; });
    EXPECT_EQ(listener.opened, "Q1 ");
    EXPECT_EQ(Shown(), "Q1 ");
    game.panel("Q1").CloseUI();
    EXPECT_EQ(listener.opened, "Q1 Q2 ");
    EXPECT_TRUE(Traced("Q2.deserialize(second)"));
    game.panel("Q2").Confirm();
    EXPECT_EQ(confirmed, 1);
}

// News has been open once before it has to wait. Closing it then must strike it from the queue, so
// that Q1 is followed by Q2.
TEST_F(PanelStack, AWaitingPanelThatIsClosedLosesItsTurn) {
    for (const char* url : {"A", "News"}) ui.Open(url);
    ui.ClosePanel();
    for (const char* url : {"Q1", "News", "Q2"}) ui.Open(url);
    ui.ClosePanel(true, "News");
    EXPECT_EQ(Shown(), "A Q1 ");
    game.panel("Q1").CloseUI();
    EXPECT_EQ(Shown(), "A Q2 ");
}

// The second request for Gift waits behind Q1, but that must not hide the Gift that is already
// open.
TEST_F(PanelStack, AnOpenPanelStaysVisibleWhileItWaitsForItsNextTurn) {
    for (const char* url : {"Gift", "Q1", "Gift"}) ui.Open(url);
    EXPECT_EQ(Shown(), "Gift Q1 ");
}

// A request for the panel that is being shown waits like any other. Its parameter arrives only
// after the first showing has ended.
TEST_F(PanelStack, AQueuePanelThatIsOpenedTwiceIsShownTwice) {
    ui.Open("Q1", "first");
    ui.Open("Q1", "second");
    EXPECT_EQ(Shown(), "Q1 ");
    EXPECT_FALSE(Traced("Q1.deserialize(second)"));
    game.panel("Q1").CloseUI();
    EXPECT_TRUE(Traced("Q1.deserialize(second)"));
    EXPECT_EQ(Shown(), "Q1 ");
    game.panel("Q1").CloseUI();
    EXPECT_EQ(Shown(), "");
}

// Coming back from under Over isn't a new request. If News were queued again, it would wait for a
// turn that it holds itself.
TEST_F(PanelStack, ACoveredQueuePanelReturnsWithoutWaitingForItself) {
    for (const char* url : {"A", "News", "Over"}) ui.Open(url);
    game.panel("Over").CloseUI();
    EXPECT_EQ(ui.GetCurrentPanelURL(), "News");
    game.panel("News").CloseUI();
    EXPECT_EQ(Shown(), "A ");

    for (const char* url : {"Gift", "News", "Over"}) ui.Open(url);
    ui.GoBack(true, 2);
    EXPECT_EQ(Shown(), "Gift ") << "nor for another one";
}

// Closing News both brings back A and frees the turn for Q1. The tip lies above A, but A counts as
// current because tips aren't included by default.
TEST_F(PanelStack, AWaitingTipIsShownOverThePanelThatReturns) {
    for (const char* url : {"A", "News", "Q1", "Q2"}) ui.Open(url);
    game.panel("News").CloseUI(true);
    EXPECT_EQ(Shown(), "A Q1 ");
    EXPECT_EQ(ui.GetCurrentPanelURL(), "A");
    game.panel("Q1").CloseUI();
    EXPECT_EQ(Shown(), "A Q2 ");
    // Opening Over closes the tip Q2 for good, so closing Over brings back A alone.
    ui.Open("Over");
    game.panel("Over").CloseUI();
    EXPECT_EQ(Shown(), "A ") << "the closed panel must not return";
}

// Over closes the tip Q1, which frees the turn for Gift while Over is still being opened. Gift
// must end up below it and not become the current panel.
TEST_F(PanelStack, AQueuePanelThatTakesAClosedTipsTurnLiesBelowThePanelThatClosedIt) {
    for (const char* url : {"Q1", "Gift", "Over"}) ui.Open(url);
    EXPECT_EQ(Shown(), "Gift Over ");
    EXPECT_EQ(ui.GetCurrentPanelURL(), "Over");
    ui.GoBack();
    EXPECT_EQ(Shown(), "Gift ");
}

// A has 500 and Over 510, so Mask gets 520. It stays when B closes the others, and it gets 520
// again later, although A and Over are gone by then.
TEST_F(PanelStack, SpecialPanelsStayOutsideTheStackAndKeepTheirOrder) {
    ui.Open("A");
    ui.Open("Over");
    ui.OpenSpecialUI("Mask");
    EXPECT_EQ(game.panel("Mask").CurrOrder, 520);
    ui.Open("B");
    EXPECT_EQ(Shown(), "B Mask ");
    game.panel("Mask").CloseUI();
    game.TakeTrace();
    ui.CloseSpecialUI("Mask");
    EXPECT_EQ(game.TakeTrace(), "") << "it was closed already";
    ui.OpenSpecialUI("Mask");
    EXPECT_EQ(game.panel("Mask").CurrOrder, 520);
}

TEST_F(PanelStack, OnlyTheMostRecentlyClosedPanelsStayLoaded) {
    // Each opening closes the panel before it. Home, A, B and C are closed in that order, and only
    // the latest three are kept, newest first, so Home is destroyed.
    for (const char* url : {"Home", "A", "B", "C", "Once"}) ui.Open(url);
    EXPECT_EQ(ui.panelNamesToDispose, (std::vector<String>{"C", "B", "A"}));
    EXPECT_EQ(ui.GetPanel("Home"), nullptr);
    // A is in use again, so it has to leave the list, or disposing of the closed panels would
    // destroy the one on the screen.
    ui.Open("A");
    ui.DisposeClosedPanels();
    EXPECT_EQ(ui.GetPanel("B"), nullptr);
    EXPECT_NE(ui.GetPanel("A"), nullptr);

    ui.DestroyPrefab("A");
    EXPECT_TRUE(game.Open("A").IsActive()) << "the current panel is made again";
}

// The fade-out leaves the panel transparent. It returns here without its state, and its alpha must
// still go back to 1.
TEST_F(PanelStack, APanelThatReturnsWithoutItsParametersIsVisibleAgain) {
    const auto& group = *game.Open("Fading").GetComponent<engine::CanvasGroup>();
    ui.Open("A");
    game.app.Frames(40);
    EXPECT_EQ(Shown(), "A ");
    game.panel("A").CloseUI();
    game.app.Frames(40);
    EXPECT_EQ(Shown(), "Fading ");
    EXPECT_EQ(group.alpha, 1);
}

TEST_F(PanelStack, BadTemplatesAndScriptsAreNamedAndLeaveTheStackUsable) {
    game.scripts["UIB/UIBLuaBehaviour"] = "this is no Lua";
    // `error` is Lua's own function and raises when called, so each of these moments fails. Once
    // returns a table where text is expected.
    game.scripts["UIC/UICLuaBehaviour"] = "return {{deserialize = error, serialize = error, ondestroy = error}}";
    game.scripts["UIOnce/UIOnceLuaBehaviour"] = "return {{serialize = function() return {} end}}";
    // Nothing is open yet, and closing must cope with that.
    ui.ClosePanel();
    ui.Open("A");
    // A template that doesn't exist or has no panel throws, and A stays as it was. The damaged one
    // opens without an exception and can be left by going back.
    EXPECT_THROW(ui.Open("Missing"), Exception);
    EXPECT_THROW(ui.Open("Plain"), Exception);
    ui.Open("Damaged");
    ui.GoBack();
    EXPECT_EQ(Shown(), "A ");
    for (const char* url : {"Once", "B", "C"}) ui.Open(url);
    // Once isn't kept in the history, so two steps from C lead over B to A, past three panels with
    // failing scripts.
    ui.GoBack(true, 2);
    EXPECT_EQ(Shown(), "A ");
    for (const char* line :
         {"初始化Missing失败", "Plain is no panel", "Damaged.prefab", "UIB/UIBLuaBehaviour", "Panel C", "Panel Once"})
        EXPECT_TRUE(game.Said(line)) << line << " isn't in\n" << game.said;
}

using PanelStackFuzz = PanelStack;

// Takes 300 walks of 12 random steps and checks one rule after each step: the url that is reported
// as current belongs to an open, active panel. `story` lists the steps for the message of a
// failure.
TEST_F(PanelStackFuzz, TheCurrentPanelIsAlwaysOpen) {
    const std::vector<String> urls{"Home", "A", "B", "Once", "Over", "Top", "Tip", "Q1", "Q2", "Gift", "News"};
    for (std::uint32_t seed = 0; seed < 300; ++seed) {
        std::mt19937 random(Damage::Seed(seed));
        std::string story;
        // All walks share one game. Going home resets the stack between them, while loaded panels
        // are carried over.
        ui.GoHome();
        for (int step = 0; step < 12; ++step) {
            const String& url = urls[random() % urls.size()];
            switch (random() % 5) {
                case 0:
                    story += "back, ";
                    // Between 0 and 2 steps, where 0 means home.
                    ui.GoBack(true, static_cast<int>(random() % 3));
                    break;
                case 1:
                    story += "close " + url.Str() + ", ";
                    ui.ClosePanel(true, url);
                    break;
                case 2:
                    story += "close the top, ";
                    // Passing `true` includes tips, so this closes whatever lies on top.
                    ui.GetPanel(ui.GetCurrentPanelURL(true))->CloseUI();
                    break;
                default: story += "open " + url.Str() + ", "; ui.Open(url);
            }
            const String current = ui.GetCurrentPanelURL();
            ASSERT_TRUE(ui.IsPanelOpened(current) && game.panel(current).IsActive())
                << current.View() << " is closed after: " << story;
        }
    }
}

TEST_F(PanelStack, AThousandOpeningsAcrossScenesLeaveNothingBehind) {
    CBus& bus = CBus::Instance();
    // Plays one scene with 20 * 5 + 1 = 101 openings, then tears it down and sets up the next. The
    // ten visits below make 1010 openings.
    const auto visitScene = [&] {
        for (int round = 0; round < 20; ++round) {
            for (const char* url : {"A", "Fading", "Over", "Tip", "B"}) ui.Open(url, "", [] {});
            game.app.Frames(1);
        }
        game.Lua("ui:Open('Top', nil, function() end, nil, true) trace = ''");  // on the canvas that outlives scenes
        bus.Clear();
        // The order follows a change of scene: the managers are cleared first, the old canvas
        // goes, and InitParams() runs only once there is a new one.
        engine::GameObject::Destroy(engine::GameObject::Find("Canvas"));
        game.app.Frames(2);
        game.CreateSceneCanvas();
        bus.InitParams();
        game.Collect();
        // Lua frees an object that has a finalizer only in the cycle after the one that finalized
        // it, so it takes two.
        bus.luaEnv().FullGc();
        bus.luaEnv().FullGc();
        return std::stod(game.Lua("trace = '' return tostring(collectgarbage('count'))"));
    };
    // The first visit loads modules and fills caches that stay, so the second is the one to
    // measure from. The eight visits after it may add less than 4 KB in total.
    visitScene();
    const double kilobytes = visitScene();
    for (int scene = 0; scene < 7; ++scene) visitScene();
    EXPECT_LT(visitScene(), kilobytes + 4);
    // Inactive panels are included, since a closed one that was never destroyed would otherwise go
    // unnoticed.
    EXPECT_TRUE(engine::GameObject::FindAll(ClassIn(slotOf<LuaBehaviour>), engine::Inactive::Include).empty());
    EXPECT_EQ(engine::Tweens::Get().KillAll(), 0);
    EXPECT_EQ(game.bundles().dump(false).find(".asset"), std::string::npos) << game.bundles().dump(false);
}

TEST(SafeArea, MirrorsTheInsetOfANotch) {
    struct Case {
        float x, width, expectedX, expectedWidth;
    };
    // On a screen 1920 wide, an inset of 88 on one side is applied to both: 1920 - 2 * 88 = 1744.
    // In the second case it is on the right, as 1920 - 1832 = 88. The third already has 50 on each
    // side and stays. The vertical inset is ignored, so the height remains 1080.
    for (const Case& c : {Case{88, 1832, 88, 1744}, Case{0, 1832, 88, 1744}, Case{50, 1820, 50, 1820}}) {
        GameSetting::Instance().safeAreaOrigin = {c.x, 30, c.width, 1000};
        EXPECT_EQ(UIManager::GetSafeArea(), (engine::Rect{c.expectedX, 0, c.expectedWidth, 1080}));
    }
}

}  // namespace
}  // namespace rail::ui
