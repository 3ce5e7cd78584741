#include "online/download/resumable_download.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "tests/child_process.h"
#include "tests/online/download_helpers.h"

namespace rail::online {
namespace {

class ResumableDownload : public testing::Test {
protected:
    using Resumable = MultiThreadAndContinueDowload;

    bool Download(const std::string& url, const std::vector<std::string>& names) {
        std::string list;
        for (const std::string& name : names)
            list += Format("{0}#{1}#1000\r\n", name, HotfixSetting::GenerateMD5Hash(bytes));
        FileTool::Write(folder / "list", list);
        Resumable::DowloadRes(url, folder / "local", folder / "list");
        EXPECT_TRUE(Eventually([] { return Resumable::isDownloadFinish() || !Resumable::error().IsNull(); }));
        return Resumable::isDownloadFinish();
    }

    const std::string bytes = RandomBytes(1000);
    engine::LoopbackServer server;
    engine::TempFolder folder;
    engine::HeadlessApp app;
};

TEST_F(ResumableDownload, EndsWithTheListedFileWhateverWasThere) {
    struct Case {
        const char* name;
        std::string local;
        bool knowsRanges;
        std::size_t requests;
    };
    const Case cases[] = {
        {"complete", bytes, true, 0},
        {"partial", bytes.substr(0, 300), true, 1},
        {"partial, and the range is ignored", bytes.substr(0, 300), false, 1},
        {"a shorter old version", RandomBytes(300, 2), true, 2},
        {"a longer old version", RandomBytes(1500, 2), true, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        server.Serve("/file", {.body = bytes, .knowsRanges = c.knowsRanges});
        FileTool::Write(folder / "local/file", c.local);
        const std::size_t earlier = server.Requests().size();
        EXPECT_TRUE(Download(server.Url(""), {"file"}));
        EXPECT_TRUE(FileTool::Read(folder / "local/file") == bytes);
        EXPECT_EQ(server.Requests().size() - earlier, c.requests);
        EXPECT_EQ(Resumable::currentDowloadedSize(), 1000);
    }
    EXPECT_THAT(server.Requests()[0].head, testing::HasSubstr("bytes=300-"));
}

TEST_F(ResumableDownload, SharesManyFilesOfAnOrdinaryWebServerAmongItsThreads) {
    std::vector<std::string> names;
    for (std::size_t i = 0; i < 8; ++i) {
        names.push_back(Format("deep/{0}", i));
        FileTool::Write(folder / "site/" + names.back(), bytes);
        FileTool::Write(folder / "local/" + names.back(), bytes.substr(0, i * 100));
    }
    const auto web = ServerProcess::WebServer(folder / "site");
    EXPECT_TRUE(Download("http://" + web.Address(), names));
    for (const std::string& name : names) EXPECT_TRUE(FileTool::Read(folder / "local/" + name) == bytes) << name;
}

TEST_F(ResumableDownload, ReportsWrongBytesAndRefusesPathsThatLeaveTheFolder) {
    server.Serve("/file", {.body = RandomBytes(1000, 2)});
    EXPECT_FALSE(Download(server.Url(""), {"file"}));
    EXPECT_FALSE(FileTool::Read(folder / "local/file"));
    EXPECT_THROW(Download(server.Url(""), {"../file"}), FormatException);
}

}  // namespace
}  // namespace rail::online
