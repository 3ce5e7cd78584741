#include <gtest/gtest.h>

#include <algorithm>

#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/zip_tool.h"
#include "engine/lua/environment.h"
#include "engine/lua/routine.h"
#include "engine/net/web_request.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "engine/testing/temp_folder.h"
#include "engine/time/routine.h"

namespace rail {
namespace {

class FileDownloadTest : public testing::Test {
protected:
    FileDownloadTest() {
        server.Serve("/file", {.body = body});
        server.Serve("/plain", {.body = body, .saysLength = false, .knowsRanges = false});
    }

    // The routine's outcome: "done", "failed" or empty.
    std::string Outcome(engine::Routine routine) {
        told.clear();
        const engine::RoutineHandle handle = engine::RoutineScheduler::Get().Start(host, std::move(routine));
        for (int i = 0; i < 5000 && engine::RoutineScheduler::Get().IsRunning(handle); ++i) {
            app.Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return told;
    }
    std::string IntoFile(const std::string& page, std::uint32_t crc, bool continues) {
        return Outcome(FileTool::Download(
            server.Url(page), path, [this] { told += "done"; }, [this] { told += "failed"; }, crc, {}, continues));
    }
    std::size_t Transfers() const {
        return static_cast<std::size_t>(
            std::ranges::count_if(server.Requests(), [](const auto& request) { return request.method == "GET"; }));
    }

    const std::string body = std::string(400, 'a') + std::string(600, 'b');
    engine::HeadlessApp app;
    engine::TempFolder folder;
    engine::LoopbackServer server;
    engine::RoutineHost host;
    std::string path = folder / "file";
    std::string told;
};

TEST_F(FileDownloadTest, APartialFileIsResumed) {
    const std::uint32_t crc = HashTool::CreateOrivCRC(body);
    struct Case {
        const char* name;
        std::string page;
        std::string local;
        bool continues;
        std::uint32_t crc;
        std::size_t transfers;
    };
    const Case cases[] = {
        {"the rest is fetched", "/file", body.substr(0, 400), true, crc, 1},
        {"a whole file isn't fetched again", "/file", body, true, crc, 0},
        {"unless it isn't what it should be", "/file", std::string(1000, 'x'), true, crc, 1},
        {"an old file is replaced", "/file", "old", false, crc, 1},
        {"a server that knows no length or ranges sends all", "/plain", body.substr(0, 400), true, crc, 1},
    };
    for (const Case& row : cases) {
        FileTool::Write(path, row.local);
        const std::size_t before = Transfers();
        EXPECT_EQ(IntoFile(row.page, row.crc, row.continues), "done") << row.name;
        EXPECT_EQ(FileTool::Read(path), body) << row.name;
        EXPECT_EQ(Transfers() - before, row.transfers) << row.name;
    }
}

TEST_F(FileDownloadTest, FailuresAreReported) {
    EXPECT_EQ(IntoFile("/none", 0, false), "failed");
    EXPECT_EQ(IntoFile("/file", 77, false), "failed");

    const auto intoMemory = [this](const std::string& page, std::uint32_t crc) {
        return Outcome(FileTool::Download(
            server.Url(page), [this](const FileTool::Bytes& bytes) { told += "done " + std::to_string(bytes.size()); },
            [this](std::string_view code) { told += code; }, crc, {}));
    };
    EXPECT_EQ(intoMemory("/file", HashTool::CreateOrivCRC(body)), "done 1000");
    EXPECT_EQ(intoMemory("/file", 77), "(02)");
    EXPECT_EQ(intoMemory("/none", 0), "(02)");

    // However steadily the bytes arrive, a limit holds for all of them together.
    server.Serve("/long", {.body = body, .pause = std::chrono::minutes(1)});
    for (const DownloadLimit limit : {DownloadLimit{.bytes = 400}, DownloadLimit{.seconds = 1}}) {
        const auto fail = [this](std::string_view code) { told += code; };
        EXPECT_EQ(Outcome(FileTool::Download(server.Url("/long"), nullptr, fail, limit)), "(02)");
    }

    server.Serve("/silent", {.body = body, .delay = std::chrono::minutes(1)});
    const int usual = std::exchange(engine::WebRequest::longestSilence, 1);
    EXPECT_EQ(intoMemory("/silent", 0), "(02)");
    server.Serve("/slow", {.body = body, .pausePerByte = std::chrono::milliseconds(50)});
    EXPECT_EQ(intoMemory("/slow", 0), "(02)");
    engine::WebRequest::longestSilence = usual;
}

TEST_F(FileDownloadTest, AMisbehavingServerGivesTheRightFileOrAFailure) {
    using Page = engine::LoopbackServer::Page;
    const Page pages[] = {
        {.body = body, .headers = {{"Content-Length", "99999999999999999999"}}, .saysLength = false},
        {.body = body, .headers = {{"Content-Length", "-5"}}, .saysLength = false},
        {.body = body, .headers = {{"Content-Length", "5"}}, .saysLength = false},
        {.body = body, .headers = {{"Content-Length", "many"}}, .saysLength = false},
        {.status = 206, .body = body, .headers = {{"Content-Range", "bytes 7-1006/2000"}}},
        {.status = 206, .body = body, .headers = {{"Content-Range", "everything"}}},
        {.status = 206, .body = body},
        {.status = 416, .body = "no"},
        {.status = 500, .body = body},
        {.status = 302, .headers = {{"Location", "/liar"}}},
        {.body = body, .cutAfter = 500},
        {.body = ""},
    };
    const std::uint32_t crc = HashTool::CreateOrivCRC(body);
    for (const Page& page : pages) {
        server.Serve("/liar", page);
        for (const std::string& local : {std::string(), body.substr(0, 400), body + "x"}) {
            SCOPED_TRACE(testing::Message()
                         << page.status << (page.headers.empty() ? "" : page.headers[0].second) << local.size());
            FileTool::Write(path, local);
            const std::string outcome = IntoFile("/liar", crc, true);
            EXPECT_TRUE(outcome == "failed" || (outcome == "done" && FileTool::Read(path) == body)) << outcome;
        }
    }
    for (const char* address : {"", "no address", "ftp://x", "http://", "http://[", "http://127.0.0.1:99999/"}) {
        EXPECT_EQ(Outcome(FileTool::Download(
                      address, path, [] {}, [this] { told += "failed"; }, 0u, {}, true)),
                  "failed")
            << address;
    }
}

TEST_F(FileDownloadTest, AnAbortCallsNoCallback) {
    server.Serve("/slow", {.body = body, .pause = std::chrono::seconds(20)});
    FileTool::isDownloadAbort = true;
    EXPECT_EQ(IntoFile("/slow", 0, false), "");
    FileTool::isDownloadAbort = false;
}

TEST_F(FileDownloadTest, ReportsMissingFiles) {
    FileTool::Write(path, body.substr(0, 400));
    EXPECT_EQ(Outcome(FileTool::GetDownloadResourceLengthLeft(server.Url("/file"), path,
                                                              [this](std::uint64_t total, std::uint64_t left) {
                                                                  told = std::to_string(left) + " of " +
                                                                         std::to_string(total);
                                                              },
                                                              {})),
              "600 of 1000");
}

TEST_F(FileDownloadTest, ScriptsYieldDownloadsAndExtractions) {
    FileTool::Write(folder / "from/a.txt", "packed");
    ZipTool::ZipDirectory(folder / "from", folder / "a.zip", 6);
    server.Serve("/a.zip", {.body = *FileTool::Read(folder / "a.zip")});
    engine::LuaEnvironment scripts;
    scripts.Global()->Set("site", server.Url(""));
    scripts.Global()->Set("folder", folder / "");
    const Value script = scripts
                             .DoString(R"(
        log = ''
        local function note(text) return function() log = log .. text end end
        return function()
            coroutine.yield(Game.FileTool.Download(site .. '/a.zip', folder .. 'b.zip', note('saved '), note('? ')))
            local unzip = Game.ZipTool.UnZipByCoroutine(folder .. 'b.zip', folder .. 'to', '', note('unpacked '))
            coroutine.yield(unzip)
            coroutine.yield(Game.FileTool.Download(site .. '/file', function(bytes) log = log .. #bytes end))
            coroutine.yield(Game.FileTool.Download(site .. '/file', note('? '), note(' bad crc'), 1))
            coroutine.yield(unzip)
            log = 'ran twice'
        end)")
                             .at(0);
    Outcome(Convert<engine::Routine>::Unbox(script));
    EXPECT_EQ(scripts.Global()->Get<std::string>("log"), "saved unpacked 1000 bad crc");
    EXPECT_EQ(FileTool::Read(folder / "to/a.txt"), "packed");
}

}  // namespace
}  // namespace rail
