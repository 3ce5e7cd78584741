/*
 * Runs the publisher's bridge in both directions: script calls go out to the native class, whose
 * calls are recorded, and results come in as JSON through the callback listener. A login result is
 * remembered and fills in later payments. Tests cover the script's callbacks, the messages shown
 * to the player, the test panel's buttons and damaged results.
 */
#include "core/hotpatch/bdhu_manager.h"
#include "engine/testing/pointer_script.h"
#include "online/publisher/demo_zumazuma.h"
#include "online/publisher/gsc_callback_listerner.h"
#include "online/publisher/sdk_helper.h"
#include "tests/damage.h"
#include "tests/online/sdk_game.h"

namespace rail::online {
namespace {

constexpr const char* nativeSdk = "com.tolvan.pirn.GSCSdkCenter";
// The data field is JSON written inside a JSON string, so it's parsed a second time. Code 10010
// marks success throughout these tests.
constexpr const char* loginMessage =
    R"({"callbackType": "login", "code": 10010, "data": "{\"uid\": \"77\", \"username\": \"ada\", \"access_token\": \"t0ken\"}"})";

// Installs the native class before the SDK starts, then connects the listener through which
// results reach the script.
class PublisherTest : public SdkGame {
protected:
    PublisherTest() {
        Install({nativeSdk});
        StartSdk();
        Lua(R"(
            Game.SDKS.GameSdkMgr.Inst:Init()
            Game.SDKS.SDKsManager.Inst.gameSdkCallbackListener = Game.GameSdkMonoMgr.Instance
            Game.SDKS.SdkHelper.ChannelInit())");
    }
    // These are static and outlive the test, so a login left here would show up in the next one.
    ~PublisherTest() override {
        DemoZumazuma::isInit = false;
        DemoZumazuma::uid = 0;
    }

    // Takes the place of the native side; the listener object has to exist already, which the
    // constructor's setup sees to.
    static void Receive(const String& result) {
        engine::GameObject::Find("GSCCallbackListerner")
            ->GetComponent<GSCCallbackListerner>()
            ->OnGSCSdkCallback(result);
    }
};

TEST_F(PublisherTest, ALoginReachesTheScriptAndPaysForLaterOrders) {
    Lua("sdk.Login(Note)");
    Receive(loginMessage);
    EXPECT_EQ(TakeNotes(), R"({"status":0,"uid":"77","username":"ada","accessToken":"t0ken"} )");
    // The zone is given only a role, so the expected notifyZone call shows default names for the
    // rest.
    Lua(R"(sdk.NotifyZone('{"roleId": "5"}') sdk.CreateRole("5", "Ada"))");
    Lua(R"(Game.GameSdkMonoMgr.Instance:CurChannelSdk():Pay(
            {total_fee = 600, game_money = 60, out_trade_no = "A1", order_sign = "ABC"}))");
    // The payment carries the uid and name from the login, not role 5 or Ada, and its signature is
    // turned to lower case.
    EXPECT_EQ(TakeCalls(nativeSdk), R"(init["3648","7173","6330",""]
login[]
showToast["OnLoginCallbackSuccess  uid: 77 username: ada"]
notifyZone["6330","zumazuma区","5","路人甲"]
createRole["5","Ada"]
pay[77,"ada","ada","6330",600,60,"A1","","","","","abc"]
)");
    EXPECT_FALSE(Said("t0ken"));
}

TEST_F(PublisherTest, APatchMayLeaveOrdersToThePublisher) {
    constexpr const char* order =
        R"('{"out_trade_no": "A1", "notify_url": "n", "subject": "s", "body": "b", "sign": "ABC", "game_money": "60", "money": "600"}')";
    const std::string pay = Format("pay.CallChannelPay(Note, {0})", order);
    TakeCalls(nativeSdk);
    Lua(pay);
    // Without the patch, the order doesn't reach the native class.
    EXPECT_EQ(TakeCalls(nativeSdk), "");
    BDHUManager::InitInstance();
    BDHUManager& patches = *BDHUManager::Instance();
    // The placeholder value 1 replaces the channel type, which sends the same order to the
    // publisher. Nobody has logged in, so uid is 0 and the names are empty, while the amounts
    // change from text to numbers.
    patches.PushPlaceHolder("GameSdkMonoMgr", "beforeChannelType", 1);
    patches.AddPatch("GameSdkMonoMgr", BDHUManager::PATCH_TYPE_PH_BREAK, "GameSdkMonoMgr");
    Lua(pay);
    patches.RemovePatch("GameSdkMonoMgr");
    EXPECT_EQ(TakeCalls(nativeSdk), "pay[0,\"\",\"\",\"6330\",600,60,\"A1\",\"s\",\"b\",\"\",\"n\",\"abc\"]\n");
}

TEST_F(PublisherTest, ResultsAreShownAndPassedOn) {
    // Both callbacks are set once for the whole loop. The payment callback answers a success and
    // then a failure, so it isn't dropped after its first result.
    Lua(R"(sdk.AccountUnregister(Note, "[]") pay.ValidateBuy("", Note))");
    struct Case {
        const char* type;
        int code;
        const char *data, *toast, *notes;
    };
    // The data column is raw JSON, so text brings its own quotes. Callback types are
    // case-sensitive: "Login" shows nothing and calls nobody.
    const Case cases[] = {
        {"isLogin", 10010, "true", "OnIsLoginCallbackSuccess  isLogin: True", ""},
        {"isLogin", 2, R"("offline")", "OnIsLoginCallbackError  code: 2 message: +offline", ""},
        {"logout", 10010, R"("bye")", "OnLogoutCallbackSuccess  logout: bye", ""},
        {"channelId", 2, R"("9")", "OnChannelIdCallback  channelId: 9", ""},
        {"pay", 10010, R"("{\"out_trade_no\": \"A\", \"bs_trade_no\": \"B\"}")",
         "OnPayCallbackSuccess  out_trade_no: A bs_out_trade_no: B", "true "},
        {"pay", 2, R"("{\"out_trade_no\": \"A\", \"message\": \"no\"}")",
         "OnPayCallbackError  code: 2out_trade_noA message: +no", "false "},
        {"accountUnregister", 2, R"("no")", "OnAccountUnregister - code:2, message: +no", R"({"status":-1} )"},
        {"Login", 10010, "0", nullptr, ""},
    };
    for (const Case& c : cases) {
        // Removes calls left from before, so the comparison sees one result's message only.
        TakeCalls(nativeSdk);
        Receive(Format(R"({{"callbackType": "{0}", "code": {1}, "data": {2}}})", c.type, c.code, c.data));
        EXPECT_EQ(TakeCalls(nativeSdk), c.toast == nullptr ? "" : Format("showToast[\"{0}\"]\n", c.toast));
        EXPECT_EQ(TakeNotes(), c.notes) << c.type;
    }
}

TEST_F(PublisherTest, TheTestPanelsButtonsCallTheNativeSdk) {
    engine::GameObject::Create("Panel").AddComponent<DemoZumazuma>();
    TakeCalls(nativeSdk);
    engine::PointerScript finger;
    finger.Click({960, 540});
    Receive(R"({"callbackType": "init", "code": 10010, "data": ""})");
    // The click at 1280, 880 only asks the player to log in first. After the login message below,
    // the same point starts a payment.
    finger.Click({640, 1000}).Click({1280, 880});
    EXPECT_EQ(TakeCalls(nativeSdk),
              "init[\"1\",\"1\",\"1\",\"test\"]\nlogin[]\nshowToast[\"请先登陆或者获取用户信息\"]\n");
    Receive(loginMessage);
    TakeCalls(nativeSdk);
    finger.Click({1280, 880}).Click({640, 760});
    EXPECT_TRUE(TakeCalls(nativeSdk).starts_with(R"(pay[77,"ada",)"));
}

using PublisherFuzz = PublisherTest;

TEST_F(PublisherFuzz, ADamagedResultThrowsOrIsPassedOnWhole) {
    Lua("sdk.Login(Note)");
    Damage damage(loginMessage);
    for (int i = 0; i < 1000; ++i) {
        try {
            Receive(damage.Next());
        } catch (const Exception&) {
            // A result that throws must do so before the script's callback has run, so that no
            // half-read login gets through.
            ASSERT_EQ(TakeNotes(), "") << i;
        }
        // Empties the notes of accepted results, which would otherwise fail the check in a later
        // round.
        TakeNotes();
    }
}

}  // namespace
}  // namespace rail::online
