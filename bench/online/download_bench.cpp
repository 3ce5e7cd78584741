/*
 * Measures downloading a patch and checking an installed one. DownloadFiles and
 * DownloadFilesWithCurl fetch the same set of files from a local web server, and remove them while
 * the timing is paused, so each round starts with nothing in place. CompareFiles and
 * LookForLostFiles work on a patch that is complete, and report an error if a file is found to be
 * changed or lost.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "base/text/format.h"
#include "core/files/hash_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/update_journal.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "online/download/download_manager.h"
#include "online/download/download_plan.h"
#include "online/hotupdate/file_comparison.h"
#include "online/hotupdate/saved_descs.h"
#include "tests/child_process.h"
#include "tests/online/download_helpers.h"

namespace rail::online {
namespace {

using engine::Files;

// Used for both the download manager and curl, so the two compete with the same number of parallel
// transfers.
constexpr int connections = 5;

// A web server with files of one size.
struct BenchSite {
    BenchSite(std::int64_t fileCount, std::int64_t fileSize) : count(fileCount), bytes(RandomBytes(fileSize)) {
        for (int i = 0; i < count; ++i) Files::Write(folder / Format("1.0.1/{0}", i), bytes, Files::Flush::Later);
    }

    const std::int64_t count;
    const std::string bytes;
    const engine::TempFolder folder;
    // Declared after the folder because it is started with the folder's path. Members are
    // destroyed in reverse, so the server goes before the folder it serves.
    const ServerProcess server = ServerProcess::WebServer(folder.path);
};

// Includes the checks and the move into place, which curl doesn't do.
void DownloadFiles(benchmark::State& state) {
    const BenchSite site(state.range(0), state.range(1));
    const WithoutDownloadPauses pace;
    const engine::HeadlessApp app;
    const engine::TempFolder temp;
    HotfixSetting& setting = HotfixSetting::Instance();
    setting.serverPatch = "http://" + site.server.Address() + "/";
    const auto desc = MakeShared<VO_hotfixDesc>();
    // The files on the site share the same bytes, so one checksum and one size serve for all of
    // them. The largest size, 64 MB, fits the 32-bit field.
    const VO_hotfixDescFileInfo file{.crc = HashTool::CreateOrivCRC(site.bytes),
                                     .size = static_cast<std::int32_t>(site.bytes.size())};
    for (auto _ : state) {
        DownloadTargets targets;
        for (int i = 0; i < site.count; ++i) {
            const std::string name = std::to_string(i);
            // The path is filled in on the stored entry, since the shared file value has none.
            desc->files.Set(name, file).path = name;
            targets.push_back(DownloadInfo::Create({.url = "1.0.1/" + name,
                                                    .version = "1.0.1",
                                                    .downloadPath = temp / name,
                                                    .savePath = String(setting.localPatchPath_l, name),
                                                    .size = file.size,
                                                    .crcCheckCode = file.crc}));
        }
        const Shared<DownloadManager> manager = DownloadManager::GetInstance({.threadNum = connections});
        manager->InitDownloadTargets(targets, desc.Get());
        manager->StartDownload(nullptr, nullptr);
        // StartDownload returns while files are still on their way, so this waits for the manager
        // to stop. That alone doesn't mean success, which is why the count is compared next.
        Eventually([&] { return !manager->Executing(); });
        if (manager->Totals().DownloadedCount != site.count) state.SkipWithError("files are missing");
        manager->Dispose();
        state.PauseTiming();
        std::filesystem::remove_all(setting.localPatchPath_l.View());
        state.ResumeTiming();
    }
}

void DownloadFilesWithCurl(benchmark::State& state) {
    const BenchSite site(state.range(0), state.range(1));
    const engine::TempFolder target;
    for (auto _ : state) {
        // curl expands the range in the address, [0-1999] for 2000 files, and puts the current
        // number in place of #1 in the output path. With --fail, an HTTP error makes curl fail
        // instead of saving the error page.
        ChildProcess curl({"curl", "--silent", "--fail", "--parallel", "--parallel-immediate", "--parallel-max",
                           std::to_string(connections), "--create-dirs", "--output", target / "files/#1",
                           Format("http://{0}/1.0.1/[0-{1}]", site.server.Address(), site.count - 1)});
        if (!curl.Succeeds()) state.SkipWithError("curl failed");
        state.PauseTiming();
        std::filesystem::remove_all(target / "files");
        state.ResumeTiming();
    }
}

void FileCountsAndSizes(benchmark::internal::Benchmark* bench) {
    // 2000 files of 4 KB show the cost per file, and 5 files of 64 MB the cost per byte. Real time
    // is used because the transfers run in other threads or processes, whose CPU time this
    // thread's clock would miss.
    bench->Args({2000, 4 << 10})->Args({5, 64 << 20})->UseRealTime()->MinTime(2)->Unit(benchmark::kMillisecond);
}

BENCHMARK(DownloadFiles)->Apply(FileCountsAndSizes);
BENCHMARK(DownloadFilesWithCurl)->Apply(FileCountsAndSizes);

// A patch with all its files in place.
struct InstalledPatch {
    explicit InstalledPatch(std::int64_t count) {
        HotfixSetting& setting = HotfixSetting::Instance();
        setting.clientPatchVersion = setting.serverPatchVersion = "1.0.1";
        PublishedVersion patch{.version = "1.0.1", .baseVersion = "1.0.0"};
        for (int i = 0; i < count; ++i) {
            // Puts 100 files in a folder: file 1234 becomes Asset/12/1234.asset. The index also
            // goes into RandomBytes, to vary the content. The reference is valid only until the
            // next emplace_back, so it isn't kept beyond this round.
            const auto& file = patch.files.emplace_back(PublishedVersion::File{
                .path = Format("Asset/{0}/{1}.asset", i / 100, i), .bytes = RandomBytes(300, i)});
            Files::Write(setting.localPatchPath_l.Str() + file.path, file.bytes, Files::Flush::Later);
        }
        // Written after the loop because it has to cover all the files. It is stored on disk as
        // the installed description and kept here for CompareFiles.
        desc = WriteHotfixDesc(patch);
        Files::Write(UpdateJournal::PathOf(DescriptionOf(patchName)), desc);
    }

    const engine::HeadlessApp app;
    std::string desc;
};

// From the description's bytes to the plan.
void CompareFiles(benchmark::State& state) {
    const InstalledPatch patch(state.range(0));
    for (auto _ : state) {
        const auto desc = VO_hotfixDesc::Deserilize("patch", VO_hotfixDesc::Uncompress(patch.desc));
        const DownloadTargets targets = FileComparison(desc.Get(), nullptr).CollectDownloadInfo();
        if (!PlanDownloads(targets, desc.Get()).empty()) state.SkipWithError("a file counts as changed");
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CompareFiles)->Arg(5'000)->Arg(50'000)->Unit(benchmark::kMillisecond);

// Each start does this once.
void LookForLostFiles(benchmark::State& state) {
    const InstalledPatch patch(state.range(0));
    for (auto _ : state) {
        if (!InstalledDescs::Read({}).FindLostFile(false).empty()) state.SkipWithError("a file counts as lost");
    }
}
BENCHMARK(LookForLostFiles)->Arg(5'000)->Arg(100'000)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::online
