/*
 * Drives purchases from the script through PayMgr to a store or channel and sends results back the
 * way the platform would, as messages to named game objects. The script callbacks write what they
 * get into notes, and calls to the platform classes are recorded, so a test compares both.
 * TakeNotes and TakeCalls also empty what they return, which is why their order within a test
 * matters. A callback given as error must not run, since it would raise a script error.
 */
#include "online/payment/pay_mgr.h"

#include "online/payment/google_pay.h"
#include "tests/online/sdk_game.h"

namespace rail::online {
namespace {

constexpr const char* billHelper = "com.brelm.googlepay.GoogleBillHelper";

// Installs the platform classes the stores call and defines the script's restore handler before
// InitLuaDelegate binds it.
class PayMgrTest : public SdkGame {
protected:
    PayMgrTest() {
        Install({billHelper, "com.brelm.googlepay.GoogleBillingManager", "com.brelm.googlepay.GoogleBillingListener",
                 playerActivityClass.data(), gameHelperClass.data(), "com.tolvan.pirn.TecentWX"});
        Lua(R"(PayHelper = {OnRestoreCharge = function(_, receipt) Note("restored", receipt) end})");
        CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    }
    static void Send(const char* object, const char* message, const char* text) {
        Ref(engine::GameObject::Find(object))->SendMessage(message, text);
    }
};

TEST_F(PayMgrTest, AStorePurchaseReachesItsCallerAndALaterOneTheRestoreHandler) {
    StartSdk(R"("useGooglePay": true, "googlePaySetting": {"logLevel": 1})");
    // The empty order adds no store query to the calls below, and its error callback stays silent.
    Lua(R"(
        pay.InitMgr({"gems"})
        pay.MainPay('{"goodId": "gems", "orderId": "A1"}', Note)
        pay.MainPay("", error))");
    // The store's calls are spread over frames, so they are compared only after enough of them
    // have run.
    game.app.Frames(65);
    EXPECT_EQ(TakeCalls(billHelper), R"(setLogLevel[1]
onQuerySkuDetailsAsync["","inapp","gems","A1"]
queryPurchases["inapp",""]
)");
    // The same success arrives twice. The first closes the open purchase, so the second finds none
    // waiting and goes to the restore handler. OrderId comes back empty although A1 was ordered.
    for (int i = 0; i < 2; ++i)
        Send("PlayBillingListener", "OnPaySuccess", R"({"goodId": "gems", "receipt": "r3ceipt", "signature": "s"})");
    EXPECT_EQ(
        TakeNotes(),
        R"({"Success":true,"ProductId":"gems","OrderId":"","Receipt":"r3ceipt","Signature":"s"} r3ceipt s restored r3ceipt )");
    // The receipt is handed to the script but must not appear in the log.
    EXPECT_FALSE(Said("r3ceipt"));
    Lua(R"(pay.MainConsume('{"ProductId": "gems"}'))");
    EXPECT_EQ(TakeCalls(billHelper), "tryConsume[\"gems\"]\n");
}

TEST_F(PayMgrTest, EveryStoreResultCallsBackAndOnlySuccessIsConsumedByForce) {
    StartSdk(R"("useGooglePay": true)");
    MSDKExternSetting::ForceConsume = 1;
    // Consuming throws here, so the success case also shows that a failing consume doesn't keep
    // the result from the script.
    engine::OutsideCalls::Get().Provide(billHelper, [](std::string_view name, std::span<const Value>) {
        if (name == "tryConsume") throw Exception("the store is offline");
        return Value();
    });
    Lua("pay.InitMgr({})");
    struct Case {
        const char *message, *text, *result, *calls;
    };
    // A success whose text can't be parsed is reported as a failure and not consumed. One without
    // a product is still a success, with "nil" as its product.
    const Case cases[] = {
        {"OnPayFail", "cancelled", R"("Success":false)", ""},
        {"OnProductDetailsSusFail", "no such product", R"("Success":false)", ""},
        {"OnPaySuccess", "{damaged", R"("Success":false)", ""},
        {"OnPaySuccess", "{}", R"("Success":true,"ProductId":"nil")", "tryConsume[\"nil\"]\n"},
    };
    for (const Case& c : cases) {
        Lua(R"(pay.MainPay("{}", Note))");
        // Drops the calls made by starting the purchase, leaving only those the result causes.
        TakeCalls(billHelper);
        Send("PlayBillingListener", c.message, c.text);
        EXPECT_NE(TakeNotes().find(c.result), std::string::npos) << c.text;
        EXPECT_EQ(TakeCalls(billHelper), c.calls);
    }
}

TEST_F(PayMgrTest, EachOfTwoOpenPurchasesGetsItsOwnResult) {
    StartSdk(R"("useGooglePay": true)");
    // The pattern expects a space after the colon because it runs on the raw result; Note strips
    // spaces only when writing.
    Lua(R"(
        pay.InitMgr({})
        function Buy(good)
            pay.MainPay('{"goodId": "' .. good .. '"}', function(result) Note(good, result:match('Success": (%a+)')) end)
        end)");
    const auto pay = [](const std::string& good) {
        Send("PlayBillingListener", "OnPaySuccess",
             (R"({"goodId": ")" + good + R"(", "receipt": ")" + good + R"("})").c_str());
    };
    Lua(R"(Buy("gems") Buy("crown"))");
    // A failure names no product, so it goes to the purchase opened last: crown fails and gems
    // stays open.
    Send("PlayBillingListener", "OnPayFail", "refused");
    pay("gems");
    EXPECT_EQ(TakeNotes(), "crown false gems true ");

    Lua(R"(Buy("gems") Buy("crown"))");
    Send("PlayBillingListener", "OnPayFail", "refused");
    // Two gems purchases are now open. The newer one gets the first success, and the older one the
    // next.
    Lua(R"(pay.MainPay('{"goodId": "gems"}', function() Note("gems again") end))");
    pay("gems");
    EXPECT_EQ(TakeNotes(), "crown false gemsagain ") << "the first, refused purchase must not get it";
    pay("gems");
    EXPECT_EQ(TakeNotes(), "gems true ");

    // Nobody waits for gems here, so it's restored. The first crown success closes the purchase
    // and the second is restored. The wallet's callback gets none of them.
    Lua(R"(Buy("crown") pay.CallAndroidAlipay(error, ""))");
    pay("gems");
    pay("crown");
    pay("crown");
    EXPECT_EQ(TakeNotes(), "restored gems crown true restored crown ");

    Lua("PayHelper.OnRestoreCharge = nil");
    // The handler is bound by this call, so it has to run again after the script removes the
    // function.
    CBus::Instance().Get<LuaManager>().InitLuaDelegate();
    pay("gems");
    EXPECT_TRUE(Said("PayHelper.OnRestoreCharge"));
}

TEST_F(PayMgrTest, APurchaseGoesToTheMainStoreAndAnOlderOneOfAnotherIsRestored) {
    struct Kiosk final : AMSdkPay {
        void Init(const MSdkPayArgsInit& args) override { Lua("Note('" + args.Goods.at(0).Str() + "')"); }
        void Purchase(const MSdkPayArgsPurchase& args) override { order = args; }
        void Consume(const MSdkPayArgsConsume& args) override { consumed = args.ProductId; }
        MSdkPayArgsPurchase order;
        String consumed;
    };
    StartSdk();
    const auto kiosk = MakeShared<Kiosk>();
    PayMgr::Instance().MainMSdkPay = kiosk;
    const auto google = MakeShared<MSdkPayGoogle>();
    // This store isn't the main one, so the test itself connects its results to the manager.
    google->SetOnPayFinishAction(
        [](const MSdkPayArgsOnPayFinish& result) { PayMgr::Instance().OnMainPayFinish(result); });
    google->Init({});
    TakeCalls("");

    Lua(R"(
        pay.InitMgr({"gems"})
        pay.MainPay('{"goodId": "gems", "orderId": "A1"}', function(_, receipt) Note("bought", receipt) end)
        pay.MainConsume('{"ProductId": "gems"}'))");
    EXPECT_EQ(kiosk->order.OrderId, "A1");
    EXPECT_EQ(kiosk->consumed, "gems");
    // Closes the only open purchase, so the older receipt that follows from the other store can
    // only be restored.
    kiosk->OnPayFinish({.Success = true, .Receipt = "new"});
    Send("PlayBillingListener", "OnPaySuccess", R"({"receipt": "old"})");
    EXPECT_EQ(TakeNotes(), "gems bought new restored old ");
    EXPECT_EQ(TakeCalls(billHelper), "");
}

TEST_F(PayMgrTest, AChannelGetsTheParsedOrderAndItsSuccessMayBeDelayed) {
    GameSdkMonoMgr& sdk = StartSdk(R"("channelFlag": "steam")");
    struct Till final : AMSdkChannel {
        explicit Till(const AMSdkChannel& like) : AMSdkChannel(like) {}
        void Pay(const MSdkChannelArgsPay& args) override { order = args; }
        MSdkChannelArgsPay order;
    };
    // Copying the running channel keeps its state, and only Pay is replaced.
    const auto till = MakeShared<Till>(*sdk.MSdkChannel);
    sdk.MSdkChannel = till;
    sdk.OnPayByChannel({.Status = 0});
    EXPECT_TRUE(Said("no script waits"));
    // An amount given as a number makes the call fail; it has to be text. The role number is above
    // 4294967295, so it would not fit in 32 bits.
    Lua(R"(
        assert(not pcall(pay.CallChannelPay, Note, '{"amount": 6}'))
        pay.SetIsUsePayCallbackDelay(true)
        pay.CallChannelPay(function(json) Note(json:match('Status": (%d)')) end, '{"amount": "6.5", "role_id": "5000000000"}'))");
    EXPECT_EQ(till->order.Price, 6.5);
    EXPECT_EQ(till->order.RoleID, 5'000'000'000);
    EXPECT_EQ(till->order.ExtrasParams, "default");

    // Status 0 is held back while status 3 is passed on sooner, so the notes read 3 first, and 0
    // only between frames 110 and 130. The later order must not receive it: its callback is error.
    sdk.OnPayByChannel({.Status = 0});
    sdk.OnPayByChannel({.Status = 3});
    Lua("pay.CallChannelPay(error, '{}')");
    game.app.Frames(110);
    EXPECT_EQ(TakeNotes(), "3 ");
    game.app.Frames(20);
    EXPECT_EQ(TakeNotes(), "0 ");
}

TEST_F(PayMgrTest, AXokPurchaseWaitsUntilItsResult) {
    StartSdk(R"("channelFlag": "xok")");
    Lua(R"(pay.PayByXok("gems", Note))");
    EXPECT_TRUE(IsShown("Waiting"));
    Lua(R"(Game.GameSdkMonoMgr.Instance.MSdkChannel:OnPaySuccess("data", "signed"))");
    // The result and the end of the waiting display are checked after these frames.
    game.app.Frames(2);
    EXPECT_EQ(TakeNotes(), "true data signed ");
    EXPECT_FALSE(IsShown("Waiting"));
}

TEST_F(PayMgrTest, WalletOrdersGoThroughTheHelperClassAndStayOutOfTheLog) {
    StartSdk();
    Lua(R"(pay.InitWxPay("app", "shop") pay.CallAndroidWxPay(Note, "p", "n", "t", "s1gned"))");
    EXPECT_EQ(LastArguments()[0].Integer(), 7);
    EXPECT_EQ(
        LastArguments()[1].Text(),
        R"({"appid":"app","partnerid":"shop","prepayid":"p","noncestr":"n","timestamp":"t","package":"Sign=WXPay","sign":"s1gned"})");
    Lua(R"(pay.CallAndroidAlipay(Note, "s1gned"))");
    EXPECT_EQ(LastArguments()[1].Text(), R"({"orderInfo":"s1gned"})");
    // The answer numbered 7 reaches nobody, though the order itself was sent with 7. Those
    // numbered 6 and 8 are each passed to the script whole.
    for (const char* message : {R"({"msgId":7})", R"({"msgId":6,"r":"s1gned"})", R"({"msgId":8})"})
        Send("GameSdkMonoMgr", "RecvPlatformMsg", message);
    EXPECT_EQ(TakeNotes(), R"({"msgId":6,"r":"s1gned"} {"msgId":8} )");
    EXPECT_FALSE(Said("s1gned"));
}

}  // namespace
}  // namespace rail::online
