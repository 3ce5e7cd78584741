#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "devtools/error_report/error_report_helper.h"
#include "engine/scene/game_object.h"
#include "engine/testing/loopback_server.h"
#include "engine/ui/image.h"
#include "framework/errors/utils_error_report.h"
#include "tests/core/started_game.h"
#include "tests/devtools/gui_script.h"

namespace rail {
namespace {

using testing::HasSubstr;

class ErrorUpload : public testing::Test, protected StartedGame {
protected:
    ErrorUpload() {
        Start();
        const std::string url = server.Url("");
        GameSetting::Instance().serverAdress = url.substr(0, url.rfind(':'));
        GameSetting::Instance().serverPort = url.substr(url.rfind(':') + 1);
    }

    engine::LoopbackServer server;
};

TEST_F(ErrorUpload, TheErrorSceneShowsTheReportAndItsButtonSendsItAndQuits) {
    CBus::ShowError("derailed");
    ASSERT_TRUE(Reach("Error"));
    app.Frames(1);
    EXPECT_THAT(engine::Gui::Get().Elements().at(0).text.Str(), HasSubstr("derailed"));
    EXPECT_TRUE(engine::GameObject::Find("Error/Code")->GetComponent<engine::RawImage>()->MainTexture());
    TapGui("Send and quit");
    EXPECT_THAT(server.Requests().at(0).body, HasSubstr("derailed"));
    EXPECT_TRUE(engine::Loop::Get().IsQuitting());
}

TEST_F(ErrorUpload, AQuietReportLeavesPendingOnesAloneAndHasNoKeyUnlessItWasSent) {
    UtilsErrorReport::PushError(OrivErrorReport::Create("fatal", "", ""));
    EXPECT_EQ(ErrorReportHelper::Report("a"), "0CC175B9C0F1B6A831C399E269772661");
    ASSERT_EQ(server.Requests().size(), 1u);
    EXPECT_THAT(server.Requests()[0].body, HasSubstr("desc=a+DeviceInfo%3A"));
    EXPECT_TRUE(UtilsErrorReport::ErrorExist());
    GameSetting::Instance().serverPort = "1";
    EXPECT_EQ(ErrorReportHelper::Report("a"), "");
}

}  // namespace
}  // namespace rail
