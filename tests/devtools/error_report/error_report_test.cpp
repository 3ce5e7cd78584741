#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "base/text/split.h"
#include "base/text/url_escape.h"
#include "core/files/hotfix_setting.h"
#include "engine/net/url.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "framework/errors/cqr_encoder.h"
#include "framework/errors/utils_error_report.h"
#include "framework/io/utils_json.h"
#include "framework/settings/sasset_version.h"
#include "framework/utils/utils_devices.h"
#include "framework/utils/utils_time.h"

namespace rail {
namespace {

class ErrorReportTest : public testing::Test {
protected:
    ErrorReportTest() {
        UtilsDevices::SetEnable(false);
        HotfixSetting::Instance().clientAppVersion = "1.0.3";
        HotfixSetting::Instance().serverPatchVersion = "42";
        UtilsErrorReport::ClearErrors();
    }
    ~ErrorReportTest() override { UtilsErrorReport::ClearErrors(); }

    engine::HeadlessApp app;
};

TEST_F(ErrorReportTest, HasBuildAndTimeButNoDeviceDataWithoutPermission) {
    OrivErrorReport report;
    EXPECT_LT(std::abs(report.created - UtilsTime::GetCurDateTimeTicks()), 1000);
    EXPECT_EQ(report.DevicesDescTxt(), "UnKnown(UnKnown)\nSize:0.00 Bytes/0.00 Bytes");
    EXPECT_EQ(report.VerDescTxt(), "App:1.0.3\n(Res:42)");

    report.Key = "key";
    report.Clear();
    EXPECT_EQ(report.VerDescTxt(), "App:1.0.3\n(Res:42)");
    EXPECT_EQ(report.Key, "key");
    report.created = 5;
    EXPECT_EQ(UtilsJson::ConvertToJsonString(report), nullptr) << "there is nothing to report";
    report.desc = "a";
    EXPECT_EQ(
        UtilsJson::ConvertToJsonString(report),
        R"({"kind":0,"desc":"a","devicesModel":null,"devicesIpAddress":null,"runMemoryTotalSize":0,)"
        R"("restRunMemoryTotalSize":0,"appVer":null,"resVer":null,"detail":null,"type":4,"created":5,"extension":null})");
}

TEST_F(ErrorReportTest, ADuplicateErrorIsQueuedOnce) {
    EXPECT_FALSE(UtilsErrorReport::PushError({}));
    EXPECT_TRUE(UtilsErrorReport::PushError(OrivErrorReport::Create("the door is open", "first", "")));
    EXPECT_TRUE(UtilsErrorReport::PushError(OrivErrorReport::Create("the door is open", "again", "")));
    EXPECT_EQ(UtilsErrorReport::PeekError()->detail, "again");
    int waiting = 1;
    while (UtilsErrorReport::PushError(OrivErrorReport::Create(std::to_string(waiting), "", ""))) ++waiting;
    EXPECT_EQ(waiting, 11);

    SAssetVersion other;
    OrivErrorReport report;
    EXPECT_FALSE(report.ApplyData(other));
}

TEST_F(ErrorReportTest, TheFormBodyEscapesEverythingThatCouldSplitIt) {
    EXPECT_EQ(OrivErrorReport::GenerateRequestParamsQuery({{"", "skipped"}, {"a b", "&=+%~\n车*-._"}, {"none", ""}}),
              "a+b=%26%3D%2B%25%7E%0A%E8%BD%A6*-._&none=");
    OrivErrorReport report;
    report.Key = "k";
    report.desc = "a & b";
    const String body = report.GenerateApiPostParameters(TextEncoding());
    EXPECT_TRUE(body.View().starts_with("feature=k&kind=Client&desc=a+%26+b&devices=")) << body.View();
    EXPECT_EQ(report.GenerateApiPostParameters(TextEncoding("utf-16le")).Size(), 2 * body.Size());
}

TEST(CQREncoder, DrawsAnUprightCode) {
    std::string bytes;
    const Shared<engine::Texture2D> code = CQREncoder::EncodeByContent("车", bytes, false);
    ASSERT_TRUE(code);
    EXPECT_EQ(bytes, "车");
    const int last = code->Width() - 1;
    const auto isDark = [&](int x, int y) { return code->GetPixel(x, y) == engine::Color::black; };
    // A finder pattern in each corner except the lower right, inside a margin of four.
    EXPECT_TRUE(isDark(4, last - 4) && isDark(10, last - 10));
    EXPECT_TRUE(isDark(4, 4) && isDark(10, 10));
    EXPECT_TRUE(isDark(last - 4, last - 4) && isDark(last - 10, last - 10));
    EXPECT_FALSE(isDark(3, 4));
    const auto isSquare = [&] {
        for (int i = 4; i <= 10; ++i) {
            if (!isDark(last - i, 4) || !isDark(last - 4, i)) return false;
        }
        return true;
    };
    EXPECT_FALSE(isSquare());

    EXPECT_FALSE(CQREncoder::EncodeByContent("", bytes, true));
    const std::string tooLong(3000, 'x');
    EXPECT_FALSE(CQREncoder::EncodeByContent(tooLong, bytes, false));
    EXPECT_TRUE(CQREncoder::EncodeByContent(tooLong, bytes, true));
    EXPECT_LT(bytes.size(), 100u);
}

TEST_F(ErrorReportTest, IsPostedAsAForm) {
    engine::LoopbackServer server;
    UtilsErrorReport::PushError(OrivErrorReport::Create("a=b & c\n100%", "trace", "Lamp"));
    UtilsErrorReport::SendAll(server.Url("/bug"));
    EXPECT_FALSE(UtilsErrorReport::ErrorExist());

    const auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 1u);
    std::map<std::string, std::string> form;
    for (const std::string_view field : Split(requests[0].body, "&")) {
        const auto parts = Split(field, "=");
        std::string value(parts.at(1));
        std::ranges::replace(value, '+', ' ');
        form[std::string(parts.at(0))] = UnescapeUrl(value);
    }
    EXPECT_EQ(form.size(), 8u);
    EXPECT_EQ(form["bug"], "Lamp\na=b & c\n100%");
    EXPECT_EQ(form["kind"], "Client");
    EXPECT_EQ(form["platform"], "StandaloneLinux64");
}

}  // namespace
}  // namespace rail
