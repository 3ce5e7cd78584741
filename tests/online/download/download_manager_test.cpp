/*
 * Runs the download manager against local servers and checks the files it saves, the failures it
 * reports and the requests it makes. A target records the size and checksum of the bytes it
 * expects, while the server is told separately what to send, so a mismatch is made by serving
 * something else. The usual path is to create targets, start the manager, wait until it stops
 * executing, read its results and dispose it. The manager is shared until it is disposed, so a
 * test has to dispose one before it can get a fresh one. The last tests cover planning and chains
 * without any transfer.
 */
#include "online/download/download_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/net/web_request.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/loopback_server.h"
#include "online/download/download_plan.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"
#include "tests/child_process.h"
#include "tests/online/download_helpers.h"

namespace rail::online {
namespace {

using engine::LoopbackServer;
using testing::ElementsAre;
using testing::HasSubstr;
using namespace std::chrono_literals;

class Downloads : public testing::Test {
protected:
    // Points downloads at the loopback server; tests that use another server replace this address
    // after construction.
    Downloads() { HotfixSetting::Instance().serverPatch = server.Url("/"); }

    std::string Saved(const std::string& name) const { return HotfixSetting::Instance().localPatchPath_l.Str() + name; }

    // Registers the file in the description and builds its target from the same bytes. An archive
    // is saved to the patch folder itself and unpacked there, while another file gets its own
    // name: "a.jab" of version 1.0.10 is fetched from "1.0.10/a.jab".
    DownloadTarget Target(const std::string& name, const std::string& bytes, const std::string& version = "1.0.1") {
        const std::uint32_t crc = HashTool::CreateOrivCRC(bytes);
        desc->files.Set(name, {.path = name, .crc = crc, .size = static_cast<std::int32_t>(bytes.size())});
        return DownloadInfo::Create({.url = version + "/" + name,
                                     .version = version,
                                     .downloadPath = temp / (version + name),
                                     .savePath = Saved(IsArchivePath(name) ? "" : name),
                                     .size = static_cast<std::int64_t>(bytes.size()),
                                     .crcCheckCode = crc,
                                     .decompression = IsArchivePath(name)});
    }

    Shared<DownloadManager> Start(const DownloadTargets& targets, DownloadSettings settings = {.retryInterval = 0}) {
        const Shared<DownloadManager> manager = DownloadManager::GetInstance(settings);
        manager->InitDownloadTargets(targets, desc.Get());
        manager->StartDownload(nullptr, nullptr);
        return manager;
    }

    // Returns the first failure, or an empty string.
    std::string Download(const DownloadTargets& targets, DownloadSettings settings = {.retryInterval = 0}) {
        const Shared<DownloadManager> manager = Start(targets, settings);
        EXPECT_TRUE(Eventually([&] { return !manager->Executing(); }));
        // The totals and the first failure are read before Dispose, while the manager still holds
        // the results of this run.
        totals = manager->Totals();
        const auto failure = manager->FirstFailed();
        manager->Dispose();
        return failure ? failure->Desc : "";
    }

    WithoutDownloadPauses pace;
    LoopbackServer server;
    engine::TempFolder temp;
    engine::HeadlessApp app;
    Shared<VO_hotfixDesc> desc = MakeShared<VO_hotfixDesc>();
    DownloadTotals totals;
};

TEST_F(Downloads, FetchFilesAndArchivesFromAnOrdinaryWebServer) {
    const engine::TempFolder site;
    const std::map<std::string, std::string> files = {
        {"empty", ""},
        {"名字 with spaces", "small"},
        {"large", RandomBytes(3'000'000)},
        {"all.jab", PackJab({.files = {{.path = "Asset/a.asset", .bytes = "packed"}}})},
    };
    DownloadTargets targets;
    for (const auto& [name, bytes] : files) {
        FileTool::Write(site / "1.0.1/" + name, bytes);
        targets.push_back(Target(name, bytes));
    }
    const auto web = ServerProcess::WebServer(site.path);
    HotfixSetting::Instance().serverPatch = "http://" + web.Address() + "/";

    EXPECT_EQ(Download(targets), "");
    for (const auto& [name, bytes] : files) {
        // Archives are left out here because they are unpacked; the asset inside is checked below.
        EXPECT_TRUE(IsArchivePath(name) || FileTool::Read(Saved(name)) == bytes) << name;
    }
    EXPECT_EQ(FileTool::Read(Saved("Asset/a.asset")), "packed");
    EXPECT_EQ(totals.DownloadedCount, 4);
    EXPECT_EQ(totals.DownloadedSize, totals.TotalSize);
    // Neither partial downloads nor the unpacked archive may stay in the temporary folder.
    EXPECT_TRUE(std::filesystem::is_empty(temp.path));
}

TEST_F(Downloads, KeepTheOldFileWhenEveryAttemptFails) {
    // Lets the stalled case fail after 150 ms instead of waiting out its 20 s pause.
    Downloader::HeartBeatTimeoutMS = 150;
    const std::string bytes = RandomBytes(100'000);
    struct Case {
        const char* name;
        LoopbackServer::Page page;
        const char* state;
    };
    // A cut is noticed as a network failure only if the server announced a length; otherwise it
    // looks like a normal end and just the size gives it away. The wrong bytes have the right
    // length, so only the checksum can tell.
    const Case cases[] = {
        {"not found", {.status = 404}, "WebException"},
        {"server error", {.status = 500, .body = bytes}, "WebException"},
        {"cut connection", {.body = bytes, .cutAfter = 50'000}, "NetworkConnectFailed"},
        {"cut without a length", {.body = bytes, .saysLength = false, .cutAfter = 50'000}, "FileSizeNotMatch"},
        {"stall", {.body = bytes, .pause = 20s}, "DownloadStreamTimeout"},
        {"too short", {.body = bytes.substr(1)}, "FileSizeNotMatch"},
        {"too long", {.body = bytes + bytes}, "FileSizeNotMatch"},
        {"wrong bytes", {.body = RandomBytes(bytes.size(), 2)}, "CheckCodeNotMatch"},
    };
    FileTool::Write(Saved("file"), "old");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        server.Serve("/1.0.1/file", c.page);
        // The server counts requests across all cases, so each case looks at the difference. It
        // must be 3, which shows that `retry` is the number of attempts and not of extra ones.
        const std::size_t earlier = server.Requests().size();
        EXPECT_THAT(Download({Target("file", bytes)}, {.retry = 3, .retryInterval = 0}),
                    AllOf(HasSubstr("AllRetryFail - 全部重试用完:"), HasSubstr(c.state)));
        EXPECT_EQ(server.Requests().size() - earlier, 3u);
        EXPECT_EQ(FileTool::Read(Saved("file")), "old");
        EXPECT_TRUE(std::filesystem::is_empty(temp.path));
    }
}

TEST_F(Downloads, FailSoonIfTheServerNeverAnswers) {
    server.Serve("/1.0.1/file", {.body = "bytes", .delay = 60s});
    Downloader::HeartBeatTimeoutMS = 100;
    // The limit on silence must end each attempt, as the timeout of 600 is far too long to do so.
    // The old value is put back at the end because the setting is static.
    const int usual = std::exchange(engine::WebRequest::longestSilence, 1);
    EXPECT_THAT(Download({Target("file", "bytes")}, {.retry = 5, .retryInterval = 0, .timeout = 600}),
                HasSubstr("NetworkConnectTimeout"));
    EXPECT_EQ(server.Requests().size(), 5u);

    const std::string bytes(1000, 'x');
    // A byte every 50 ms stays within the heartbeat limit of 100 ms, but the 1000 bytes would take
    // 50 s. Such a trickle must fail too.
    server.Serve("/1.0.1/file", {.body = bytes, .pausePerByte = 50ms});
    EXPECT_THAT(Download({Target("file", bytes)}, {.retry = 1, .timeout = 600}), HasSubstr("AllRetryFail"));
    engine::WebRequest::longestSilence = usual;
}

TEST_F(Downloads, FailWhenTheDiskIsFull) {
    const std::string bytes = RandomBytes(100'000);
    server.Serve("/1.0.1/file", {.body = bytes});
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit drops, to half the file's size; keeping the hard limit allows it to be
    // raised again.
    const rlimit small{.rlim_cur = 50'000, .rlim_max = before.rlim_max};
    // Exceeding the limit raises SIGXFSZ, which ends the process by default. Once it is ignored,
    // the write fails with an error that the downloader can report.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const std::string failure = Download({Target("file", bytes)});
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    // The limit covers standard output as well if that goes to a file, so a failed write there may
    // have left the stream's error flag set.
    std::clearerr(stdout);

    EXPECT_THAT(failure, HasSubstr("can't write"));
    EXPECT_FALSE(std::filesystem::exists(Saved("file")));
}

TEST_F(Downloads, RefuseAServerWithAnUntrustedCertificate) {
    const engine::TempFolder keys;
    ASSERT_TRUE(ChildProcess({"openssl", "req", "-x509", "-newkey", "ed25519", "-nodes", "-subj", "/CN=127.0.0.1",
                              "-keyout", keys / "key", "-out", keys / "cert"})
                    .Succeeds());
    // The certificate is self-signed, so no known authority vouches for it.
    const ServerProcess impostor(
        {"openssl", "s_server", "-www", "-key", keys / "key", "-cert", keys / "cert", "-accept"});
    HotfixSetting::Instance().serverPatch = "https://" + impostor.Address() + "/";
    EXPECT_THAT(Download({Target("file", "bytes")}), HasSubstr("certificate"));
}

TEST_F(Downloads, GoOnWithTheOtherFilesAfterAFailure) {
    server.Serve("/1.0.1/good", {.body = "a longer file"});
    // Nothing is served for "bad", and with one thread the same worker has to carry on with
    // "good".
    EXPECT_NE(Download({Target("bad", "short"), Target("good", "a longer file")}, {.retry = 1, .threadNum = 1}), "");
    EXPECT_EQ(FileTool::Read(Saved("good")), "a longer file");
}

TEST_F(Downloads, CountAFileOnceThatStartsOver) {
    const std::string bytes = RandomBytes(1000);
    server.Serve("/1.0.1/file", {.body = RandomBytes(1000, 2)});
    // The first answer has the right size but the wrong bytes, so all 1000 bytes arrive before the
    // checksum fails. This hook then swaps in the right page for the second attempt. The total
    // must end at 1000, not 2000.
    BDHUManager::Instance()->RegisterCSharpPatchs("Downloader", "onDownloadStateFail1", [&](Object*, const Value&) {
        server.Serve("/1.0.1/file", {.body = bytes, .pause = 10ms});
    });
    EXPECT_EQ(Download({Target("file", bytes)}), "");
    EXPECT_EQ(server.Requests().size(), 2u);
    EXPECT_EQ(totals.DownloadedCount, 1);
    EXPECT_EQ(totals.DownloadedSize, 1000);
}

TEST_F(Downloads, OfANewManagerSurviveTheWorkersOfADisposedOne) {
    const std::string bytes = RandomBytes(200'000);
    for (int round = 0; round < 10; ++round) {
        server.Serve("/1.0.1/file", {.body = bytes, .pause = 60s});
        const Shared<DownloadManager> stalled = Start({Target("file", bytes)});
        // Waits until some bytes have arrived, so that the old worker is in the middle of the file
        // when its manager is disposed.
        ASSERT_TRUE(Eventually([&] { return stalled->Totals().DownloadedSize > 0; }));
        stalled->Dispose();

        server.Serve("/1.0.1/file", {.body = bytes});
        // The new download uses the same paths as the stalled one. With a single attempt, any
        // interference from the old worker fails the test instead of being hidden by a retry.
        ASSERT_EQ(Download({Target("file", bytes)}, {.retry = 1}), "");
        ASSERT_TRUE(FileTool::Read(Saved("file")) == bytes);
        // Without this, the next round could find the file of this round and prove nothing.
        FileTool::DeleteFile(Saved("file"));
    }
}

TEST_F(Downloads, StayCanceledUntilDisposed) {
    server.Serve("/1.0.1/file", {.body = "bytes", .delay = 60s});
    const Shared<DownloadManager> manager =
        Start({Target("file", "bytes"), Target("next", "more bytes")}, {.threadNum = 1});
    ASSERT_TRUE(Eventually([&] { return server.Requests().size() == 1; }));
    manager->Cancel();
    ASSERT_TRUE(Eventually([&] { return !manager->Executing() && manager->RunningChildThreaderCount() == 0; }));
    EXPECT_EQ(manager->Downloaders()[0]->State(), DownloadState::Canceled);

    // Starting a canceled manager again must finish without a request, so the count stays at 1.
    manager->StartDownload(nullptr, nullptr);
    ASSERT_TRUE(Eventually([&] { return !manager->Executing(); }));
    EXPECT_EQ(server.Requests().size(), 1u);
    EXPECT_EQ(DownloadManager::GetInstance({}), manager);
    manager->Dispose();
    EXPECT_NE(DownloadManager::GetInstance({}), manager);
}

TEST_F(Downloads, ArePlannedAsChainsWithoutWhatIsInPlace) {
    FileTool::Write(Saved("current"), "same");
    FileTool::Write(Saved("replacing"), "same");
    // This file is in place just like "current", but it is kept because it belongs to b.jab, which
    // is also planned. It follows that archive in the chain, so its own version is written last.
    const DownloadTarget replacing = Target("replacing", "same");
    replacing->OriginPackUrl = "1.0.0/b.jab";
    const DownloadTargets heads =
        PlanDownloads({Target("loose", "1"), Target("current", "same"), replacing, Target("a.jab", "12", "1.0.10"),
                       Target("a.jab", "12345", "1.0.9"), Target("b.jab", "1", "1.0.0")},
                      desc.Get());

    std::vector<std::string> chains;
    for (const DownloadTarget& head : heads) {
        chains.emplace_back();
        for (auto link = head; link != nullptr; link = link->FirstPatch()) chains.back() += link->url.Str() + " ";
    }
    // Versions compare as numbers, so 1.0.9 precedes 1.0.10, although text order would reverse
    // them. "current" is gone, and the archive chains come before the loose file.
    EXPECT_THAT(chains, ElementsAre("1.0.0/b.jab 1.0.1/replacing ", "1.0.9/a.jab 1.0.10/a.jab ", "1.0.1/loose "));
}

TEST_F(Downloads, MayBePrunedByAPatch) {
    BDHUManager::Instance()->RegisterCSharpPatchs("HotfixSetting", "beforePrunePatchFile",
                                                  [&](Object*, const Value& list) {
                                                      // Clears the second entry, "b", so the plan must
                                                      // skip the empty place and keep only "a".
                                                      if (auto* items = list.GetCollection()) items->Set(1, {});
                                                      BDHUManager::Instance()->SetBreakFlag();
                                                  });
    const DownloadTargets heads = PlanDownloads({Target("a", "1"), Target("b", "1")}, desc.Get());
    ASSERT_EQ(heads.size(), 1u);
    EXPECT_EQ(heads[0]->fileName, "a");
    EXPECT_TRUE(HotfixSetting::Instance().verificationFileInfoList.empty());
}

TEST(DownloadInfo, AChainCountsUpToItsFirstMissingFileAndMayBeVeryLong) {
    const auto create = [] {
        return DownloadInfo::Create(
            {.url = "a/1.0.5/ui/main.ab", .version = "1.0.5", .downloadPath = "t", .savePath = "s", .size = 2});
    };
    const DownloadTarget head = create();
    EXPECT_EQ(head->FileName(), "ui/main.ab");
    DownloadInfo* tail = head.get();
    // The head exists already, so the loop ends with 200,000 links of size 2, or 400,000 in total.
    // Only the third link is marked as missing: the count stops at 2, although later links are
    // marked as downloaded. At this length, code that recursed once per link could exhaust the
    // stack, also when the chain is destroyed.
    for (int i = 1; i < 200'000; ++i) {
        tail->SetDownloaded(i != 3);
        tail->SetPatch(create());
        tail = tail->FirstPatch().get();
    }
    EXPECT_EQ(head->TotalSize(), 400'000);
    EXPECT_EQ(head->DownloadedCount(), 2);
    EXPECT_FALSE(head->AllDownloaded());
}

}  // namespace
}  // namespace rail::online
