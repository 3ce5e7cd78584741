/*
 * Checks downloads against a local server: from creation through Resume to a final status, after
 * lost connections and across runs of the app. Downloads wait until Resume is called, write below
 * the persistent data folder and are listed in a record file, from which a later run takes up what
 * is unfinished. The tests shape the server's replies with cuts, pauses and delays, and wait for a
 * status or progress before they go on.
 */
#include "engine/net/background_download.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "base/error/exception.h"
#include "engine/net/web_request.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "tests/engine/net/wait_until.h"

namespace rail::engine {
namespace {

using namespace std::chrono_literals;
using Status = BackgroundDownload::Status;

TEST(BackgroundDownload, DownloadsManyFilesIntoThePersistentFolder) {
    const HeadlessApp app;
    LoopbackServer server;
    BackgroundDownloads& downloads = BackgroundDownloads::Get();
    std::vector<std::shared_ptr<BackgroundDownload>> all;
    for (int i = 0; i < 20; ++i) {
        const std::string name = "/" + std::to_string(i);
        server.Serve(name, {.body = "file " + name});
        all.push_back(downloads.Create(server.Url(name), "Temp/new" + name));
    }
    EXPECT_EQ(all[0]->GetStatus(), Status::Waiting);
    for (const auto& download : all) download->Resume();
    ASSERT_TRUE(WaitUntil(
        [&] { return std::ranges::all_of(all, [](const auto& each) { return each->GetStatus() == Status::Done; }); }));
    EXPECT_EQ(Files::Read(Application::Get().persistentDataPath + "/Temp/new/19"), "file /19");
    EXPECT_EQ(all[19]->Progress(), 1);

    const auto missing = downloads.Create(server.Url("/none"), "none");
    missing->Resume();
    ASSERT_TRUE(WaitUntil([&] { return missing->GetStatus() == Status::Failed; }));
    EXPECT_EQ(missing->Error(), "the server responded with status 404");
    // The path would climb out of the persistent folder, so Create itself throws, before anything
    // is requested.
    EXPECT_THROW(downloads.Create(server.Url("/1"), "Temp/../../etc"), ArgumentException);

    // Nothing is expected to listen on port 1, so this fails while connecting and not with a
    // status from a server.
    const auto refused = downloads.Create("http://127.0.0.1:1/1", "refused");
    refused->Resume();
    ASSERT_TRUE(WaitUntil([&] { return refused->GetStatus() == Status::Failed; }));
    EXPECT_NE(refused->Error().find("connect"), std::string::npos) << refused->Error();
}

// As when a phone changes its network.
TEST(BackgroundDownload, ConnectsAgainWhileThatBringsMore) {
    const HeadlessApp app;
    LoopbackServer server;
    // The limit is shared by all requests; a short one makes the silent server count as lost soon,
    // long before its pause of 60 seconds ends.
    const int usual = std::exchange(WebRequest::longestSilence, 1);
    server.Serve("/cut", {.body = "abcdefgh", .cutAfter = 3});
    server.Serve("/silent", {.body = "ab", .pause = 60s});
    const auto cut = BackgroundDownloads::Get().Create(server.Url("/cut"), "cut");
    const auto silent = BackgroundDownloads::Get().Create(server.Url("/silent"), "silent");
    cut->Resume();
    ASSERT_TRUE(WaitUntil([&] { return cut->GetStatus() == Status::Done; }));
    EXPECT_EQ(Files::Read(Application::Get().persistentDataPath + "/cut"), "abcdefgh");

    silent->Resume();
    ASSERT_TRUE(WaitUntil([&] { return silent->Progress() == 0.5f; }));
    // Half of the body has arrived. The next attempt gets nothing before the limit, and an attempt
    // without any new bytes ends the download instead of starting another.
    server.Serve("/silent", {.body = "ab", .delay = 60s});
    ASSERT_TRUE(WaitUntil([&] { return silent->GetStatus() == Status::Failed; }));
    // The cut download needs three requests, for "abc", "def" and "gh"; the silent one needs two.
    EXPECT_EQ(server.Requests().size(), 5u);
    WebRequest::longestSilence = usual;
}

TEST(BackgroundDownload, ResumesInTheNextRunUnlessDisposed) {
    const TempFolder folder;
    LoopbackServer server;
    server.Serve("/a", {.body = std::string(500, 'a') + std::string(500, 'b'), .pause = 60s});
    // Each call plays one run of the app, which ends with the lambda. The folder and the server
    // outlive the runs, and the path has to be set before the downloads are used, so that every
    // run finds the same record.
    const auto run = [&](const auto& work) {
        const HeadlessApp app;
        Application::Get().persistentDataPath = folder.path;
        work(BackgroundDownloads::Get());
    };
    run([&](BackgroundDownloads& downloads) {
        const auto download = downloads.Create(server.Url("/a"), "a");
        // Never resumed, but it has to be recorded as well: the next run expects two unfinished
        // downloads.
        downloads.Create(server.Url("/b"), "b");
        download->Resume();
        ASSERT_TRUE(WaitUntil([&] { return download->Progress() == 0.5f; }));
    });
    // Replaces the reply that stalls halfway, so the second run can finish.
    server.Serve("/a", {.body = std::string(500, 'a') + std::string(500, 'b')});
    run([&](BackgroundDownloads& downloads) {
        const auto left = downloads.TakeUnfinished();
        ASSERT_EQ(left.size(), 2u);
        left[0]->Resume();
        left[1]->Dispose();
        ASSERT_TRUE(WaitUntil([&] { return left[0]->GetStatus() == Status::Done; }));
        // The two halves differ, so a part that was written twice or at the wrong place would show
        // up here.
        EXPECT_EQ(Files::Read(folder / "a"), std::string(500, 'a') + std::string(500, 'b'));
        // Only the missing half may be requested, starting after the 500 bytes already stored.
        EXPECT_NE(server.Requests().back().head.find("Range: bytes=500-"), std::string::npos);
    });
    run([&](BackgroundDownloads& downloads) {
        EXPECT_TRUE(downloads.TakeUnfinished().empty());
        // One download is done and the other disposed, so no entry is left and the record file
        // itself has to be gone.
        EXPECT_FALSE(std::filesystem::exists(folder / std::string(BackgroundDownloads::recordFile)));
    });
}

TEST(BackgroundDownload, ADamagedRecordFailsAndTheOthersGoOn) {
    const TempFolder folder;
    LoopbackServer server;
    server.Serve("/a", {.body = "abc"});
    std::string record;
    for (int i = 0; i < 9; ++i) {
        // Writes one entry per line, the address and the target path separated by a tab, with an
        // unusable address in the sixth.
        record += "+" + (i == 5 ? "damaged" : server.Url("/a")) + "\t" + std::to_string(i) + "\n";
    }
    // The record has to exist before TakeUnfinished looks for it in the folder.
    Files::Write(folder / std::string(BackgroundDownloads::recordFile), record);
    const HeadlessApp app;
    Application::Get().persistentDataPath = folder.path;
    const auto left = BackgroundDownloads::Get().TakeUnfinished();
    for (const auto& download : left) download->Resume();
    ASSERT_TRUE(WaitUntil([&] {
        return std::ranges::all_of(left, [](const auto& each) {
            // The damaged entry is still returned and fails on its own, without stopping those
            // before or after it.
            return each->GetStatus() == (each->url == "damaged" ? Status::Failed : Status::Done);
        });
    }));
}

}  // namespace
}  // namespace rail::engine
