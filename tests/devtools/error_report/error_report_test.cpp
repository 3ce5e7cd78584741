#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "base/text/split.h"
#include "core/files/hotfix_setting.h"
#include "devtools/error_report/utils_error_report.h"
#include "engine/net/url.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "framework/io/utils_json.h"
#include "framework/settings/sasset_version.h"
#include "framework/utils/utils_time.h"

namespace rail {
namespace {

class ErrorReportTest : public testing::Test {
protected:
    ErrorReportTest() {
        HotfixSetting::Instance().clientAppVersion = "1.0.3";
        HotfixSetting::Instance().serverPatchVersion = "42";
        UtilsErrorReport::ClearErrors();
    }
    ~ErrorReportTest() override { UtilsErrorReport::ClearErrors(); }

    engine::HeadlessApp app;
};

TEST_F(ErrorReportTest, KnowsBuildAndTimeAndNothingOfADeviceThatMayNotBeAsked) {
    OrivErrorReport report;
    EXPECT_LT(std::abs(report.created - UtilsTime::GetCurDateTimeTicks()), 1000);
    EXPECT_EQ(report.DevicesDescTxt(), "UnKnown(UnKnown)\nSize:0.00 Bytes/0.00 Bytes");
    EXPECT_EQ(report.VerDescTxt(), "App:1.0.3\n(Res:42)");

    report.Key = "key";
    report.Clear();
    EXPECT_EQ(report.VerDescTxt(), "App:1.0.3\n(Res:42)");
    EXPECT_EQ(report.Key, "key");
    report.created = 5;
    EXPECT_EQ(UtilsJson::ConvertToJsonString(report, false), nullptr) << "there is nothing to report";
    report.desc = "a";
    EXPECT_EQ(
        UtilsJson::ConvertToJsonString(report, false),
        R"({"kind":0,"desc":"a","devicesModel":null,"devicesIpAddress":null,"runMemoryTotalSize":0,)"
        R"("restRunMemoryTotalSize":0,"appVer":null,"resVer":null,"detail":null,"type":4,"created":5,"extension":null})");
}

TEST_F(ErrorReportTest, TheSameErrorWaitsOnce) {
    EXPECT_FALSE(UtilsErrorReport::PushError({}));
    EXPECT_TRUE(UtilsErrorReport::PushError(OrivErrorReport::Create("the door is open", "first", "")));
    EXPECT_TRUE(UtilsErrorReport::PushError(OrivErrorReport::Create("the door is open", "again", "")));
    EXPECT_EQ(UtilsErrorReport::PeekError()->detail, "again");
    int waiting = 1;
    while (UtilsErrorReport::PushError(OrivErrorReport::Create(std::to_string(waiting), "", ""))) ++waiting;
    EXPECT_EQ(waiting, 11);

    SAssetVersion other;
    OrivErrorReport report;
    EXPECT_FALSE(report.ApplyData(other, false));
}

TEST_F(ErrorReportTest, ArrivesAsAForm) {
    engine::LoopbackServer server;
    UtilsErrorReport::PushError(OrivErrorReport::Create("a=b & c\n100%", "trace", "Lamp"));
    UtilsErrorReport::SendAll(server.Url("/bug"));
    EXPECT_FALSE(UtilsErrorReport::ErrorExist());

    const auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 1u);
    std::map<std::string, std::string> form;
    for (const std::string_view field : Split(requests[0].body, "&")) {
        const auto parts = Split(field, "=");
        form[std::string(parts.at(0))] = engine::UnescapeUrl(parts.at(1));
    }
    EXPECT_EQ(form.size(), 8u);
    EXPECT_EQ(form["bug"], "Lamp\na=b & c\n100%");
    EXPECT_EQ(form["kind"], "Client");
    EXPECT_EQ(form["platform"], "Android");
}

}  // namespace
}  // namespace rail
