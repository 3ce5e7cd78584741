/*
 * Draws a test panel for the publisher's native SDK and makes the calls that its buttons stand
 * for. On each Update it shows one of three screens: the start button until isInit is set, the
 * payment form while isPaying is set, and otherwise the grid of calls. Results do not return to
 * the caller. GSCCallbackListerner receives them and writes isInit, uid and username, which the
 * next Update reads, so the start screen stays until a successful init message has arrived.
 */
#include "online/publisher/demo_zumazuma.h"

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/time/date_time.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/log/log.h"
#include "engine/platform/screen.h"
#include "engine/ui/gui.h"
#include "online/publisher/zumazuma_sdk.h"
#include "online/server/server_util.h"

namespace rail::online {

namespace {

using NativeSdk = GSCSdkInterface;

struct DemoButton {
    const char* label;
    void (*press)();  // null for the payment screen
};

// The position in this table decides the place on the screen. The 19 entries fill the left column
// with ten and the right with nine, so one more fits. A twenty-first would open a third column
// that runs off the right edge.
constexpr DemoButton demoButtons[] = {
    {"登录", NativeSdk::login},
    {"Android获取是否登录", NativeSdk::androidCheckLogin},
    {"登出", NativeSdk::logout},
    {"通知区服角色信息", [] { NativeSdk::notifyZone("1", "test zone", "1", "test role"); }},
    {"是否实名认证", NativeSdk::isRealNameAuth},
    {"人机验证", NativeSdk::showGeetestView},
    {"隐私政策", NativeSdk::showAgreementWithPrivacy},
    {"用户协议", NativeSdk::showAgreementWithLicence},
    {"开启心跳", NativeSdk::startHeartbeat},
    {"获取用户信息", NativeSdk::getUserInfo},
    {"账号保护", NativeSdk::accountProtect},
    {"Android支付测试", nullptr},
    {"createRole", [] { NativeSdk::createRole("test role", "1"); }},
    {"Android退出", NativeSdk::androidExit},
    {"Android获取设备指纹", NativeSdk::androidFingerprint},
    {"获取channelId", NativeSdk::getChannelId},
    {"获取sdkType", NativeSdk::getSdkType},
    {"停止心跳", NativeSdk::stopHeartbeat},
    {"账号注销",
     [] {
         NativeSdk::accountUnregister(
             R"([{"role_name":"test role","server_name":"test zone","level":"1","time":"0"}])");
     }},
};

engine::Vector2 DemoScreenSize() {
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    return {static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

// The cells of two columns, ten to a column.
engine::Rect DemoCell(std::size_t index) {
    // On a screen of 1080 by 1920 a cell is 360 wide and 192 high. Index 12 is then column 1, row
    // 2, at x = 360 * 1.5 = 540 and y = 50 + 192 * 2 = 434.
    const engine::Vector2 screen = DemoScreenSize();
    const float width = screen.x / 3, height = screen.y / 10;
    return {width * (0.5f + static_cast<float>(index / 10)), 50 + height * static_cast<float>(index % 10), width,
            height};
}

}  // namespace

// Only logs. The native SDK is started by the button in DrawStart.
void DemoZumazuma::init() { engine::Log::Info("初始化完成"); }

void DemoZumazuma::Update() {
    if (!isInit) return DrawStart();
    if (isPaying) return DrawPayment();
    DrawCalls();
}

void DemoZumazuma::DrawStart() {
    const engine::Vector2 screen = DemoScreenSize();
    if (!engine::Gui::Get().Button({screen.x / 3, screen.y * 3 / 8, screen.x / 3, screen.y / 4}, "初始化")) return;
    engine::Log::Info("初始化");
    NativeSdk::init("1", "1", "1", "test");
}

void DemoZumazuma::DrawPayment() {
    engine::Gui& gui = engine::Gui::Get();
    gui.Label(DemoCell(0), "用户名");
    // The field hands back the edited text on each draw, so it must be stored again or the typing
    // would be lost.
    paymoney = gui.TextField(DemoCell(1), paymoney, 15);
    if (gui.Button(DemoCell(2), "pay")) Pay();
}

void DemoZumazuma::DrawCalls() {
    for (std::size_t i = 0; i < std::size(demoButtons); ++i) {
        const DemoButton& button = demoButtons[i];
        if (!engine::Gui::Get().Button(DemoCell(i), Format("<color=white><size=30>{0}</size></color>", button.label)))
            continue;
        // A payment passes the uid on, so the form opens only once a login has set one. The new
        // isPaying counts from the next Update, and the remaining buttons are still drawn in this
        // one.
        if (button.press != nullptr) {
            button.press();
        } else if (uid == 0) {
            NativeSdk::showToast("请先登陆或者获取用户信息");
        } else {
            isPaying = true;
        }
    }
}

// Uses the typed number both as the fee and as the amount of game money.
void DemoZumazuma::Pay() {
    const auto fee = Parse<std::int32_t>(paymoney);
    ZumaPayInfo order{.total_fee = fee,
                      .game_money = fee,
                      .subject = "test goods",
                      .body = "test goods",
                      .extension_info = "",
                      .notify_url = ""};
    // For uid 7 this gives "test7" followed by fourteen digits of local time, so the number
    // changes from one second to the next.
    order.out_trade_no = Format("test{0}{1:yyyyMMddHHmmss}", uid, DateTime::UtcNow().ToLocal());
    // The signature covers the order number, so that has to be set first. The parts are joined
    // without separators: a fee of 6 gives "66", then the order number, then the key. Another
    // order of parts would give another hash.
    order.order_sign = LowerCaseMd5(Format("{0}{1}{2}{3}", order.game_money, order.total_fee, order.out_trade_no,
                                           SdkRuntimeSetting::Get().accounts.testPanelSigningKey));
    NativeSdk::androidPay(uid, username, "test role", "1", order);
    // Returns to the grid at once. The outcome arrives later as a "pay" message.
    isPaying = false;
}

}  // namespace rail::online
