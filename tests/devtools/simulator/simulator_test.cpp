#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>

#include "base/text/format.h"
#include "base/value/conversion.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "devtools/console/extern_oriv_console.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "engine/lua/environment.h"
#include "engine/net/tcp_server.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/sparse_array.h"
#include "script/net/packed_socket_pair.h"
#include "tests/core/started_game.h"
#include "tests/engine/net/wait_until.h"
#include "ui/panels/ui_manager.h"

namespace rail {
namespace {

// The sample game, linked through its console to a desktop tool.
class SimulatorTest : public testing::Test, protected StartedGame {
protected:
    void SetUp() override {
        Start(R"(
            for _, name in ipairs({"BattleFormula", "CommonTips", "Net", "PlayerData", "UIAutoBattle"}) do require(name) end
            return "1")");
        const auto receive = [this](const Value& packet, std::int32_t) { received.push_back(packet); };
        desktop = MakeShared<as3r::PackedSocketPair>(as3r::PackedSocketPair::Settings{
            .localIp = "127.0.0.1:0",
            .dealCallback = MakeShared<as3r::ActionClosure2<Value, std::int32_t>>(nullptr, "receive", receive),
            .encoding = "tzq"});
        GameSetting& setting = GameSetting::Instance();
        engine::TcpServer free;  // finds a port
        free.Bind("127.0.0.1", 0);
        port = free.LocalEnd().port;
        free.Close();
        setting.fromSimulatorSocketIpPort = Format("127.0.0.1:{0}", port);
        setting.forSimulatorServerSocketIpPort = Format("unused:{0}", desktop->Server().GetServerSocket().localPort());
        ExternOrivConsole::Run("link 127.0.0.1");
        ASSERT_TRUE(Until([&] { return desktop->connected() && Bridge().IsConnected(); }));
    }
    static ZeltAirManagerForSimulator& Bridge() { return ZeltAirManagerForSimulator::Register(); }
    void Send(std::initializer_list<Value> items) { desktop->sendObject(as3r::AS3Array::Of(items), true); }
    bool Until(const std::function<bool()>& isTrue) {
        return engine::WaitUntil([&] {
            app.Frames(1);
            return isTrue();
        });
    }
    // The first argument of the next such command from the game.
    Value Await(std::string_view command) {
        const auto isIt = [&](const Value& packet) { return packet.GetCollection()->At(0).TextView() == command; };
        received.clear();
        if (!Until([&] { return std::ranges::any_of(received, isIt); })) return {};
        return std::ranges::find_if(received, isIt)->GetCollection()->At(1);
    }

    int port = 0;  // the game's own
    std::vector<Value> received;
    Shared<as3r::PackedSocketPair> desktop;
};

TEST_F(SimulatorTest, ItsScriptsPatchTheGameAndMistakesComeBackAsAlerts) {
    Send({"ExecuteGS", "nonsense"});
    EXPECT_THAT(TextOf(Await("alert")).Str(), testing::HasSubstr("nonsense"));
    desktop->sendObject(7, true);
    EXPECT_THAT(TextOf(Await("alert")).Str(), testing::HasSubstr("sent no command"));

    Send({"ExecuteGS", "addPatch \"Till\" $__param0", "beforeCount:\n override\n ret"});
    ASSERT_TRUE(Until([] { return BDHUManager::HasBDID("Till"); }));
    EXPECT_FALSE(BDHUManager::Instance()->BDBreak("Till", "afterCount", nullptr, 21));
    EXPECT_TRUE(BDHUManager::Instance()->BDBreak("Till", "beforeCount", nullptr, 21));
    Send({"ExecuteGS", "removePatch \"Till\""});
    EXPECT_TRUE(Until([] { return !BDHUManager::HasBDID("Till"); }));
    EXPECT_EQ(faults, "");
}

// Any program on the device could otherwise take the link over and run scripts.
TEST_F(SimulatorTest, ItsPortClosesWithTheFirstConnection) {
    const auto accepts = [&] {
        std::atomic<bool> isOver = false;  // set by the socket's thread
        bool isConnected = false;
        engine::TcpClient stranger;
        stranger.ConnectAsync("127.0.0.1", port, [&](const std::string& error) {
            isConnected = error.empty();
            isOver = true;
        });
        EXPECT_TRUE(Until([&] { return isOver.load(); }));
        return isConnected;
    };
    EXPECT_FALSE(accepts());
    desktop = nullptr;
    ASSERT_TRUE(Until([&] { return !Bridge().IsConnected(); }));
    EXPECT_FALSE(accepts());
}

TEST_F(SimulatorTest, ItPreviewsAParagraph) {
    Send({"Drama", 20700001});
    EXPECT_TRUE(Until([] { return CBus::Instance().Get<ui::UIManager>().IsPanelOpened("UI/Dialog/Dialog"); }));
    EXPECT_EQ(faults, "");
}

TEST_F(SimulatorTest, ItShortensABattleAndWatchesIt) {
    EXPECT_THROW(Bridge().sendFrameState(), InvalidOperationException) << "there is no battle yet";
    Bridge().airSwitch_sendFrameState = true;
    Send({"ExecuteGS", "addPatch \"LevelManager\" $__param0", R"(afterCreateLevel:
        get $__param0.currentLevel.enemyWaveIdList 2 => $wave
        new as3R.AS3Array => $waves
        $waves.push $wave
        set $__param0 currentLevel enemyWaveIdList $waves
        ret)"});
    ASSERT_TRUE(Until([] { return BDHUManager::HasBDID("LevelManager"); }));
    CBus::Instance().luaEnv().DoString(R"(
        require("Sample/Battle").Open())");
    const Value state = Await("frameState");
    ASSERT_FALSE(state.IsNull()) << faults;
    EXPECT_EQ(state.GetCollection()->Find("state").Kind(), ValueKind::Text);
    EXPECT_EQ(battle::Peers().levels->currentLevel->GetLevelWaveNum(), 1);
    BDHUManager::Instance()->RemovePatch("LevelManager");
    EXPECT_TRUE(Until([&] { return Await("frameState").GetCollection()->Find("units").GetCollection()->Count() > 0; }));
    std::vector<std::int64_t> buffs;
    EXPECT_TRUE(Until([&] {
        const Value units = Await("frameState").GetCollection()->Find("units");
        for (std::size_t unit = 0; unit < units.GetCollection()->Count(); ++unit) {
            const Value given = units.GetCollection()->At(unit).GetCollection()->Find("buffs");
            for (std::size_t i = 0; i < given.GetCollection()->Count(); ++i)
                buffs.push_back(given.GetCollection()->At(i).GetCollection()->Find("sid").Integer());
        }
        return buffs.size() > 5;
    }));
    std::ranges::sort(buffs);
    EXPECT_EQ(std::ranges::adjacent_find(buffs), buffs.end()) << "each addition is sent once";
    EXPECT_THAT(TextOf(ExternOrivConsole::Run("dp \"Unit\"")).Str(),
                testing::HasSubstr("\nCBus.UnitFactory.productList[0]\n"));
}

}  // namespace
}  // namespace rail
