/*
 * Covers the SDK facade the scripts use: channel choice, settings, login and logout, patches,
 * sharing, store reviews and deep links. A test usually starts the SDK with a settings fragment,
 * calls the script functions, then plays the platform by invoking callbacks itself. Answers often
 * need a frame before they reach the script, so running frames is part of the sequence. Patches
 * and several settings are static, so tests that add a patch also remove it.
 */
#include <thread>

#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_sdk_const.h"
#include "engine/platform/screen.h"
#include "engine/render/picture_file.h"
#include "engine/render/texture_2d.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "tests/online/sdk_game.h"

namespace rail::online {
namespace {

using GameSdkTest = SdkGame;

// The name starts with its own slash because it's appended directly to the folder.
void Package(const std::string& name, std::string_view text) {
    engine::Files::Write(engine::Application::Get().streamingAssetsPath + name, text);
}

TEST_F(GameSdkTest, TheChannelComesFromTheAssetThenTheFile) {
    EXPECT_EQ(GameSdkConst::CurChannelIDLower(), "official");
    EXPECT_TRUE(GameSdkConst::IsRegionCN());
    // With neither file nor asset the channel is "official". The file changes it to "quick", and
    // the asset started next wins over the file.
    Package("/ChannelIDFlag.data", "quick");
    EXPECT_EQ(GameSdkConst::CurChannelIDLower(), "quick");
    const GameSdkMonoMgr& sdk =
        StartSdk(R"("channelFlag": "steam", "region": "TW", "externSettings": {"PcAdReport360jzqs": "42"})");
    EXPECT_EQ(GameSdkConst::CurChannelIDLower(), "steam");
    EXPECT_FALSE(GameSdkConst::IsRegionCN());
    Lua("Note(Game.GameSdkConst.CurChannelIDLower == Game.MSdkChannelConst.Steam)");
    EXPECT_EQ(TakeNotes(), "true ");
    // The listener has to hang below the facade's own object.
    EXPECT_EQ(sdk.MSdkChannel->ThirdSdkListener->GetTransform().Parent(), &sdk.GetTransform());
    EXPECT_EQ(MSDKExternSetting::PcAdReport360jzqs, "42");
}

TEST_F(GameSdkTest, TheAdMarkSelectsAnAdvertiser) {
    struct Case {
        const char *file, *type, *mark;
    };
    for (const Case& c :
         {Case{"", "main", "main"}, {"oc_pc_360", "oc_pc_360", "main"}, {"oc_pc_tx;spring", "oc_pc_tx", "spring"}}) {
        Package("/Config/AdMk.data", c.file);
        EXPECT_EQ(GameSdkConst::GetAdMarkType(), c.type);
        EXPECT_EQ(GameSdkConst::GetAdMark(), c.mark);
    }
    // The last file of the loop is still in place, so the type is oc_pc_tx here.
    EXPECT_TRUE(MSDKExternSetting::IsUsePcAdTencent());
    EXPECT_FALSE(MSDKExternSetting::IsUsePcAd360());
}

TEST_F(GameSdkTest, SwitchesOverrideTheAsset) {
    StartSdk(R"("useAdjust": true, "parqSetting": {"isAudit": 5})");
    // Value 0 leaves the asset's setting, 1 switches on and 2 switches off. The audit value is the
    // switch less one: 0 keeps the asset's 5, 1 gives 0 and 2 gives 1.
    Lua(R"(
        local settings = Game.MSDKExternSetting
        for value = 0, 2 do
            settings.UseAdjust, settings.UseFirebase, settings.ParqIsAudit = value, value, value
            Note(settings.IsUseAdjust(), settings.IsUseFirebase(), settings.GetParqIsAudit())
        end)");
    EXPECT_EQ(TakeNotes(), "true false 5 true true 0 false false 1 ");
    EXPECT_EQ(ChannelWendrelMgr::ServerId(), "998");
    MSDKExternSetting::WendrelGameSeverId = "3";
    EXPECT_EQ(ChannelWendrelMgr::ServerId(), "3");
}

TEST_F(GameSdkTest, EachChannelAnswersTheScriptsQueries) {
    GameSdkMonoMgr& sdk = StartSdk();
    // "Steam" gets the same answers as "official", unlike "steam", so the flag is case-sensitive.
    const std::pair<const char*, const char*> cases[] = {
        {"official", "0 -1 0 "},   {"Steam", "0 -1 0 "},  {"wendrel", "0 -1 0 "},
        {"quick", "1 -1 1 "},      {"xok", "1 -1 1 "},    {"parq", "1 -1 1 "},
        {"zumazuma_pc", "1 0 1 "}, {"harmony", "1 0 1 "}, {"steam", "1 0 1 "}};
    for (const auto& [channel, answers] : cases) {
        // The flag is read again by InitSdk, so one running SDK can go through every channel.
        SdkRuntimeSetting::Find()->channelFlag = channel;
        sdk.InitSdk();
        // Login leaves no note in any channel here, so the notes hold just the three answers.
        Lua("sdk.Login(Note) sdk.Logout() Note(sdk.UseChannelLogin(), sdk.GetLoginType(), sdk.IsUseCommonPay())");
        EXPECT_EQ(TakeNotes(), answers) << channel;
        EXPECT_TRUE(sdk.DataReporterSdk.empty());
    }
}

TEST_F(GameSdkTest, APatchCanBeAChannelsLogin) {
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    std::string points;
    // Records each point the channel passes and steps in only at beforeLogin. There it answers the
    // login itself, then sets the break flag so that the channel's own login is skipped, which is
    // why no afterLogin is recorded.
    patches.PushFunc("parq", [&](std::string_view, std::string_view label, Object*, const Value&) {
        points += std::string(label) + " ";
        if (label != "beforeLogin") return;
        GameSdkMonoMgr::Instance()->OnLoginByChannel({.status = 0, .uid = "9"});
        patches.SetBreakFlag();
    });
    // Added before the SDK starts, or the two InitSdk points would be missed.
    patches.AddPatch("MSdkChannelParq", BDHUManager::PATCH_TYPE_FUNC, "parq");
    StartSdk(R"("channelFlag": "parq")");
    Lua("sdk.Login(Note)");
    EXPECT_TRUE(TakeNotes().starts_with(R"({"status":0,"statusCode":"","originSdkMsg":"","uid":"9",)"));
    // With breaks off, logging out passes no patch points, so points stays as it was. The switch
    // is static and must be turned on again.
    MSdkBreakHelper::UseBDBreak = false;
    Lua("sdk.Logout()");
    MSdkBreakHelper::UseBDBreak = true;
    EXPECT_EQ(points, "beforeInitSdk afterInitSdk beforeLogin ");
    // The patch function refers to the local points, so it must not stay active after the test.
    patches.RemovePatch("MSdkChannelParq");
}

TEST_F(GameSdkTest, APatchCanSellThroughWendrel) {
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    // Takes over the purchase before the channel starts it. The order arrives as the script's
    // argument list: product at 0, type at 1 and callback at 3.
    patches.PushFunc("wendrel", [&](std::string_view, std::string_view label, Object* from, const Value& order) {
        if (label != "beforePayWithProductID") return;
        auto& shop = dynamic_cast<ChannelWendrelMgr&>(*from);
        const Collection& given = *order.GetCollection();
        // The break skips the channel's own code, so the patch has to store the callback itself.
        shop._luaFuncPay = Convert<ChannelWendrelMgr::PayCallback>::Unbox(given.At(3));
        // Success is reported twice, but the callback runs once.
        for (int i = 0; i < 2; ++i) shop.OnPaySuccessWendrel(given.At(0).Text(), "A1", given.At(1).Text(), "T1");
        patches.SetBreakFlag();
    });
    patches.AddPatch("ChannelWendrelMgr", BDHUManager::PATCH_TYPE_FUNC, "wendrel");
    Lua(R"(pay.BuyWithWendrel("gems", "once", "{}", Note))");
    patches.RemovePatch("ChannelWendrelMgr");
    EXPECT_EQ(TakeNotes(), "true gems A1 once T1 ");
}

TEST_F(GameSdkTest, LogoutAndBindingCallBackOnce) {
    StartSdk(R"("channelFlag": "parq")");
    // A failed logout calls nobody and leaves the callback waiting. In the two rounds after it,
    // binding and logout answer once each, while the unregister callback answers both times.
    Lua(R"(
        local facade = Game.GameSdkMonoMgr.Instance
        sdk.SetLogoutCallback(function() Note("out") end)
        sdk.BindAccount(function() Note("bound") end)
        sdk.AccountUnregister(Note, "{}")
        facade.MSdkChannel:OnLogoutCallback(false, "")
        for _ = 1, 2 do
            facade.MSdkChannel:OnBindSuccess()
            facade.MSdkChannel:OnLogoutCallback(true, "")
            facade:OnDestroyAccountCallback(0)
        end)");
    EXPECT_EQ(TakeNotes(), R"(bound out {"status":0} {"status":0} )");
}

TEST_F(GameSdkTest, GoogleSignInReportsOnTheMainThread) {
    StartSdk(R"("useGoogleLogin": true)");
    constexpr std::string_view failed = R"({"Status":1,"AccessToken":"","UserName":""} )";
    Lua(R"(sdk.SelectLogin("google", Note))");
    game.app.Frame();
    EXPECT_EQ(TakeNotes(), failed) << "the SDK isn't installed";
    Lua(R"(sdk.SelectLogin("other", error))");
    // An unknown login fails at once, with no frame needed.
    EXPECT_EQ(TakeNotes(), failed) << "to the earlier callback";

    Install({"GoogleSignIn"});
    Lua(R"(sdk.SelectLogin("google", Note))");
    // Answers from another thread, as a platform SDK may. Joining first proves that the answer is
    // in and that only the frame is still missing.
    std::thread([done = LastArguments()[0].GetCallable()] {
        done->Call(std::vector<Value>{"ok", "", "t0ken", "ada@rail.example", "Ada"});
    }).join();
    EXPECT_EQ(TakeNotes(), "");
    game.app.Frame();
    // UserName is taken from the fourth value, not from the display name in the fifth.
    EXPECT_EQ(TakeNotes(), R"({"Status":0,"AccessToken":"t0ken","UserName":"ada@rail.example"} )");
    EXPECT_FALSE(Said("t0ken"));
}

TEST_F(GameSdkTest, TheSelectedLoginAnswersAndALogoutReachesAll) {
    // A login that answers inside Login itself, so its result needs no frame.
    struct StationLogin final : AMSdkLogin {
        String GetFlag() const override { return "station"; }
        void Init() override {}
        void Login() override { CallOnLogin({.Status = 0, .UserName = "Ada"}); }
        void Logout() override { Lua(R"(Note("out"))"); }
    };
    Install({"GoogleSignIn"});
    GameSdkMonoMgr& sdk = StartSdk(R"("useCnTracking": false, "useGoogleLogin": true)");
    sdk.LoginSdk.push_back(MakeShared<StationLogin>());
    // This login was added after the SDK had started, so the test connects its results by hand.
    sdk.LoginSdk.back()->SetOnLogin([&](const MSdkLoginArgsOnLogin& result) { sdk.OnLoginBySelect(result); });
    TakeCalls("");

    Lua(R"(sdk.SelectLogin("station", Note))");
    EXPECT_EQ(TakeNotes(), R"({"Status":0,"AccessToken":"","UserName":"Ada"} )");
    Lua(R"(sdk.SelectLogin("Station", error))");
    EXPECT_EQ(TakeNotes(), R"({"Status":1,"AccessToken":"","UserName":""} )") << "unknown: to the earlier callback";
    EXPECT_EQ(TakeCalls("GoogleSignIn"), "");
    // Logout isn't limited to the selected login: Google signs out and the station login notes
    // "out".
    Lua(R"(sdk.SelectLogin("google", error) sdk.Logout())");
    EXPECT_EQ(TakeCalls("GoogleSignIn"), "SignIn[\"\"]\nSignOut[]\n");
    EXPECT_EQ(TakeNotes(), "out ");
}

TEST_F(GameSdkTest, ALateSignInReachesNobodyElseAndNotAfterALogout) {
    Install({"GoogleSignIn"});
    GameSdkMonoMgr& sdk = StartSdk(R"("useGoogleLogin": true)");
    // Starts a sign-in and keeps its completion callback, because the next platform call replaces
    // LastArguments.
    const auto signIn = [](const char* code) {
        Lua(code);
        return Shared(LastArguments()[0].GetCallable());
    };
    const auto first = signIn(R"(sdk.SelectLogin("google", error))");
    const auto second = signIn(R"(sdk.SelectLogin("google", Note))");
    const auto answer = [&](const Shared<Callable>& done, const char* name) {
        done->Call(std::vector<Value>{"ok", "", "", name, ""});
        game.app.Frame();
    };
    // The second sign-in has replaced the first, so this answer is dropped instead of going to the
    // newer callback.
    answer(first, "ada");
    EXPECT_EQ(TakeNotes(), "");
    answer(second, "bob");
    EXPECT_NE(TakeNotes().find("bob"), std::string::npos);

    const auto third = signIn(R"(sdk.SelectLogin("google", error))");
    // A channel login also replaces a pending selected one.
    Lua("sdk.Login(error)");
    answer(third, "ada");
    const auto fourth = signIn(R"(sdk.SelectLogin("google", error))");
    sdk.OnLoginByChannel({});
    sdk.OnLogin({});
    Lua("sdk.Logout()");
    sdk.OnLoginByChannel({});
    answer(fourth, "ada");
    // Every callback that must stay silent is error, so a wrong call would leave a message in the
    // log. Leaving off the first letter matches both "error" and "Error".
    EXPECT_FALSE(Said("rror")) << game.said;
}

TEST_F(GameSdkTest, TheChannelsWindowMaySwitchAccountsAfterALogout) {
    Install({"GoogleSignIn"});
    GameSdkMonoMgr& sdk = StartSdk(R"("useGoogleLogin": true)");
    const char* signIns[] = {"sdk.Login(Note)", R"(sdk.SelectLogin("google", Note))"};
    for (const char* signIn : signIns) {
        Lua(signIn);
        // Compares pointers, which works because signIn is copied from the array. The channel
        // answers the first way of signing in and Google the second.
        if (signIn == signIns[0]) {
            sdk.OnLoginByChannel({});
        } else {
            LastArguments()[0].GetCallable()->Call(std::vector<Value>{"ok", "", "", "ada", ""});
            game.app.Frame();
        }
        // Clears the sign-in's own note, so that only accounts arriving after the logout are
        // found.
        Lua("notes = '' sdk.Logout()");
        // Two accounts in a row, so the callback must survive the first of them.
        for (const char* player : {"bob", "cay"}) {
            sdk.OnLoginByChannel({.status = 0, .uid = player});
            EXPECT_NE(TakeNotes().find(player), std::string::npos) << signIn;
        }
    }
}

TEST_F(GameSdkTest, APatchCanBringTheShareAndPushSdks) {
    // Puts the text it receives into its answer, which shows that the facade filled in swShareText
    // for a script that gave none.
    struct Poster final : AMSdkShare {
        String GetFlag() const override { return "poster"; }
        void TryStartShare(const MSdkShareArgs& args, Callback callback) override {
            callback({.Result = 1, .ShareTarget = String("the wall: ", args.Text)});
        }
    };
    struct Bell final : AMSdkPush {
        void Init() override { Lua(R"(Note("ding"))"); }
    };
    Install({"ShareSheet"});
    GameSdkMonoMgr& sdk = StartSdk();
    Lua("sdk.StartShare({}, error)");
    EXPECT_TRUE(Said("[MSDK]StartShare-Return ShareSdk == null"));

    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    const std::pair<const char*, Value> brought[] = {{"MSdkShareCreator", MakeShared<Poster>()},
                                                     {"MSdkPushCreator", MakeShared<Bell>()}};
    for (const auto& [creator, made] : brought) {
        // The placeholder makes the creator return this object instead of building its own.
        patches.PushPlaceHolder(creator, "beforeCreate", made);
        patches.AddPatch(creator, BDHUManager::PATCH_TYPE_PH_BREAK, "beforeCreate");
    }
    sdk.swUseShare = 1;
    sdk.swShareText = "Mind the gap";
    // The SDK parts are created here, so the patches take effect only when this runs again. The
    // same holds after their removal, when the build's own share comes back.
    sdk.InitSdk();
    EXPECT_EQ(TakeNotes(), "ding ");
    Lua("sdk.StartShare({}, Note)");
    for (const auto& [creator, made] : brought) patches.RemovePatch(creator);
    sdk.InitSdk();
    Lua("sdk.StartShare({}, error)");
    game.app.Frames(2);
    EXPECT_EQ(TakeNotes(), "1 thewall:Mindthegap ");
    EXPECT_TRUE(TakeCalls("ShareSheet").starts_with("Share[")) << "the build's own, once the patch is gone";
}

TEST_F(GameSdkTest, SharingSendsAScreenshotAndReportsTheOutcome) {
    // A small known size, so that the picture's width of 32 identifies the screenshot.
    engine::Screen::Get().resolution = {.width = 32, .height = 16};
    Install({"ShareSheet"});
    StartSdk(R"("useNativeShare": true)").swShareText = "All aboard";
    Lua("sdk.StartShare({}, Note)");
    // The share request goes out only after the screenshot has been taken, which needs frames.
    game.app.Frames(2);
    const std::vector<Value> request = LastArguments();
    EXPECT_EQ(engine::DecodeImage(engine::Files::Read(request.at(0).Text().Str()))->Width(), 32);
    EXPECT_EQ(request.at(2).Text(), "All aboard");
    // The share sheet answers twice, but the script hears it once.
    for (int i = 0; i < 2; ++i) request.at(4).GetCallable()->Call(std::vector<Value>{1, "mail"});
    EXPECT_EQ(TakeNotes(), "1 mail ");
}

TEST_F(GameSdkTest, AReviewIsLaunchedOnlyAfterASuccessfulRequest) {
    Lua("Game.RateLuaface.RequestGoogleStoreReview()");
    game.app.Frames(65);
    const Value onRequested = LastArguments().at(0);
    // Status 1 is a refusal and must not launch anything. Status 0 launches with the text it
    // brought, so "granted" is the only launch recorded.
    onRequested.GetCallable()->Call(std::vector<Value>{1, "refused"});
    onRequested.GetCallable()->Call(std::vector<Value>{0, "granted"});
    EXPECT_EQ(TakeCalls("GooglePlayReview"), "RequestReviewFlow[\"\"]\nLaunchReviewFlow[\"granted\"]\n");
}

TEST_F(GameSdkTest, TheLatestDeepLinkIsKeptUntilCleared) {
    // Set before the script's first query. That query still returns empty text, and the next one
    // returns the launch link.
    engine::Application::Get().launchLink = "rail://launch";
    Lua("Note(sdk.GetDeepLinkUrl(), sdk.GetChannelType()) Note(sdk.GetDeepLinkUrl())");
    // A link opened while running replaces the launch link. Reading doesn't use it up; only
    // clearing empties it.
    engine::Application::Get().OpenLink("rail://later");
    Lua("Note(sdk.GetDeepLinkUrl()) sdk.ClearDeepLinkUrl() Note(sdk.GetDeepLinkUrl())");
    EXPECT_EQ(TakeNotes(), " 0 rail://launch rail://later  ");
}

}  // namespace
}  // namespace rail::online
