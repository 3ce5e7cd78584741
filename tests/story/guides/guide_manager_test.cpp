/*
 * Drives the guide manager with small guide tables and a Lua side that writes down what it is
 * asked to do. GuideGame turns its rows into XML tables, registers the managers and binds the
 * functions of guideScripts. Tests then act through Lua code and compare the log, in which "1 2 "
 * means that orders 1 and 2 were started. An order stays pending until isDone becomes true and a
 * frame lets the guide look at it. The tests go from single guides to the batches confirmed by the
 * server, then to guides that panels start, and last to what guides take from panels.
 */
#include "story/guides/guide_manager.h"

#include <gtest/gtest.h>

#include "base/text/split.h"
#include "core/frame/oef.h"
#include "data/manager/data_manager.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "records/guide_config.h"
#include "story/guides/animator_key_frame_event.h"
#include "tests/ui/media_game.h"
#include "tests/ui/panel_game.h"
#include "ui/components/ui_btn.h"

namespace rail::story {
namespace {

using ui::MediaGame;
using ui::Node;

// One row of the guide table. Its id is 20900000 plus its place in the list, so the third row is
// 20900003.
struct GuideRow {
    int number = 0;                 // in the sequence; 0 leaves it out
    std::string_view columns = {};  // "name=value name=value"
    std::vector<int> orders = {};   // by default one, whose id is the guide's place in the list, from 1
};

// Orders stay pending until the test finishes them, unless `instant` has them. `instant[id]` is then the order to jump
// to, and `action[id]` what the order does.
constexpr std::string_view guideScripts = R"(
    guides, log, instant, action = Game.CBus.Instance:GetManager("GuideManager"), "", {}, {}
    player = {level = 5, allowed = true}
    GuideOrderController = {
        ExcuteOrder = function(id)
            log, order, isDone = log .. id .. " ", id, instant[id] ~= nil
            if action[id] then action[id]() end
        end,
        IsCurrentOrderFinish = function() return isDone end,
        GetJumpToOrderId = function() return instant[order] end,
        LuaCheckCanExecute = function() return player.allowed end,
    }
    PlayerData = {
        GetPlayerLevel = function() return player.level end,
        IsLevelFinished = function(id) return id == 1 end,
        IsQuestComplete = function(id) return id == 2 end,
        IsStationRepLvLimit = function(level) return level > 3 end,
    }
    HomeUpdateHandler = {IsReachStation = function(id) return id == 4 end}
    Net = {SendGuideNO = function(api, number, seconds) log = log .. ("%s(%d,%d) "):format(api, number, seconds) end})";

class GuideGame : public ui::PanelGame {
public:
    explicit GuideGame(const std::vector<GuideRow>& rows, std::string_view configColumns = {})
        : PanelGame({ui::Panel("A"),
                     ui::Panel("Tip", R"("isTip": true)"),
                     {"Fading.prefab", Node("Fading", {"Engine.Canvas", "Engine.CanvasGroup", "LuaBehaviour"})},
                     ui::Panel("B", "",
                               {Node("Btn_Go", {"Engine.Image", "ButtonExtension", "UIBtn"}),
                                Node("Btn_Back", {"Engine.Image", "ButtonExtension", "UIBtn"}),
                                Node("Body", {}, {Node("List", {"Engine.ScrollView"})})})}) {
        std::string guideRows, sequence;
        for (int place = 1; const GuideRow& row : rows) {
            guideRows += MediaGame::Row(20900000 + place, "引导", CellsOf(row, place));
            // Place and number are independent: a row without a number still uses up its place, so
            // the ids keep matching the list.
            if (row.number != 0) {
                sequence +=
                    Format("<_item><guideNO>{0}</guideNO><guideId>{1}</guideId></_item>", row.number, 20900000 + place);
            }
            ++place;
        }
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<DataManager>());
        bus.RegManager(Make<ui::SoundManager>());
        bus.RegManager(Make<GuideManager>());
        MediaGame::AddTable("SoundFactory", Make<ui::SoundFactory>(&tables::SoundFactory), "");
        MediaGame::AddTable("GuideFactory", Make<FactoryBase>(&tables::GuideFactory), guideRows);
        MediaGame::AddTable(
            "ConfigFactory", Make<FactoryBase>(&tables::ConfigFactory),
            MediaGame::Row(99900035, "引导配置", Format("<guideList>{0}</guideList>{1}", sequence, configColumns)));
        // Managers and tables are registered before this call. The scripts come after it because
        // they fetch the guide manager, and the delegates are bound last, once the Lua functions
        // exist. A test that replaces one of these functions afterwards has to bind again.
        bus.InitParams();
        bus.Get<DataManager>().guideConfig = bus.GetFactory("ConfigFactory")->Produce<GuideConfig>(99900035);
        Lua(guideScripts);
        bus.Get<LuaManager>().InitLuaDelegate();
    }

    // Both return what the guides asked of Lua meanwhile.
    static std::string Run(std::string_view code) {
        Lua(code);
        // Hands out the log and empties it, so a result also holds whatever was logged in frames
        // since the last call.
        return Lua("local taken = log log = '' return taken");
    }
    std::string FinishOrders(int count = 1) {
        for (int i = 0; i < count; ++i) {
            // Each round finishes the order that is pending. Starting the next order resets
            // isDone, so a round gets past more than one order only if the later ones are instant
            // or fail.
            Lua("isDone = true");
            app.Frames(1);
        }
        return Run("");
    }
    // The server's number comes first, then the entry into the main scene. Number 0 means that no
    // batch is done yet.
    static std::string Enter() { return Run("guides:SetGuideNO(0) guides:ExcuteGuideInMainScene()"); }
    static GuideManager& guides() { return CBus::Instance().Get<GuideManager>(); }
    static bool IsAnyGuideAlive() {
        return CBus::Instance().GetFactory("GuideFactory")->productList().first != nullptr;
    }

private:
    static std::string CellsOf(const GuideRow& row, int place) {
        // The table's own default is true, so rows are made ordinary guides unless their columns
        // say otherwise.
        std::string cells =
            row.columns.find("isRunInterrupt") == row.columns.npos ? "<isRunInterrupt>false</isRunInterrupt>" : "";
        // Columns are split at spaces, so a value can't contain one. Pieces without an equals
        // sign, such as the one from empty columns, are passed over.
        for (const std::string_view column : Split(row.columns, " ")) {
            const std::size_t sign = column.find('=');
            if (sign != column.npos) cells += Format("<{0}>{1}</{0}>", column.substr(0, sign), column.substr(sign + 1));
        }
        cells += "<orderList>";
        for (const int order : row.orders.empty() ? std::vector{place} : row.orders) {
            cells += Format("<_item><orderId>{0}</orderId></_item>", order);
        }
        return cells + "</orderList>";
    }
};

constexpr std::string_view interrupt = "isRunInterrupt=true";

TEST(Guide, StartsOnlyWhenEveryRequirementHolds) {
    // The first row just meets what the Lua player has: level 5, finished level 1, quest 2, a
    // station limit above 3 and station 4. A 0 asks for nothing in the second row, but
    // triggerQuest=0 still counts as a trigger and keeps the guide from starting by itself.
    constexpr std::pair<std::string_view, bool> cases[] = {
        {"playerLevel=5 levelFinishedFO=1 completeQuest=2 curStationRepLvLimit=3 reachStation=4", true},
        {"levelFinishedFO=0 completeQuest=0 reachStation=0", true},
        {"playerLevel=6", false},
        {"levelFinishedFO=9", false},
        {"completeQuest=9", false},
        {"curStationRepLvLimit=4", false},
        {"reachStation=9", false},
        {"triggerQuest=0", false},
    };
    for (const auto& [columns, starts] : cases) {
        const GuideGame game({GuideRow{10, columns}});
        EXPECT_EQ(game.Run("guides:SetGuideNO(0)"), "");
        EXPECT_EQ(game.guides().ExcuteGuideInMainScene(), starts) << columns;
    }
    const GuideGame game({GuideRow{10}});
    game.Lua("player.allowed = false");
    EXPECT_EQ(game.Enter(), "");
    // Without a bound check the guide counts as allowed, although the player's flag is still
    // false.
    CBus::Instance().Get<LuaManager>().LuaCheckCanExecute.Bind(nullptr);
    EXPECT_EQ(game.Enter(), "1 ");
}

TEST(Guide, ItsTriggerStartsItOnce) {
    struct Case {
        const char *columns, *other, *trigger;
    };
    // `other` must leave the guide waiting and `trigger` must start it. One panel of "A#B" is
    // enough, and so is one matching quest in the list. An event of -1 must not match a guide that
    // has no event trigger.
    constexpr Case cases[] = {
        {"triggerPanelName=A#B", "ui:Open('Tip')", "ui:Open('B')"},
        {"triggerProtocol=buy", "guides:ProtocolCallback('sell')", "guides:ProtocolCallback('buy')"},
        {"triggerMeetEvent=7", "guides:TriggerMeetEvent(8) guides:ProtocolCallback('')", "guides:TriggerMeetEvent(7)"},
        {"triggerQuest=7", "guides:CompleteQuestCallBack({5, -1})", "guides:CompleteQuestCallBack({5, 7})"},
        {"triggerProtocol=buy", "guides:TriggerMeetEvent(-1)", "guides:ForceTryExecuteGuide()"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.trigger);
        // The second order keeps the guide alive after its start, so if the repeated trigger
        // started it again, "1 " would be logged once more.
        const GuideGame game({{10, c.columns, {1, 2}}});
        EXPECT_EQ(game.Enter(), "");
        EXPECT_EQ(game.Run(c.other), "");
        EXPECT_EQ(game.Run(c.trigger), "1 ");
        EXPECT_EQ(game.Run(c.trigger), "");
    }
}

TEST(Guide, WaitsForTheLoadingScreenAndIsNotTestedAgain) {
    const GuideGame game({{10, "isEndLoading=true", {1, 2}}});
    const auto closeLoading = [&] {
        CBus::Instance().Get<EventManager>().Broadcast(Events::CloseLoading);
        return game.Run("");
    };
    game.loading().isLoading = true;
    EXPECT_EQ(game.Enter(), "");
    // The requirements were tested on entry. Forbidding the guide now must not stop it when the
    // loading screen closes.
    game.Lua("player.allowed = false");
    EXPECT_EQ(closeLoading(), "1 ");
    EXPECT_EQ(closeLoading(), "");
}

TEST(Guide, FollowsJumpsAndReportsItsNumberAtTheFirstOrder) {
    GuideGame game({{10, "apiName=step", {1, 2, 3, 4, 5}}, {10, "", {6, 7}}, {10, "", {8, 9}}});
    // Order 2 jumps to 4 and 4 back to 1. Finishing order 1 thus logs "2 4 " and comes to the
    // first order again, where the number is sent a second time. The 150 frames in between are 2.5
    // seconds and are reported as 2.
    game.Lua("instant[2], instant[4] = 4, 1");
    EXPECT_EQ(game.Enter(), "step(10,0) 1 ");
    game.app.Frames(150);
    EXPECT_EQ(game.FinishOrders(), "2 4 step(10,2) 1 ");
    // Minus one stands for no jump, so the guide goes on to its next order. Order 6 jumps to
    // itself and would repeat without end inside one frame if the circle weren't broken off.
    game.Lua("instant[2], instant[3], instant[4], instant[6] = -1, -1, 77, 6");
    const std::string log = game.FinishOrders();  // 77 ends the first guide, and the second never waits
    EXPECT_TRUE(log.starts_with("2 3 4 6 6 6 "));
    EXPECT_TRUE(game.Said("jump in a circle"));
    EXPECT_EQ(game.FinishOrders(), "8 ");
}

TEST(Guide, AnOrderThatFailsIsLoggedAndSkipped) {
    GuideGame game({{10, "", {1, 2, 3, 4}}});
    // Order 1 fails at its start, so order 2 begins within the same call. Once 2 is finished, 3
    // fails in the same way and 4 follows.
    game.Lua("action[1] = function() error('no such button') end action[3] = action[1]");
    EXPECT_EQ(game.Enter(), "1 2 ");
    EXPECT_TRUE(game.Said("no such button"));
    EXPECT_EQ(game.FinishOrders(), "3 4 ");
}

TEST(Guide, AnOrderThatCantTellWhetherItIsFinishedDoesNotFreezeTheGame) {
    GuideGame game({{10, "", {1, 2, 3}}});
    // Indexing the missing global `nothing` raises an error, for order 2 when asked whether it is
    // finished and for order 3 when asked for its jump. Both must be logged and passed over within
    // one frame.
    game.Lua(R"(
        instant[2], instant[3] = -1, -1
        local IsFinished, GetJump = GuideOrderController.IsCurrentOrderFinish, GuideOrderController.GetJumpToOrderId
        function GuideOrderController.IsCurrentOrderFinish() return order == 2 and nothing.here or IsFinished() end
        function GuideOrderController.GetJumpToOrderId() return order == 3 and nothing.here or GetJump() end)");
    // The two functions were replaced after the game was set up, so they have to be bound again.
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    EXPECT_EQ(game.Enter(), "1 ");
    const std::int32_t before = OEF::Instance().currentFrame;
    EXPECT_EQ(game.FinishOrders(), "2 3 ");
    EXPECT_EQ(OEF::Instance().currentFrame, before + 1);
    EXPECT_TRUE(game.Said("order 2 of the guide") && game.Said("order 3 of the guide"));
}

TEST(Guide, StopsWhenItsOwnOrderLogsOut) {
    GuideGame game({{10, "", {1, 2}}, {10}});
    // The order counts as finished at once, so order 2 would follow directly if the guide didn't
    // notice that it had been cleared meanwhile.
    game.Lua("instant[1] = -1 action[1] = function() guides:ClearGuide() end");
    EXPECT_EQ(game.Enter(), "1 ");
    EXPECT_EQ(game.FinishOrders(2), "");
    EXPECT_EQ(game.guides().GetCurrentClientGuideNO(), -1);
    EXPECT_FALSE(game.IsAnyGuideAlive());
}

TEST(GuideManager, TheNextBatchWaitsForTheServer) {
    GuideGame game({{10}, {10}, {20}, {30}, {40}});
    EXPECT_EQ(game.Enter(), "1 ");
    // Step 0 gives the server's own number, and the steps after it give the batches that follow
    // the running one. Past the last batch the answer stays at 40.
    EXPECT_EQ(game.Lua("local s = '' for i = 0, 4 do s = s .. guides:GetNextStepGuideNo(i) .. ' ' end return s"),
              "0 20 30 40 40 ");
    // Both guides of batch 10 finish, but the guide of batch 20 must not begin before the server
    // has confirmed 10.
    EXPECT_EQ(game.FinishOrders(3), "2 ");
    EXPECT_EQ(game.Run("guides:SetGuideNO(0)"), "");  // a stale answer
    EXPECT_EQ(game.Run("guides:SetGuideNO(10)"), "3 ");
    EXPECT_EQ(game.Run("guides:SetGuideNO(20)"), "");  // confirmed while it runs
    EXPECT_EQ(game.guides().GetCurrentClientGuideNO(), 20);
    // Batch 20 was confirmed while it ran, so order 4 of the next batch starts without another
    // answer.
    EXPECT_EQ(game.FinishOrders(3), "4 ");
    EXPECT_EQ(game.Run("guides:SetGuideNO(40)"), "");
    EXPECT_FALSE(game.IsAnyGuideAlive());

    // After a new login with 20 confirmed, the sequence resumes at batch 30, whose guide has order
    // 4.
    EXPECT_EQ(game.Run("guides:ClearGuide() guides:SetGuideNO(20) guides:ExcuteGuideInMainScene()"), "4 ");
}

TEST(GuideManager, ChoosesAmongABatchsGuides) {
    struct Case {
        const char* name;
        std::vector<GuideRow> rows;
        const char* expected;
    };
    // In the first case guide 4 is left out, as an interrupt guide coming after the ordinary guide
    // 3. In the second just one skippable guide is left out, so 3 still runs. An assigned guide is
    // jumped to even if it is an interrupt guide, passing over 2. An assignment outside the batch
    // changes nothing.
    const Case cases[] = {
        {"interrupts follow only interrupts",
         {{10, interrupt}, {10, interrupt}, {10}, {10, interrupt}, {10}},
         "1 2 3 5 "},
        {"one is skipped after an interrupt",
         {{10, interrupt}, {10, "isInterruptedSkip=true"}, {10, "isInterruptedSkip=true"}},
         "1 3 "},
        {"assigned in the batch", {{10, "assignGuideId=20900003"}, {10}, {10, interrupt}, {10}}, "1 3 4 "},
        {"assigned in a later batch", {{10, "assignGuideId=20900003"}, {10}, {20}}, "1 2 "},
        {"assigned but not listed", {{10, "assignGuideId=20900009"}, {10}, {10}}, "1 2 3 "},
    };
    for (const Case& c : cases) {
        GuideGame game(c.rows);
        // Kept in a variable because C++ doesn't fix which operand of + is evaluated first, and
        // the guide has to start before its orders are finished.
        const std::string first = game.Enter();
        // Six rounds are more than any of these batches needs, so a guide that ran without being
        // expected would show up.
        EXPECT_EQ(first + game.FinishOrders(6), c.expected) << c.name;
    }
}

TEST(GuideManager, OnlyTheFirstServerNumberSelectsAnInterruptGuide) {
    GuideGame game({{10, interrupt}, {20, interrupt}, {20}});
    EXPECT_EQ(game.Enter(), "1 ");
    EXPECT_TRUE(game.guides().GetCurrentGuideIsRunInterrupt());
    game.FinishOrders();
    // Batch 20 begins with an interrupt guide, but this is no longer the first number from the
    // server, so guide 2 is passed over for 3.
    EXPECT_EQ(game.Run("guides:SetGuideNO(10)"), "3 ");
}

TEST(GuideManager, AGuideIsAnInterruptGuideByDefault) {
    const GuideGame game({});
    // The bare row is read directly from XML, because GuideGame would write isRunInterrupt=false
    // into it.
    const XmlDocument row("<item id='20900001' idCN='bare'/>", "row");
    FactoryBase& table = *CBus::Instance().GetFactory("GuideFactory");
    EXPECT_EQ(table.Deserialize(row.Root(), *table.GetMod("引导"))->GetValue("isRunInterrupt"), Value(true));
}

TEST(GuideManager, TheConfigurationCanSkipAllGuides) {
    const GuideGame game({{10}}, "<skipGuide>true</skipGuide>");
    EXPECT_EQ(game.Enter(), "");
}

TEST(ClientGuides, APanelStartsItsGuidesByAscendingIdUntilTheyAreCompleted) {
    GuideGame game({{}, {}, {0, "playerLevel=9"}});
    // Three guide ids for two panels: lists of unequal length are not taken over, so opening A
    // starts nothing.
    EXPECT_EQ(
        game.Run("guides:SetPanelTriggerGuideInfo({1, 2}, {'A', 'A'}, {20900001, 20900001, 20900001}) ui:Open('A')"),
        "");
    // The ids are tried in the order 2, 3, 7. Id 2 belongs to the guide that needs level 9, so 3
    // starts guide 2. The second call has no effect, as opening B below starts nothing.
    game.Lua(R"(guides:SetPanelTriggerGuideInfo({7, 3, 2}, {"A", "A", "A"}, {20900001, 20900002, 20900003})
                guides:SetPanelTriggerGuideInfo({1}, {"B"}, {20900001}))");
    EXPECT_EQ(game.Run("ui:Open('B') ui:Open('A') ui:Open('B') ui:Open('A')"), "2 ");
    game.FinishOrders();
    // Panel A is open, so completing id 3 starts the guide of id 7 at once.
    EXPECT_EQ(game.Run("guides:CompletePanelTriggerGuideId(3)"), "1 ");
    game.FinishOrders();
    // When no id is left to wait for, the manager must also stop listening for opened panels.
    EXPECT_EQ(game.Run("for _, id in ipairs({7, 2}) do guides:CompletePanelTriggerGuideId(id) end ui:Open('A')"), "");
    EXPECT_FALSE(CBus::Instance().Get<EventManager>().HasListener(Enum_Event::OpenPanel));
    game.app.Frames(1);
    EXPECT_FALSE(game.IsAnyGuideAlive());
}

TEST(ClientGuides, YieldToTheCurrentGuide) {
    GuideGame game({{10, "triggerPanelName=A"}, {0, "", {2, 3}}});
    game.Lua(R"(guides:SetPanelTriggerGuideInfo({1}, {"A"}, {20900002}) guides:SetGuideNO(0))");
    // Opening A is a trigger for both guides. The one from the server's sequence wins, and while
    // it runs a client guide is refused.
    EXPECT_EQ(game.Run("ui:Open('A') assert(not guides:ExecuteClientOnlyGuide(20900002))"), "1 ");

    // Here the server's guide only waits for its panel, which leaves room for the client guide.
    EXPECT_EQ(game.Run("guides:ClearGuide() guides:SetGuideNO(0) guides:ExecuteClientOnlyGuide(20900002)"), "2 ");
    // The repeated call starts the client guide afresh, and then the opening of A replaces it with
    // the server's guide.
    EXPECT_EQ(game.Run("guides:ExecuteClientOnlyGuide(20900002) ui:Open('A')"), "2 1 ");
    game.app.Frames(1);
    // Finishes the server's guide. Order 3 must not appear, since the replaced client guide
    // doesn't come back.
    EXPECT_EQ(game.FinishOrders(2), "");
    EXPECT_FALSE(game.IsAnyGuideAlive());
}

TEST(GuidedPanels, OnlyTheGuidedButtonWorksAndItsClickRunsTheNextOrder) {
    GuideGame game({{10, "triggerPanelName=B", {1, 2}}});
    // SetGuide returns true when there is nothing to wait for, as in the assert, where B is still
    // closed. With B open the order stays pending until the click calls the function it was given.
    game.Lua(R"(
        function handlers.B_Btn_Go_Click() log = log .. "go " end
        function handlers.B_Btn_Back_Click() log = log .. "back " end
        action[1] = function() isDone = guides:SetGuide("B", "B_Btn_Go_Click", function() isDone = true end) end
        assert(guides:SetGuide("B", "B_Btn_Go_Click", nil))
        guides:SetGuideNO(0))");
    const auto click = [&](const char* button) {
        game.guides().GetPanelUI("B", button)->GetComponent<ui::UIBtn>()->BtnClick();
        return game.Run("");
    };
    EXPECT_EQ(game.Run("ui:Open('B')"), "1 ");
    EXPECT_EQ(click("Btn_Back"), "");
    // The next order starts before the button's own handler runs, and afterwards the other buttons
    // work again.
    EXPECT_EQ(click("Btn_Go"), "2 go ");
    EXPECT_EQ(click("Btn_Back"), "back ");

    // Closing the panel and stopping the guide must leave no restriction behind for when B is
    // opened again.
    game.Lua("action[1]() guides:ClosePanel('B', false) guides:StopPanelGuide() ui:Open('B')");
    EXPECT_EQ(click("Btn_Back"), "back ");

    game.Lua("action[1]() guides:ClearGuide()");
    EXPECT_EQ(click("Btn_Back"), "back ") << "skipping the tutorial frees the panel";
}

TEST(GuidedPanels, AGuideGoesOnWhenItsPanelClosesBeforeTheClick) {
    GuideGame game({{10, "triggerPanelName=B", {1, 2}}, {10, "", {3}}});
    game.Lua(R"(
        action[1] = function() isDone = guides:SetGuide("B", "B_Btn_Go_Click", function() isDone = true end) end
        guides:SetGuideNO(0) ui:Open('B'))");
    // While the panel is open, the order waits for its click however long that takes. Only the
    // closing below lets the guide go on.
    game.app.Frames(30);
    EXPECT_EQ(game.Run(""), "1 ");
    game.Lua("guides:ClosePanel('B', false)");
    game.app.Frames(2);
    EXPECT_EQ(game.Run(""), "2 ");
    EXPECT_EQ(game.FinishOrders(), "3 ");
}

TEST(GuidedPanels, ADroppedGuideFreesItsPanelAndItsDelayedAction) {
    GuideGame game({{10, "triggerPanelName=A"}, {0, "", {2, 3}}});
    // The client guide's order restricts panel B and leaves a delayed action behind. Both must go
    // when the server's guide takes over.
    game.Lua(R"(
        function handlers.B_Btn_Back_Click() log = log .. "back " end
        action[2] = function()
            isDone = guides:SetGuide("B", "B_Btn_Go_Click", nil)
            guides:Delay(0.1, function() log = log .. "late " end)
        end
        ui:Open('B') guides:SetGuideNO(0))");
    const auto clickBack = [&] {
        game.guides().GetPanelUI("B", "Btn_Back")->GetComponent<ui::UIBtn>()->BtnClick();
        return game.Run("");
    };
    EXPECT_EQ(game.Run("guides:ExecuteClientOnlyGuide(20900002)"), "2 ");
    EXPECT_EQ(clickBack(), "");
    EXPECT_EQ(game.Run("guides:ForceTryExecuteGuide()"), "1 ");
    // Twenty frames are about a third of a second, well past the delay of 0.1, so "late " would be
    // in the log if the action had survived.
    game.app.Frames(20);
    EXPECT_EQ(clickBack(), "back ");
}

TEST(GuidedPanels, WhatAGuideHasForbiddenOrBlockedEndsWithIt) {
    struct Case {
        const char *name, *end;
    };
    // Each ending must give back all three things: the clicks, the raycasts of Fading and the
    // dragging in B. Some of them close Fading first, so a panel that is no longer open has to be
    // restored too.
    constexpr Case cases[] = {
        {"the current guide takes over", "guides:ForceTryExecuteGuide()"},
        {"with a panel closed", "guides:ClosePanel('Fading', false) guides:ForceTryExecuteGuide()"},
        {"a closed panel is freed by its order", "guides:ClosePanel('Fading', false) Free()"},
        {"logout", "guides:ClearGuide()"},
        {"the next order fails", "action[3] = function() error('a mistake') end isDone = true"},
        {"its delayed action fails", "guides:Delay(0, function() error('a mistake') end)"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        GuideGame game({{10, "triggerPanelName=A"}, {0, "", {2, 3}}});
        // The order also plans its own release after half a second. The test runs just two frames
        // after the ending, so the release can't be the work of that delay.
        game.Lua(R"(
            function Free()
                guides:SetForbidBtnClick(false)
                guides:BlocksRaycasts("Fading", true)
                guides:CloseUIDrag("B", "Body.List", false)
            end
            action[2] = function()
                guides:SetForbidBtnClick(true)
                guides:BlocksRaycasts("Fading", false)
                guides:CloseUIDrag("B", "Body.List", true)
                guides:Delay(0.5, Free)
            end
            ui:Open("B") ui:Open("Fading") guides:SetGuideNO(0) guides:ExecuteClientOnlyGuide(20900002))");
        const auto& panel = *game.panel("Fading").GetComponent<engine::CanvasGroup>();
        EXPECT_TRUE(game.guides().IsBtnClickForbidden() && !panel.blocksRaycasts);
        game.Lua(c.end);
        game.app.Frames(2);
        EXPECT_FALSE(game.guides().IsBtnClickForbidden());
        EXPECT_TRUE(panel.blocksRaycasts);
        game.Lua("ui:Open('B')");
        EXPECT_TRUE(game.guides().GetPanelUI("B", "Body.List")->GetComponent<engine::ScrollView>()->IsEnabled());
    }
}

TEST(GuidedPanels, ADroppedGuideLeavesWhatAScriptHasBegun) {
    GuideGame game({{10, "triggerPanelName=A"}, {0, "playerLevel=9"}, {0}});
    // Guide 2 needs level 9 and doesn't start, so the lock and the delay set after it belong to
    // the script and not to a guide. Guide 3 then sets the same lock and is dropped, which must
    // leave the script's lock and delayed action in place.
    game.Lua(R"(
        action[3] = function() guides:SetForbidBtnClick(true) end
        guides:SetGuideNO(0) guides:ExecuteClientOnlyGuide(20900002) -- which may not start
        guides:SetForbidBtnClick(true)
        guides:Delay(0, function() log = log .. "late " end)
        guides:ExecuteClientOnlyGuide(20900003)
        guides:ClearClientGuide())");
    EXPECT_TRUE(game.guides().IsBtnClickForbidden());
    game.app.Frames(2);
    EXPECT_EQ(game.Run("guides:SetForbidBtnClick(false)"), "3 late ");
    EXPECT_FALSE(game.guides().IsBtnClickForbidden());
}

TEST(GuidedPanels, FindsAndChangesTheNodesOfOpenPanels) {
    GuideGame game({});
    // Body has no scroll view of its own, so the second call must pass without effect.
    game.Lua(
        "ui:Open('B') ui:Open('Tip') guides:CloseUIDrag('B', 'Body.List', true) guides:CloseUIDrag('B', 'Body', true)");
    GuideManager& guides = game.guides();
    EXPECT_FALSE(guides.GetPanelUI("B", "Body.List")->GetComponent<engine::ScrollView>()->IsEnabled());
    EXPECT_EQ(guides.GetPanelUI("B", "Head.List"), nullptr);
    EXPECT_TRUE(guides.GetPanelUINodeIsActivated("B", "Body.List"));
    // The list itself stays active, but it counts as inactive as soon as its parent is.
    guides.GetPanelUI("B", "Body")->Owner().SetActive(false);
    EXPECT_FALSE(guides.GetPanelUINodeIsActivated("B", "Body.List"));
    EXPECT_TRUE(guides.IsPanelTipOrPop("Tip"));
    EXPECT_FALSE(guides.IsPanelTipOrPop("B") || guides.IsPanelTipOrPop("A"));

    game.Lua("guides:Delay(0.5, function() guides:ClosePanel('B', false) end)");
    // Half a second is 30 frames: the panel is still there after 25 and closed after 35.
    game.app.Frames(25);
    EXPECT_NE(guides.GetPanelUI("B", "Body"), nullptr);
    game.app.Frames(10);
    EXPECT_EQ(guides.GetPanelUI("B", "Body"), nullptr);
}

TEST(AnimatorKeyFrameEvent, PassesItsKeyToLuaOnceThatListens) {
    const GuideGame game({});
    engine::GameObject& door = engine::GameObject::Create("Door");
    // No Lua function listens for keys yet. This one is dropped and not kept for later, so just
    // "opened" is logged.
    door.AddComponent<AnimatorKeyFrameEvent>().TriggerGuide("early");
    game.Lua("function GuideOrderController.AnimatorTrigger(key) log = log .. key end");
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    // Calls the component's method by its name, without knowing its type.
    door.SendMessage("TriggerGuide", "opened");
    EXPECT_EQ(game.Run(""), "opened");
}

}  // namespace
}  // namespace rail::story
