/*
 * Checks when the user agreement holds up the start: in region CN it does so until 1 is stored,
 * while elsewhere Init runs the callback at once. Where the start is held up, the test confirms in
 * the player's place and expects the callback to have run once.
 */
#include "app/start/user_agreement.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/platform/player_prefs.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

TEST(UserAgreement, IsShownOnTheMainlandUntilAccepted) {
    struct Case {
        const char* region;
        int stored;
        bool goesOn;
    };
    // The stored 2 shows that only 1 counts as accepted, not just any number but zero.
    for (const Case& c : {Case{"JP", 0, true}, Case{"CN", 1, true}, Case{"CN", 0, false}, Case{"CN", 2, false}}) {
        SCOPED_TRACE(testing::Message() << c.region << c.stored);
        const engine::HeadlessApp app;
        SdkRuntimeSetting::Find()->region = c.region;
        engine::PlayerPrefs::Get().SetInt("UserAgreementConfirm", c.stored);
        int confirmed = 0;
        UserAgreementComp::Init([&] { ++confirmed; });
        EXPECT_EQ(confirmed, c.goesOn ? 1 : 0);
        CBus& bus = CBus::Instance();
        // The resource manager exists no longer than the panel needs it: it is there after Init
        // and gone after OnConfirm.
        EXPECT_EQ(bus.FindManager("ResManager") == nullptr, c.goesOn) << "only for the panel";
        if (!c.goesOn) {
            UserAgreementComp::OnConfirm();
            EXPECT_EQ(confirmed, 1);
            EXPECT_TRUE(UserAgreementComp::IsConfirmed());
            EXPECT_EQ(bus.FindManager("ResManager"), nullptr);
        }
        bus.InitParams();
        // The bus is shared by all cases, so it is torn down before the next one looks for
        // managers.
        bus.Destroy();
    }
}

}  // namespace
}  // namespace rail
