/*
 * Times reading a signed list of installed files, and looking one file up in it. Installation
 * writes the list and the version file to the device folder of a headless app, signed with a key
 * made for the run. The benchmarks then read them through InstalledFiles.
 */
#include <benchmark/benchmark.h>

#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/installed_files.h"
#include "engine/testing/headless_app.h"
#include "tests/packaged_key.h"
#include "tests/signing_key.h"

namespace rail {
namespace {

// An installed version with the given number of files.
struct Installation {
    explicit Installation(std::int64_t count) {
        std::map<std::string, std::string> digests;
        // Groups the names by hundreds: i = 12345 gives Asset/123/12345.asset, the name that
        // FindInstalledFile asks for.
        for (int i = 0; i < count; ++i) digests[Format("Asset/{0}/{1}.asset", i / 100, i)] = std::string(64, 'a');
        const std::string list = SignedFiles::Write("JP/Android/1.0.1/files.txt", digests);
        const std::string device = engine::Application::Get().persistentDataPath;
        FileTool::Write(device + "/patch.files", publisher.Sign(list) + list);
        FileTool::Write(device + "/Version.cfg", "1.0.0\n1.0.0\n1.0.1\n");
    }

    // The constructor's body needs the app's folder and the publisher, and key takes the
    // publisher's public half, so publisher must stay declared before key.
    const engine::HeadlessApp app;
    const SigningKey publisher;
    const PackagedKey key{publisher.Public()};
};

// Each start does this once.
void ReadInstalledList(benchmark::State& state) {
    const Installation installation(state.range(0));
    for (auto _ : state) {
        if (InstalledFiles().Installed().patch == nullptr) state.SkipWithError("the list is refused");
    }
}
BENCHMARK(ReadInstalledList)->Arg(5'000)->Arg(50'000)->Unit(benchmark::kMillisecond);

void FindInstalledFile(benchmark::State& state) {
    const Installation installation(50'000);
    InstalledFiles files;
    for (auto _ : state) benchmark::DoNotOptimize(files.CheckFile("Asset/123/12345.asset"));
}
BENCHMARK(FindInstalledFile);

}  // namespace
}  // namespace rail
