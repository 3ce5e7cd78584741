/*
 * Checks what each analytics reporter passes to its vendor's SDK or web service when scripts track
 * events. A test sets overrides, starts the SDK with JSON settings, tracks events from Lua and
 * compares the recorded native calls as text, so both their order and their arguments count. The
 * reporters for PC advertising talk to a loopback server instead, where the first request fetches
 * an identifier or token and the later ones are the reports. Overrides that should affect the
 * start must be set before it.
 */
#include "engine/testing/loopback_server.h"
#include "online/analytics/vendor_reporters.h"
#include "online/server/server_util.h"
#include "tests/online/sdk_game.h"

namespace rail::online {
namespace {

class ReporterTest : public SdkGame {
protected:
    // Defines a Lua global that fixes the order's other fields, so the tests vary just the amount
    // and the pay status.
    ReporterTest() {
        Lua(R"(function Buy(amount, status)
            sdk.TrackBuy({order_id = "A1", pay_amount = amount, currency_type = "JPY", product_num = 1, paystatus = status})
        end)");
    }
    // Turns mainland tracking off; the test that needs it calls StartSdk directly.
    static void Start(const std::string& members) { StartSdk(R"("useCnTracking": false, )" + members); }
};

TEST_F(ReporterTest, TheListsFilterEventsUnlessTheyAreSentAnyway) {
    Start(R"("useThinkingData": true, "useFirebase": true)");
    // Drops the calls made while starting, so the next expectation holds tracked events only.
    TakeCalls("");
    // This list blocks: `login` and `noise` are dropped, while `register` passes. The two "Anyway"
    // calls skip the list, so `login` still appears once. Entering the game sets the account,
    // which is why the events after it carry player_uid 1001 and the registration before it
    // doesn't.
    Lua(R"(
        sdk.SetDontTrackEventDict("thinkingdata", {login = "", noise = ""})
        sdk.TrackLogin(nil, "mail", "ok")
        sdk.TrackCustom("noise", {})
        sdk.TrackRegister(nil, "", "ok")
        sdk.TrackEnterGame({account_id = "1001"})
        sdk.SelectTrackLoginAnyway("thinkingdata", nil, "mail", "ok")
        sdk.SelectTrackCreateOrderAnyway("thinkingdata", {roleName = "Ada"}))");
    EXPECT_EQ(TakeCalls("ThinkingData"), R"(Track["register",{"register_type":"default"}]
Login["1001"]
Track["login",{"player_uid":"1001"}]
Track["create_role",{"player_uid":"1001","role_name":"Ada","role_gender":"nil"}]
)");
    // This list admits instead of blocking, so "unlisted" is dropped. Of the three "arrive" events
    // just the last is logged: empty parameters give no call, and the number 5 in place of a
    // string raises a Lua error.
    Lua(R"(
        sdk.SetCustomEventDict("firebase", {arrive = ""})
        sdk.TrackCustom("unlisted", {at = "Hill"})
        sdk.TrackCustom("arrive", {})
        assert(not pcall(sdk.TrackCustom, "arrive", {at = 5}))
        sdk.TrackCustom("arrive", {at = "Hill"}))");
    EXPECT_EQ(TakeCalls("FirebaseAnalytics"), "LogEvent[\"arrive\",{\"at\":\"Hill\"}]\n");

    // A second reporter with the same flag joins the first, so each of the two events below is
    // logged twice.
    GameSdkMonoMgr::Instance()->DataReporterSdk.push_back(MakeShared<MSdkDataReporterFirebase>());
    Lua(R"(
        sdk.SetCustomEventDict("firebase", {leave = ""})
        sdk.TrackCustom("leave", {at = "Hill"})
        sdk.SelectTrackCustomAnyway("firebase", "arrive", {at = "Port"}))");
    EXPECT_EQ(TakeCalls("FirebaseAnalytics"), R"(LogEvent["leave",{"at":"Hill"}]
LogEvent["leave",{"at":"Hill"}]
LogEvent["arrive",{"at":"Port"}]
LogEvent["arrive",{"at":"Port"}]
)") << "each reporter with that flag";
}

TEST_F(ReporterTest, AdjustTakesOverridesBeforeItsSettings) {
    // Zero has to count as an override too: the start call shows environment 0, although the
    // settings say 1.
    MSdkBackSettingAdjust::Environment = 0;
    MSdkBackSettingAdjust::EventTokenLogin = "override";
    Start(
        R"("useAdjust": true, "adjustSetting": {"appToken": "app", "environment": 1, "eventTokenLogin": "in", "eventTokenPaySuccess": "paid"})");
    // The registration gives no call, as no token is set for it. The purchase of 5 gives none
    // either, because _isTrackOrder is set only after it. The login uses the override and not
    // "in", while the purchase token, which has no override, comes from the settings. The amount
    // 0.1 passes through a 32-bit float, hence 0.100000001490116.
    Lua(R"(
        sdk.TrackRegister(nil, "", "")
        sdk.TrackLogin(nil, "", "")
        Buy(5, 0)
        Game.GameSdkMonoMgr.Instance:GetOneDataReporter("adjust")._isTrackOrder = true
        Buy(0.1, 0))");
    engine::Application::Get().SetPaused(true);
    EXPECT_EQ(TakeCalls("Adjust"), R"(start[{"appToken":"app","environment":0}]
trackEvent["override",{}]
trackEvent["paid",{"revenue":0.100000001490116,"currency":"JPY"}]
onPause[]
)");
}

TEST_F(ReporterTest, GdtGetsExactHundredthsAndTheRealOutcome) {
    constexpr const char* utils = "com.qq.gdt.action.ActionUtils";
    Start(R"("channelFlag": "tengxun")");
    Lua("Buy(1, 0)");
    EXPECT_TRUE(Said("[GDP]")) << "its native classes are missing";

    Install({playerActivityClass.data(), "com.qq.gdt.action.GDTAction", utils});
    // Initializing again lets the reporter find the classes that were absent at the first start.
    GameSdkMonoMgr::Instance()->InitSdk();
    // Amounts become whole hundredths, with the rest cut off: 6.999 gives 699. As a double, 19.99
    // * 100 falls just below 1999, so simply truncating that product would give 1998. Status 0 is
    // reported as true and 3 as false, and a purchase without a status raises an error.
    Lua("Buy(19.99, 0) Buy(6.999, 3) assert(not pcall(Buy, 1, nil))");
    EXPECT_EQ(TakeCalls(utils), R"(onPurchase["Good","nil","nil",1,"nil","JPY",1999,true]
onPurchase["Good","nil","nil",1,"nil","JPY",699,false]
)");
}

TEST_F(ReporterTest, SolarEngineKnowsItsChannelBeforeItStarts) {
    Start(
        R"("useSolarEngine": true, "solarEngineSetting": {"appKeyAndroid": "key", "userCode": "us", "logEnabled": true})");
    // The channel must be set before initSeSdk, and preInitSeSdk comes before both.
    const std::string start = R"(setChannel["official"]
initSeSdk["key","us",{"isDebugModel":false,"logEnabled":true,"isGDPRArea":false}]
)";
    EXPECT_EQ(TakeCalls("SolarEngine"), "preInitSeSdk[\"key\"]\n" + start);

    // With this value the next initialization repeats the same calls but leaves out preInitSeSdk.
    MSDKExternSetting::SolarEnginePreInit = 2;
    GameSdkMonoMgr::Instance()->InitSdk();
    EXPECT_EQ(TakeCalls("SolarEngine"), start);
}

TEST_F(ReporterTest, PushMessagesNeedTheirDependenciesAndKeepTheTokenOutOfTheLog) {
    Start(R"("useFirebase": true)");
    game.app.Frame();
    using Handler = std::function<void(String)>;
    // The frame above has started the dependency check, whose first argument is the callback. The
    // test calls it by hand, first with a failure, which must not touch messaging, then with
    // success.
    const auto onChecked = Convert<Handler>::Unbox(LastArguments().at(0));
    onChecked("UnavailableMissing");
    game.app.Frame();
    EXPECT_EQ(TakeCalls("FirebaseMessaging"), "");

    onChecked("Available");
    game.app.Frame();
    // Messaging receives two handlers, first the one for the token and then the one for messages.
    // Only the message may show up in the log.
    const std::vector<Value> handlers = LastArguments();
    Convert<Handler>::Unbox(handlers.at(0))("secret-token");
    Convert<Handler>::Unbox(handlers.at(1))("hello");
    EXPECT_TRUE(Said("MessageReceived: hello"));
    EXPECT_FALSE(Said("secret-token"));
}

TEST_F(ReporterTest, MainlandTrackingCopiesPurchasesToItsOwnSdks) {
    engine::Application::Get().platform = engine::Platform::Android;
    Install({gameHelperClass.data()});
    StartSdk(R"("accounts": {"trackingIOAppKey": "key"})");
    Lua(R"(Game.TrackingIO2Luaface.SetDD("A1", "JPY", 2))");
    EXPECT_EQ(TakeCalls("TrackingIO"), R"(preInit["key"]
init["key","official","","","",""]
setDD["A1","JPY",2,""]
)");
    // Status 3 reaches the native side as 2, and the product_id that Buy leaves out arrives as
    // null, not as an empty string.
    Lua(R"(Buy(6, 3))");
    EXPECT_EQ(LastArguments()[0].GetCollection()->FindMember("paystatus").Integer(), 2);
    EXPECT_TRUE(LastArguments()[0].GetCollection()->FindMember("product_id").IsNull());

    GameSetting::Instance().SWSdkTrackingIO = 2;
    Install({"com.tolvan.pirn.RangersApp"});
    // The class is installed by now, so the package identifier alone decides: this login is
    // ignored, and the one after the identifier changes goes through.
    Lua(R"(Note(Game.TrackingIO2Luaface.GetDeviceId()) Game.JuLiangEngineLuaface.OnEventLogin("other package", true))");
    engine::Application::Get().identifier = "com.tolvan.pirn.toutiaoad";
    Lua(R"(Game.JuLiangEngineLuaface.OnEventLogin("mail", true))");
    EXPECT_EQ(TakeNotes(), "nil ");
    EXPECT_EQ(TakeCalls("com.tolvan.pirn.RangersApp"), "onEventLogin[\"mail\",true]\n");
}

class PcAdReporterTest : public ReporterTest {
protected:
    // Returns the requests after the first, which fetches the identifier.
    std::vector<engine::LoopbackServer::Request> AwaitReports(std::size_t count) {
        // The identifier request counts as well, so `count` reports need more than `count`
        // requests. The result covers all reports since the start, not just new ones, so a later
        // call finds the second report at index 1.
        RunUntil([&] { return server.Requests().size() > count; });
        std::vector requests = server.Requests();
        requests.erase(requests.begin());
        return requests;
    }
    static bool Has(const std::string& text, const std::string& part) { return text.find(part) != std::string::npos; }

    engine::LoopbackServer server;
};

TEST_F(PcAdReporterTest, ThreeSixtySignsItsUploadsOnceItKnowsTheClick) {
    MSDKExternSetting::UsePcAd360 = 1;
    MSDKExternSetting::PcAdReport360Loggable = 1;
    MSDKExternSetting::PcAdReport360AppKey = "appk3y";
    MSDKExternSetting::PcAdReport360Secret = "s3cret";
    MSDKExternSetting::PcAdReport360GetArgsUrl = server.Url("/qh360_ad_track/");
    MSDKExternSetting::PcAdReport360UploadUrl = server.Url("/uploadWebConvert");
    // The answer is split at its colons: "games" becomes the industry and "click7" the click id of
    // the upload below.
    server.Serve("/qh360_ad_track/", {.body = R"({"track": "games:click7:more"})"});
    Start(R"("region": "CN")");
    // The purchase comes before the answer is known, so it is refused with a message. The first
    // upload seen is therefore the role creation.
    Lua("Buy(1, 0)");
    EXPECT_TRUE(Said("UpdateData Failed! ClickId or Industry is NULL"));
    RunUntil([&] { return Said("InitAsync Success!"); });

    Lua("sdk.TrackCreateRole({})");
    const auto upload = AwaitReports(1).at(0);
    EXPECT_TRUE(upload.body.starts_with(
        R"({"data":{"data_industry":"games","data_detail":{"qhclickid":"click7","jzqs":"","event":"ROLE_CREAT","trans_id":")"))
        << upload.body;
    // The signature is the MD5 of the secret followed by the exact body, so any change to the body
    // after signing would invalidate it.
    EXPECT_TRUE(Has(upload.head, "App-Sign: " + LowerCaseMd5("s3cret" + upload.body)));
    EXPECT_TRUE(Has(upload.head, "App-Key: appk3y"));
    EXPECT_FALSE(Said("s3cret") || Said("appk3y"));
}

TEST_F(PcAdReporterTest, ThePublisherHearsOfAnInstallationsFirstStartOnly) {
    MSDKExternSetting::UsePcAdZumazuma = 1;
    MSDKExternSetting::PcAdZumazumaReportRegister = 2;
    server.Serve("/track", {.body = R"({"track": "t7"})"});
    Start(Format(R"("accounts": {{"zumazumaTrackIdUrl": "{0}", "zumazumaReportUrl": "{1}"}})", server.Url("/track"),
                 server.Url("/report")));
    // Two reports go out before any script call.
    AwaitReports(2);
    // Reads the file itself, since a flag held only in memory would be lost with the process.
    const std::string saved = engine::Files::Read(engine::Application::Get().persistentDataPath + "/preferences");
    EXPECT_NE(saved.find("PcAdZumazuma_AppFirstActive"), saved.npos) << "a crash would repeat the report";
    Lua(R"(
        Game.GameSdkMonoMgr.Instance:GetOneDataReporter("oc_pc_zm"):TrackAppFirstActive()
        sdk.TrackRegister(nil, "", "")
        Buy(1, 0))");
    // A multiset keeps duplicates, so a repeated first start or registration would show up as an
    // extra entry.
    std::multiset<std::string> types;
    for (const auto& report : AwaitReports(3)) {
        types.insert(report.path.substr(0, report.path.find('&')));
        EXPECT_TRUE(report.path.ends_with("&track_id=t7"));
    }
    EXPECT_EQ(types, (std::multiset<std::string>{"/report?conv_type=APP_FIRST_ACTIVE", "/report?conv_type=FORM_SUBMIT",
                                                 "/report?conv_type=USER_COST"}));
}

TEST_F(PcAdReporterTest, TencentUsesTheFetchedTokenUnlessOneIsSet) {
    MSDKExternSetting::UsePcAdTencent = 1;
    MSDKExternSetting::PcAdTencentAccountId = "12";
    MSDKExternSetting::PcAdTencentGetTokenUrl = server.Url("/token");
    MSDKExternSetting::PcAdTencentReportURL = server.Url("/add");
    server.Serve("/token", {.body = R"({"token": "fetched"})"});
    Start(R"("region": "CN")");
    const auto activation = AwaitReports(1).at(0);
    EXPECT_TRUE(activation.path.starts_with("/add?access_token=fetched&timestamp="));
    EXPECT_TRUE(
        activation.body.starts_with(R"({"account_id":"12","user_action_set_id":"","actions":[{"action_time":1)"));
    EXPECT_TRUE(activation.body.ends_with(R"(,"action_type":"ACTIVATE_APP"}]})"));

    // The token changes while the reporter is running, and the next report must already use it.
    MSDKExternSetting::PcAdTencentAccessToken = "set";
    Lua("Buy(1, 0)");
    EXPECT_TRUE(AwaitReports(2).at(1).path.starts_with("/add?access_token=set&"));
}

}  // namespace
}  // namespace rail::online
