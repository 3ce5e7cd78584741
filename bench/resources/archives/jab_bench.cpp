/*
 * Measures unpacking a jab archive, compressed and raw, next to zlib alone. Content makes the
 * files once, and the benchmarks share them. Both count unpacked bytes, so their rates can be
 * compared.
 */
#include <benchmark/benchmark.h>
#include <zlib.h>

#include <random>

#include "engine/platform/files.h"
#include "engine/testing/temp_folder.h"
#include "resources/archives/jab_packer.h"
#include "resources/archives/utils_jab.h"

namespace rail {
namespace {

// 200 files that compress to about half, 50 MB in total.
const JabContent& Content() {
    // Built on the first call and kept for the rest of the process. The fixed seed gives the same
    // bytes in each run.
    static const JabContent content = [] {
        JabContent made;
        std::mt19937 random(1);
        for (int i = 0; i < 200; ++i) {
            std::string bytes(1 << 18, '\0');
            // Only every second byte is random and the others stay zero, which is why the data
            // shrinks to about half.
            for (std::size_t at = 0; at < bytes.size(); at += 2) bytes[at] = static_cast<char>(random());
            made.files.push_back({.path = "ui/panel_" + std::to_string(i) + ".asset", .bytes = std::move(bytes)});
        }
        return made;
    }();
    return content;
}

std::size_t SizeOf(const JabContent& content) {
    std::size_t size = 0;
    for (const JabContent::File& file : content.files) size += file.bytes.size();
    return size;
}

void Unpack(benchmark::State& state, bool isCompressed) {
    // A copy, because the shared content is const and the flag differs between the two runs.
    JabContent content = Content();
    content.isCompressed = isCompressed;
    const engine::TempFolder folder;
    engine::Files::Write(folder / "in.jab", PackJab(content));
    for (auto _ : state) UtilsJab::Decode(folder / "in.jab", folder / "out", 1 << 16);
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * SizeOf(content)));
}
BENCHMARK_CAPTURE(Unpack, Compressed, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Unpack, Raw, false)->Unit(benchmark::kMillisecond);

// The baseline: zlib on the same bytes, without file I/O.
void ZlibAlone(benchmark::State& state) {
    std::vector<std::string> packed;
    for (const JabContent::File& file : Content().files) {
        // The worst case for the packed size. compress then replaces it with the real size, to
        // which the buffer is cut below.
        uLongf size = ::compressBound(file.bytes.size());
        std::string& stored = packed.emplace_back(size, '\0');
        ::compress(reinterpret_cast<Bytef*>(stored.data()), &size, reinterpret_cast<const Bytef*>(file.bytes.data()),
                   file.bytes.size());
        stored.resize(size);
    }
    // Has to hold the largest file from Content, so it must grow along with the size used there.
    std::string unpacked(1 << 18, '\0');
    for (auto _ : state) {
        for (const std::string& stored : packed) {
            // Goes in as the buffer's capacity and comes back as the unpacked length, so it is set
            // again for each file.
            uLongf size = unpacked.size();
            ::uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &size,
                         reinterpret_cast<const Bytef*>(stored.data()), stored.size());
            benchmark::DoNotOptimize(unpacked.data());
        }
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * SizeOf(Content())));
}
BENCHMARK(ZlibAlone)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail
