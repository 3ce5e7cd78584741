#include "online/server/server_connect_manager.h"

#include <future>
#include <set>

#include "base/time/date_time.h"
#include "core/files/zip_tool.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/testing/loopback_server.h"
#include "online/server/account_protocols.h"
#include "online/server/id_card_info_decrypt_tool.h"
#include "online/server/protocol_factory.h"
#include "records/tables.h"
#include "tests/damage.h"
#include "tests/online/sdk_game.h"

namespace rail::online {
namespace {

class ServerTest : public SdkGame {
protected:
    // Stands in for the application's logout.
    struct Session final : PlaySession {
        void ForgetAccount(bool) override {}
        void ReturnToLogin() override { Manager().ClearAllProtocol(); }
        void ResetInstallation() override {}
    };

    ServerTest() {
        GameSetting& settings = GameSetting::Instance();
        settings.serverAdress = "http://127.0.0.1";
        settings.serverPort = server.Url("").substr(settings.serverAdress.Size() + 1);
        settings.serverLoginPort = "9000";
        settings.serverArgumentSalt = "pepper";
        settings.serverSignatureSalt = "salt";
        CBus& bus = CBus::Instance();
        bus.session = std::make_unique<Session>();
        bus.RegManager(Make<ServerConnectManager>(), CBus::OperationType::None);
        bus.RegFactory("ProtocolFactory", Make<ProtocolFactory>(&tables::ProtocolFactory), CBus::OperationType::None);
        Lua(R"(
            PlayerData = {pid = "7", platform = "oc", serverTimeOffset = 0}
            CommonTips = {OnPromptMax = function(text, yes, no, retry, logOut)
                prompt = {retry = retry, logOut = logOut}
                Note(text, yes, no)
            end}
            server = Game.CBus.Instance:GetManager("ServerConnectManager")
            protocols = Game.CBus.Instance:GetFactory("ProtocolFactory", true)
            function Call(method, params, callback, isFail)
                server:Add({methodName = method, params = params, pid = "7", platform = "oc", cb = callback or Note}, isFail)
            end)");
        bus.Get<LuaManager>().InitLuaDelegate();
        server.Handle("/api/", [this](const engine::LoopbackServer::Request& request) {
            if (failuresLeft-- > 0) return engine::LoopbackServer::Page{.status = 500};
            return engine::LoopbackServer::Page{.body = FieldOf(request.body, "method")};
        });
    }

    static ServerConnectManager& Manager() { return CBus::Instance().Get<ServerConnectManager>(); }
    static ProtocolFactory& Factory() {
        return dynamic_cast<ProtocolFactory&>(*CBus::Instance().GetFactory("ProtocolFactory"));
    }
    static std::string FieldOf(const std::string& form, const std::string& name) {
        const std::size_t start = ("&" + form).find("&" + name + "=") + name.size() + 1;
        return form.substr(start, form.find('&', start) - start);
    }
    void RunUntilIdle() {
        int idleFrames = 0;
        RunUntil([&] { return (idleFrames = Manager().IsBusy() ? 0 : idleFrames + 1) > 2; });
    }
    void RunUntilPrompt() {
        Lua("prompt = nil");
        RunUntil([] { return Lua("return prompt ~= nil")[0].Bool(); });
    }

    std::atomic<int> failuresLeft = 0;
    engine::LoopbackServer server;
};

TEST_F(ServerTest, TheSignatureCoversTheRawFieldsInKeyOrder) {
    RequestParams params{{"ids", "3&5"}, {"count", std::int64_t{5'000'000'000}}, {"sig", "stale"}};
    // From md5sum of "1700000000pepper", and of "arg=…&count=5000000000&ids=3&5&timestamp=1700000000salt".
    const RequestForm expected{{"arg", "53d561a919"},
                               {"count", "5000000000"},
                               {"ids", "3&5"},
                               {"sig", "6ee0e1c1b2cc0e2e78a8984a3363400a"},
                               {"timestamp", "1700000000"}};
    EXPECT_EQ(ServerUtil::Sign(params, 1'700'000'000), expected);
}

TEST_F(ServerTest, RequestsGoOneAtATimeBehindTheMaskAndLeaveNothingOver) {
    Lua(R"(
        PlayerData.serverTimeOffset = 1000
        Net = {Callback = function(text, ok, fail, method) ok(text, method) end}
        Call("bag.open", {ids = "3&5", count = 2})
        server:Add("bag.close", {}, Note, nil))");
    game.app.Frame();
    EXPECT_TRUE(IsShown("NetMask"));
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "bag.open bag.close bag.close ");
    EXPECT_FALSE(IsShown("NetMask"));
    EXPECT_EQ(Factory().productList().count, 0);

    const std::string form = server.Requests().at(0).body;
    EXPECT_EQ(FieldOf(form, "ids"), "3%265");
    EXPECT_EQ(FieldOf(form, "pid"), "7");
    EXPECT_NEAR(std::stod(FieldOf(form, "timestamp")), static_cast<double>(std::time(nullptr) - 1000), 60);
}

TEST_F(ServerTest, ThreeFailuresAskThePlayerAndHoldTheQueue) {
    failuresLeft = 4;
    Lua(R"(Call("first") Call("second"))");
    RunUntilPrompt();
    game.app.Frames(60);
    EXPECT_EQ(TakeNotes(), "80600195 80600068 80600067 ");
    EXPECT_EQ(server.Requests().size(), 3u);
    EXPECT_TRUE(IsShown("NetMask"));
    EXPECT_FALSE(IsShown("Waiting"));

    Lua("prompt.retry()");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "first second ");
    EXPECT_EQ(FieldOf(server.Requests().at(4).body, "rty"), FieldOf(server.Requests().at(0).body, "rty"));
}

TEST_F(ServerTest, LoggingOutAtThePromptFreesTheQueue) {
    failuresLeft = 3;
    Lua(R"(Call("first") Call("dropped"))");
    RunUntilPrompt();
    Lua(R"(notes = "" prompt.logOut() Call("after"))");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "after ");
    EXPECT_FALSE(IsShown("NetMask"));
}

TEST_F(ServerTest, ALogoutLeavesAHangingRequestBehind) {
    server.Serve("/info/", {.status = 500, .delay = std::chrono::milliseconds(300)});
    Lua(R"(prompt = nil server:Add(protocols:CreateProtocol(3)))");
    RunUntil([&] { return server.Requests().size() == 1; });
    Lua(R"(server:ClearAllProtocol() Call("newcomer"))");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "newcomer ");
    EXPECT_EQ(server.Requests().size(), 2u) << "the old request is still waiting";
    RunUntil([&] { return server.Requests().size() == 4; });
    game.app.Frames(60);
    EXPECT_TRUE(Lua("return prompt == nil")[0].Bool());
}

TEST_F(ServerTest, EachRequestIsAnsweredOnceHoweverOftenItIsSent) {
    failuresLeft = 6;
    Lua(R"(Call("queued") Call("urgent", {}, nil, true))");
    game.app.Frame();
    Lua("server:RepeatSpecialProtocol()");
    RunUntilPrompt();
    RunUntil([&] { return failuresLeft == 0; });
    game.app.Frames(60);
    EXPECT_EQ(TakeNotes(), "80600195 80600068 80600067 ") << "one prompt for both";
    Lua("prompt.retry() prompt.retry() server:Reconnect()");
    RunUntilIdle();
    std::string notes = TakeNotes();
    EXPECT_TRUE(notes == "queued urgent " || notes == "urgent queued ") << notes;
}

TEST_F(ServerTest, RequestsOfOneMomentHaveTheirOwnCreationTimes) {
    Lua(R"(for _ = 1, 100 do Call("next", {}, function() end) end)");
    RunUntilIdle();
    std::set<std::string> times;
    for (const auto& request : server.Requests()) times.insert(FieldOf(request.body, "rty"));
    EXPECT_EQ(times.size(), 100u);
}

TEST_F(ServerTest, CreationTimesFollowAClockThatIsSetBackOrForward) {
    static std::int64_t seconds;
    SetClock([] { return DateTime::FromUnix(TimeSpan::Seconds(seconds)); });
    std::string times;
    for (const std::int64_t now : {1'700'000'001, 1'700'000'000, 1'700'000'001}) {
        seconds = now;
        Lua(R"(Call("next") Call("next"))");
    }
    SetClock(nullptr);
    RunUntilIdle();
    for (const auto& request : server.Requests()) times += FieldOf(request.body, "rty") + " ";
    EXPECT_EQ(times,
              "1700000001000 1700000001000.01 1700000000000 1700000000000.01 1700000001000.02 1700000001000.03 ");
}

TEST_F(ServerTest, ThePromptSurvivesSceneChanges) {
    CBus& bus = CBus::Instance();
    failuresLeft = 3;
    Lua(R"(prompt = nil Call("first"))");
    game.app.Frame();
    bus.Clear();
    RunUntil([&] { return failuresLeft == 0; });
    game.app.Frames(60);
    EXPECT_TRUE(Lua("return prompt == nil")[0].Bool()) << "no panel can open now";
    for (int scene = 0; scene < 2; ++scene) {
        bus.Clear();
        bus.InitParams();
        RunUntilPrompt();
    }
    Lua(R"(notes = "" prompt.retry())");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "first ");
}

TEST_F(ServerTest, TheGameMayQuitDuringARequest) {
    Lua(R"(Call("open"))");
    game.app.Frame();
    CBus::Instance().Destroy();
    EXPECT_FALSE(CBus::HasInstance()) << "the request has started another game";
}

TEST_F(ServerTest, AMistakeInOneRequestIsLoggedAndTheNextOneGoes) {
    const std::pair<const char*, const char*> cases[] = {
        {R"(Call("bad", {price = 1.5}))", "DataName : price is not allow type"},
        {R"(server:Add({methodName = "bad", platform = "oc"}))", "DataName : pid is null"},
        {R"(Call("bad", {}, function() error("in the callback") end))", "in the callback"},
        {R"(local info = protocols:CreateProtocol(3) info.url = "no address" server:Add(info))",
         "通信失败，请检查地址：no address"},
    };
    for (const auto& [script, message] : cases) {
        Lua(std::string(script) + R"( Call("next"))");
        RunUntilIdle();
        EXPECT_TRUE(Said(message)) << message;
        EXPECT_EQ(TakeNotes(), "next ") << message;
        EXPECT_FALSE(IsShown("NetMask"));
    }
}

TEST_F(ServerTest, AReconnectDoesntRepeatARequestWhoseCallbackFailed) {
    Lua(R"(Call("pay", {}, function() error("in the callback") end))");
    RunUntilIdle();
    Lua("server:Reconnect()");
    RunUntilIdle();
    EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(ServerTest, ARequestSentOutOfTurnHasItsOwnOutcome) {
    server.Serve("/info/", {.status = 500});
    Lua(R"(
        Call("original")
        Call("repeat", {}, nil, true)
        server:Add(protocols:CreateProtocol(3), false))");
    RunUntil([&] { return server.Requests().size() == 2; });
    Lua("server:RepeatSpecialProtocol()");
    RunUntilPrompt();
    EXPECT_EQ(TakeNotes(), "original repeat 80600195 80600068 80600067 ");
    std::vector<std::string> times;
    for (const auto& request : server.Requests()) {
        if (request.path == "/api/") times.push_back(FieldOf(request.body, "rty"));
    }
    EXPECT_EQ(times, std::vector(2, times.at(0)));
}

TEST_F(ServerTest, ASlowReplyOpensTheWaitingIndicatorAndMayBeZipped) {
    GameSetting::Instance().isUseProtocolGZip = true;
    std::promise<void> release;
    server.Handle("/info/", [released = release.get_future().share()](const auto&) {
        released.wait();
        return engine::LoopbackServer::Page{.body = ZipTool::Compress("{}"), .headers = {{"Content-Encoding", "GZIP"}}};
    });
    Lua("local info = protocols:CreateProtocol(3) info:SetCallback(Note) server:Add(info, true)");
    game.app.Frames(25);
    EXPECT_FALSE(IsShown("Waiting"));
    game.app.Frames(10);
    EXPECT_TRUE(IsShown("Waiting"));
    release.set_value();
    RunUntilIdle();
    EXPECT_FALSE(IsShown("Waiting"));
    EXPECT_EQ(TakeNotes(), "{} ");
}

TEST_F(ServerTest, AZippedReplyThatIsTooLargeAsksThePlayer) {
    GameSetting::Instance().isUseProtocolGZip = true;
    server.Serve("/info/", {.body = ZipTool::Compress(std::string((16 << 20) + 1, ' ')),
                            .headers = {{"Content-Encoding", "gzip"}}});
    Lua("server:Add(protocols:CreateProtocol(3), false)");
    RunUntilPrompt();
}

TEST_F(ServerTest, AReplyReachesItsCallbacksWhateverItHolds) {
    Lua(R"(
        protocols:RegisterPotocol(Game.ApiBattleStart, 13, "/api/")
        local start = protocols:CreateProtocol(13)
        start.pid, start.roleIdList = "7", {3}
        start.m_callbackAction = function(text) Note(text) error("in the first callback") end
        start.m_luaCallBackAction = Note
        server:Add(start))");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "battle.start_battle battle.start_battle ");
    EXPECT_TRUE(Said("parse error"));
}

TEST_F(ServerTest, APatchThatFailsTakesNeitherRequestNorReply) {
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    patches.PushFunc("failing", [](std::string_view, std::string_view label, Object*, const Value&) {
        if (label.starts_with("beforePost") || label == "beforeInfo") throw Exception("in the patch");
    });
    for (const char* id : {"ServerConnectManager", "Info"})
        patches.AddPatch(id, BDHUManager::PATCH_TYPE_FUNC, "failing");
    server.Serve("/info/", {.body = "{}"});
    Lua("local info = protocols:CreateProtocol(3) info:SetCallback(Note) server:Add(info)");
    RunUntilIdle();
    for (const char* id : {"ServerConnectManager", "Info"}) patches.RemovePatch(id);
    EXPECT_EQ(TakeNotes(), "{} ");
}

TEST_F(ServerTest, APurchaseThatAReplyStartsKeepsItsWaitingIndicator) {
    Lua(R"(Call("order", {}, function() Game.CBus.Instance:GetManager("UIManager"):OpenNetWaiting() end))");
    RunUntilIdle();
    EXPECT_TRUE(IsShown("Waiting"));
    Lua(R"(Call("verify receipt"))");
    RunUntilIdle();
    EXPECT_FALSE(IsShown("Waiting"));
}

TEST_F(ServerTest, APatchMayAnswerARequestLater) {
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    Ref<ProtocolBase> taken;
    patches.PushFunc("offline", [&](std::string_view, std::string_view label, Object*, const Value& protocol) {
        if (label != "beforePost" || taken) return;
        taken = dynamic_cast<ProtocolBase*>(protocol.GetObject());
        patches.SetBreakFlag();
    });
    patches.AddPatch("ServerConnectManager", BDHUManager::PATCH_TYPE_FUNC, "offline");
    Lua(R"(Call("taken") Call("sent"))");
    RunUntilIdle();
    patches.RemovePatch("ServerConnectManager");
    taken->CallBack("late");
    EXPECT_EQ(TakeNotes(), "sent late ");
}

TEST_F(ServerTest, AnEmptyReplyIsReportedWithoutThePassword) {
    server.Serve("/change_password/", {});
    Lua(R"(
        PlayerData.ServerData = {user_info = {uid = "1001"}}
        local change = protocols:CreateProtocol(21)
        change.username, change.code, change.new_password = "ada", "1", "secret"
        server:Add(change))");
    RunUntilPrompt();
    RunUntil([&] { return server.Requests().size() == 6; });
    for (const auto& request : server.Requests()) {
        const bool isReport = request.path == "/bug_report_detail";
        EXPECT_NE(request.body.find("ada"), std::string::npos);
        EXPECT_EQ(request.body.find("secret") == std::string::npos, isReport);
    }
}

TEST_F(ServerTest, AccountProtocolsHaveTheirOwnPortsAndForms) {
    auto& login = dynamic_cast<protocol::Login&>(Factory().CreateProtocol(ProtocolType::VisitorLogin));
    login.username = "ada";
    login.password = "abc";
    EXPECT_EQ(login.url, "http://127.0.0.1:9000/visitor_login/");
    EXPECT_EQ(login.GetData(), (RequestForm{{"username", "ada"}, {"password", "900150983cd24fb0d6963f7d28e17f72"}}));
    login.Recycle();
    EXPECT_TRUE(login.password.IsNull()) << "a pooled protocol must not keep it";

    ProtocolBase& byCode = Factory().CreateProtocol(ProtocolType::PhoneLogin);
    EXPECT_EQ(byCode.url, server.Url("/account_login/"));
    EXPECT_EQ(byCode.GetData(), (RequestForm{{"username", ""}, {"code", ""}}));
}

TEST_F(ServerTest, TheIndexCallSignsItsOwnTimestampAndNamesNoPlayer) {
    auto& index = dynamic_cast<protocol::Index&>(Factory().CreateProtocol(ProtocolType::Index));
    EXPECT_THROW(index.GetData(), Exception) << "there is no access token";
    index.accessToken = "token";
    index.openId = "ada";
    index.timestamp = 1'700'000'000;
    const RequestForm form = index.GetData();
    std::string names;
    for (const auto& field : form) names += field.first + " ";
    EXPECT_EQ(names,
              "access_token ad_mk arg autoLogin channel channel_code channel_mark client_version deviceId openid "
              "os_type platform sig signature subarea teamPlayerId time timestamp ");
    EXPECT_EQ(form.at(2).second, "53d561a919");
}

TEST_F(ServerTest, TypedCallsExistOnceRegistered) {
    EXPECT_THROW(Factory().CreateProtocol(ProtocolType::BattleSetSquad), MissingKeyException);
    Lua(R"(
        protocols:RegisterPotocol(Game.ApiBattleSquad, 12, "/api/")
        local squad = protocols:CreateProtocol(12)
        squad.pid, squad.squadName, squad.roleId = "7", "A", {3, 5, 8}
        squad:SetCallback(Note)
        server:Add(squad))");
    RunUntilIdle();
    EXPECT_EQ(TakeNotes(), "deck.set_deck ");
    EXPECT_EQ(FieldOf(server.Requests().at(0).body, "roleId"), "3%265%268");
}

TEST_F(ServerTest, RealNameDataIsUnscrambled) {
    GameSetting::Instance().idCardTable = "ABCDEFGHIJKLMNOPQ";
    GameSetting::Instance().idCardOffset = 2;
    EXPECT_EQ(IDCardInfoDecryptTool::DefineDecryptIdCard("CDLB"), "019X");
    EXPECT_EQ(IDCardInfoDecryptTool::DefineDecryptCardName("GQEP"), "中");  // U+4E2D
    EXPECT_EQ(IDCardInfoDecryptTool::ConvertUnicodeToChinese(R"(a\u4e2d\n\.)"), "a中\n.");
    for (const char* bad : {"GQE", "GQEB", "?"})
        EXPECT_THROW(IDCardInfoDecryptTool::DefineDecryptCardName(bad), FormatException) << bad;
}

using ServerFuzz = ServerTest;

TEST_F(ServerFuzz, ADamagedReplyReachesTheCallbackOrThePrompt) {
    Lua(R"(CommonTips.OnPromptMax = function(_, _, _, _, logOut) Note("prompt") logOut() end)");
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    GameSetting::Instance().isUseProtocolGZip = true;
    const std::string reply = R"({"bdhu": "eJzLSM3JyQcABiwCFQ==", "time": 1})";
    Damage plain(reply), zipped(ZipTool::Compress(reply));
    for (int i = 0; i < 16; ++i) {
        const bool isZipped = i % 2 == 0;
        server.Serve("/info/", {.body = (isZipped ? zipped : plain).Next() + " ",
                                .headers = {{"Content-Encoding", isZipped ? "gzip" : "identity"}}});
        Lua("local info = protocols:CreateProtocol(3) info:SetCallback(function() Note('reply') end) server:Add(info)");
        RunUntilIdle();
        const std::string outcome = TakeNotes();
        ASSERT_TRUE(outcome == "reply " || (isZipped && outcome == "prompt ")) << i;
        ASSERT_FALSE(IsShown("NetMask")) << i;
    }
}

}  // namespace
}  // namespace rail::online
