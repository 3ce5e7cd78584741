#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <thread>

#include "app/sample/sample_game.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/lua/state.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "engine/time/loop.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/held_assets.h"

namespace rail {
namespace {

class FirstHour : public testing::Test {
protected:
    using Census = std::map<std::string, std::size_t>;

    static std::size_t CountEntries(const char* folder) {
        return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator(folder), {}));
    }

    static Census TakeCensus() {
        CBus& bus = CBus::Instance();
        engine::LuaEnvironment& lua = bus.luaEnv();
        for (int pass = 0; pass < 3; ++pass) {  // a collected object may release the next one
            lua.FullGc();
            engine::Loop::Get().Step();
        }
        Census census{
            {"threads", CountEntries("/proc/self/task")},
            {"open files", CountEntries("/proc/self/fd")},
            {"scenes", engine::SceneManager::Get().Scenes().size()},
            {"managers", bus.ManagerCount()},
            {"Lua references", engine::LuaState::Of(engine::LuaScope(lua.Global()->Reference())).kept.size()}};
        for (const auto& object :
             engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include)) {
            ++census["objects named " + object->Owner().name.Str()];
        }
        for (const std::string& name : bus.factoryNameList()) {
            census["products of " + name] = bus.GetFactory(name)->ProductCount();
        }
        const std::string bundles = dynamic_cast<ResLoaderBundle&>(*BusResources().resloader()).dump(true);
        for (std::size_t at = 0; (at = bundles.find("\t\t", at + 1)) != bundles.npos;) ++census["resource keys"];
        return census;
    }

    static std::string GrowthSince(Census before) {
        std::string growth;
        for (const auto& [what, count] : TakeCensus()) {
            if (count > before[what]) growth += Format("{0}: {1} -> {2}\n", what, before[what], count);
        }
        return growth;
    }

    static double LuaKilobytes() {
        constexpr const char* count = "collectgarbage() collectgarbage() return collectgarbage('count')";
        return Convert<double>::Unbox(CBus::Instance().luaEnv().DoString(count).front());
    }

    int errorCount = 0;
    std::string account;
    SampleGame game{[this](std::string_view line) { (account += line) += '\n'; }, errorCount};
};

TEST_F(FirstHour, TwentyRoundsLeaveNoMoreBehindThanOne) {
    Census first;
    double kilobytes = 0;
    for (int round = 1; round <= 20; ++round) {
        account.clear();
        ASSERT_TRUE(game.Play(""));
        ASSERT_EQ(errorCount, 0) << "in round " << round << ":\n" << account;
        if (round > 1) continue;
        first = TakeCensus();
        kilobytes = LuaKilobytes();
    }
    // These pools grow to the most sounds that ever overlapped, which varies. A leak would add one in every round.
    for (const char* pool : {"objects named Empty", "products of SoundFactory"}) first[pool] += 4;
    // The last request's thread and socket may still be closing.
    for (int wait = 0; wait < 100 && !GrowthSince(first).empty(); ++wait) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    EXPECT_EQ(GrowthSince(first), "");
    // A panel that only opens when the server is slow stays loaded, and takes some of this once.
    EXPECT_LT(LuaKilobytes(), kilobytes + 32);
}

TEST_F(FirstHour, AStretchCanBePlayedAgain) {
    for (const char* name : {"WorldMap", "WorldMap", "StoryCommands", "StoryCommands"}) {
        ASSERT_TRUE(game.Play(name));
        ASSERT_EQ(errorCount, 0) << account;
    }
}

TEST_F(FirstHour, AMistakeInAStoryDoesNotTrapThePlayerInIt) {
    game.Play("Nowhere");  // starts the game
    CBus::Instance().luaEnv().DoString(R"(
        package.loaded["Sample/Stretches/Story"] = function()
            Tour.GoTo("Main")
            local story = Game.CBus.Instance:GetFactory("ParagraphFactory"):Produce("every kind")
            Tour.Await("The end", function(done) story:OnApply(nil, "no such section", done) end)
            print("The player goes on")
            story:Recycle()
        end)");
    game.Play("Story");
    EXPECT_NE(account.find("The player goes on"), account.npos) << account;
    EXPECT_EQ(errorCount, 2) << "one of the script's reader and one of the story's player, and none in later steps";
}

TEST_F(FirstHour, AStoryThatAnotherInterruptsLeavesNothingBehind) {
    game.Play("Nowhere");  // starts the game
    CBus::Instance().luaEnv().DoString(R"(
        package.loaded["Sample/Stretches/Story"] = function()
            Tour.GoTo("Main")
            local view, stage = require("UIDialog/UIDialogView"), require("UIDialog/StoryStage")
            local function Find(name) return Game.Engine.GameObject.Find(name) end
            local story = Game.CBus.Instance:GetFactory("ParagraphFactory"):Produce("first day")
            local function Begin()
                story:OnApply(nil, nil, nil)
                Tour.WaitUntil("The line", function() return Find("Dialog/Btn_Next") end)
            end
            Begin()
            stage.commands["聚焦"]({index = 1, zoomRate = 2, offsetX = 0, offsetY = 0, duration = 1})
            Begin()
            Tour.Wait(90)
            print("zoom " .. view.Group_Stage.self.transform.localScale.x)
            for _, button in ipairs({"Btn_Next", "Btn_Option1", "Btn_Next"}) do
                Tour.WaitUntil(button, function() return Find("Dialog/" .. button) end)
                Tour.Wait(20)
                Tour.Tap(view[button])
            end
            Tour.WaitUntil("The cut scene", function() return Find('Lens(Clone)') end)
            Begin()
            print("lens " .. tostring(Find('Lens(Clone)')))
        end)");
    game.Play("Story");
    EXPECT_NE(account.find("zoom 1.0\nlens nil"), account.npos) << account;
    EXPECT_EQ(errorCount, 0) << account;
}

TEST_F(FirstHour, AStorysItemAppearsThoughTheLastOneIsStillClosing) {
    game.Play("Nowhere");  // starts the game
    CBus::Instance().luaEnv().DoString(R"(
        package.loaded["Sample/Stretches/Story"] = function()
            Tour.GoTo("Main")
            local view, stage = require("UIDialog/UIDialogView"), require("UIDialog/StoryStage")
            Game.CBus.Instance:GetFactory("ParagraphFactory"):Produce("first day"):OnApply(nil, nil, nil)
            Tour.WaitUntil("The line", function() return Game.Engine.GameObject.Find("Dialog/Btn_Next") end)
            local coin = {itemPath = "UI/Icon/Common/Coin", offsetX = 0, offsetY = 0, scaleX = 1, scaleY = 1}
            coin.isWaitFinish = true -- but it has no clue to wait for
            stage.commands["道具展示"](coin)
            stage.commands["关闭道具"]({duration = 1})
            Tour.Wait(20)
            stage.commands["道具展示"](coin)
            Tour.Wait(90)
            print("size " .. view.Img_Item.transform.localScale.x .. " " .. tostring(view.Img_Item.gameObject.activeSelf))
            stage.commands["关闭道具"]({duration = 1})
            Tour.Wait(90)
            print("closed " .. tostring(not view.Img_Item.gameObject.activeSelf))
        end)");
    game.Play("Story");
    EXPECT_NE(account.find("size 1.0 true\nclosed true"), account.npos) << account;
    EXPECT_EQ(errorCount, 0) << account;
}

TEST_F(FirstHour, AStretchThatQuitsTheGameIsReported) {
    game.Play("Nowhere");  // starts the game
    CBus::Instance().luaEnv().DoString(
        "package.loaded['Sample/Stretches/Story'] = function() Game.GameSetting.Quit() end");
    EXPECT_TRUE(game.Play("Story"));
    EXPECT_EQ(errorCount, 1);
}

TEST_F(FirstHour, AnUnknownStretchIsRefusedWithTheListOfNames) {
    EXPECT_FALSE(game.Play("Nowhere"));
    EXPECT_NE(account.find("Journey"), account.npos) << account;
}

}  // namespace
}  // namespace rail
