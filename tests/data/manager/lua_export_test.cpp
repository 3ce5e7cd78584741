/*
 * Checks the export of tables to Lua, which runs on worker threads while the game goes on.
 * CreateLuaData starts it for the whole game, and two counters in DataManager, loaded and max,
 * tell when it is finished. Because the workers share the interpreter with scripts, several tests
 * change settings, add columns or end the game in the middle of an export, and pass if nothing
 * hangs or crashes. The rest export single records or tables, also from within scripts.
 */
#include <gtest/gtest.h>

#include <future>

#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/lua/environment.h"
#include "engine/platform/player_prefs.h"
#include "engine/time/jobs.h"
#include "tests/core/started_game.h"

namespace rail {
namespace {

class LuaExportTest : public testing::Test {
protected:
    // Starts a whole game and then swaps the quest table for one whose tons column holds "many".
    // That row can't be read as a number, which gives the export one table that must fail.
    LuaExportTest() {
        CBus& bus = game.Start();
        for (const char* table : {"ItemFactory", "QuestFactory"}) bus.GetFactory(table)->LoadData();
        bus.GetFactory("QuestFactory")
            ->SetData(FactoryData::FromXml(
                "<root><a id='98000000' idCN='odd'><mod>运输</mod><tons>many</tons></a></root>", "quests"));
    }
    static Value Ask(const std::string& expression) {
        return CBus::Instance().luaEnv().DoString("return " + expression).at(0);
    }

    StartedGame game;
    DataManager& data() { return CBus::Instance().Get<DataManager>(); }
    // Runs frames until both counters agree. A failed table has to be counted as well, or this
    // loop would never end.
    void FinishExport() {
        while (data().luaFactoryDataNumLoaded < data().luaFactoryDataNumMax) game.app.Frames(1);
    }
};

TEST_F(LuaExportTest, ScriptsGetEveryTableThatCanBeRead) {
    bool isStarted = false;
    // The callback has already run when CreateLuaData returns, so it marks the start of the export
    // and not its end.
    data().CreateLuaData([&] { isStarted = true; });
    EXPECT_TRUE(isStarted);
    FinishExport();
    EXPECT_GE(data().luaFactoryDataNumMax, 3);
    EXPECT_EQ(data().luaFactoryDataNumLoaded, data().luaFactoryDataNumMax) << "whoever waits for all isn't left alone";
    EXPECT_EQ(Ask("_data.ItemFactory[11400002].numRequired").Integer(), 2);
    EXPECT_EQ(Ask("_data.ConfigFactory[99900008].idCN"), Value("战斗配置"));
    EXPECT_TRUE(Ask("_data.QuestFactory").IsNull());
    // The failure is looked for one frame after the export has finished.
    game.app.Frames(1);
    EXPECT_TRUE(game.Said("QuestFactory isn't exported to the scripts")) << game.faults;
}

TEST_F(LuaExportTest, SettingsMayChangeDuringTheExport) {
    data().CreateLuaData({});
    // No frames are run here, so the counter has to advance through the workers alone while the
    // settings change under them.
    while (data().luaFactoryDataNumLoaded < data().luaFactoryDataNumMax) {
        engine::PlayerPrefs::Get().DeleteAll();
        engine::PlayerPrefs::Get().SetString("name", "Anna of the northern railway");
        GameSetting::Instance().SetFactoryDataType("bin");
    }
}

TEST_F(LuaExportTest, ScriptsMayAddColumnsDuringTheExport) {
    data().CreateLuaData({});
    // Registers the same column again and again, under an empty kind name, while workers may be
    // reading the schema.
    for (int i = 0; i < 50; ++i) {
        CBus::Instance().luaEnv().DoString(
            "Game.CBus.Instance:GetFactory('ItemFactory'):RegPropertyOutside('', 'note', 'String', 'a note')");
    }
    FinishExport();
    EXPECT_EQ(Ask("_data.ItemFactory[11400002].numRequired").Integer(), 2);
}

// The fixture is destroyed right after the start, so the shutdown has to deal with exports that
// are still running.
TEST_F(LuaExportTest, TheGameMayQuitDuringTheExport) { data().CreateLuaData({}); }

TEST_F(LuaExportTest, AScriptMayEndTheGameDuringTheExport) {
    // The script holds the interpreter while it destroys the game's main object. If the shutdown
    // waited for workers that themselves wait for the interpreter, neither side could go on.
    CBus::Instance().luaEnv().DoString(R"(
        local bus = Game.CBus.Instance
        bus:GetManager('DataManager'):CreateLuaData(nil)
        for i = 1, 3e6 do end  -- by now the workers wait for the interpreter
        Game.Engine.GameObject.DestroyImmediate(bus.mainGO))");
    EXPECT_FALSE(CBus::HasInstance());
}

TEST_F(LuaExportTest, LeavesThreadsForTheWorkThatAScriptWaitsFor) {
    const engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    {
        // While this lock is held, none of the hundred exports can get at the interpreter. They
        // mustn't occupy all the job threads meanwhile.
        const auto scriptIsRunning = scripts.Lock();
        const Shared<engine::LuaTable> tables = scripts.NewTable();
        for (int i = 0; i < 100; ++i) data().GenerateLuaFactoryAsync("ItemFactory", *tables);
        // Shared with the job, which may still run after the wait has timed out and this scope is
        // left.
        const auto work = std::make_shared<std::promise<void>>();
        engine::Jobs::Get().Run([work] { work->set_value(); });
        EXPECT_EQ(work->get_future().wait_for(std::chrono::seconds(10)), std::future_status::ready);
    }
    // The scope above has released the interpreter, without which the waiting exports couldn't
    // finish.
    FinishExport();
}

TEST_F(LuaExportTest, ExportsASingleRecordOrTable) {
    // The script creates the global table first, as the two exports below put their results into
    // it.
    CBus::Instance().luaEnv().DoString("_dataCache = {}");
    data().CacheCAToLua(11400002, false);
    data().CacheFactory("ItemFactory");
    EXPECT_EQ(Ask("_dataCache[11400002].qualityInt").Integer(), 1);
    EXPECT_EQ(Ask("_dataCache.ItemFactory[11400001].idCN"), Value("铜币"));
}

TEST_F(LuaExportTest, ScriptsLoadAndExportTablesThemselves) {
    // Wrong arguments must raise Lua errors, which pcall catches. HasData is false as soon as one
    // of the named tables is missing. The plain export can be read on the next line, while the
    // asynchronous one is ready only after FinishExport.
    CBus::Instance().luaEnv().DoString(R"(
        local bus = Game.CBus.Instance
        local data = bus:GetManager('DataManager')
        assert(not bus.IsClearing and bus.FactoryDic.ItemFactory == bus:GetFactory('ItemFactory'))
        assert(data.defaultConfig.ca.id == 99900001 and data.battleConfig.ca.id == 99900008)
        assert(not pcall(data.defaultConfig.OnApply, data.defaultConfig, 1))
        assert(data:HasData({'ItemFactory'}) and not data:HasData({'ItemFactory', 'BuffFactory'}))
        data:Load({'BuffFactory'})
        assert(data:HasData({'BuffFactory'}))
        now, later = {}, {}
        data:GenerateLuaFactory('ItemFactory', now)
        assert(now.ItemFactory[11400002].numRequired == 2)
        assert(not pcall(data.GenerateLuaFactory, data, 'ItemFactory', nil))
        data:GenerateLuaFactoryAsync('ItemFactory', later))");
    FinishExport();
    EXPECT_EQ(Ask("later.ItemFactory[11400002].numRequired").Integer(), 2);
}

TEST_F(LuaExportTest, ScriptsReadXmlFilesAsTables) {
    FileTool::Write(game.packaged / "Line.xml", "<line id='7'><stop>North</stop><stop>South</stop></line>");
    CBus::Instance().luaEnv().DoString("line = Game.XMLTool.Load('" + game.packaged / "" + "', 'Line')");
    // Child elements sit at indices from 1, beside name and attributes: "line", id 7, two children
    // and the text of the second make "line72South".
    EXPECT_EQ(Ask("line.name .. line.attributes.id .. #line .. line[2].text"), Value("line72South"));
}

}  // namespace
}  // namespace rail
