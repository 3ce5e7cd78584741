/*
 * Compares the project's text functions with the standard library: one line built by Format,
 * snprintf and a string stream, and one number read by Parse and strtod. CountUnits has no such
 * rival and reports its throughput in bytes.
 */
#include <benchmark/benchmark.h>

#include <cstdio>
#include <sstream>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/utf16.h"

namespace rail {

namespace {

// A line of the download screen.
void FormatLine(benchmark::State& state) {
    double size = 1234.567;
    // The size grows by 1 each time, so the number to format keeps changing; the first line ends
    // in (1235.57 MB).
    for (auto _ : state) benchmark::DoNotOptimize(Format("{0} {1}/{2} ({3:0.00} MB)", "Train.ab", 3, 10, size += 1));
}
void PrintLine(benchmark::State& state) {
    double size = 1234.567;
    for (auto _ : state) {
        char line[100];
        std::snprintf(line, sizeof line, "%s %d/%d (%.2f MB)", "Train.ab", 3, 10, size += 1);
        benchmark::DoNotOptimize(std::string(line));
    }
}
void StreamLine(benchmark::State& state) {
    double size = 1234.567;
    for (auto _ : state) {
        std::ostringstream line;
        line.precision(2);
        // With fixed, the precision of 2 counts decimals; without it, it would count significant
        // digits and 1235.567 would become 1.2e+03.
        line << "Train.ab" << ' ' << 3 << '/' << 10 << " (" << std::fixed << (size += 1) << " MB)";
        benchmark::DoNotOptimize(line.str());
    }
}

void ParseNumber(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Parse<double>("1234.5678"));
}
void ParseNumberWithStrtod(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(std::strtod("1234.5678", nullptr));
}

// Whole lines are appended until the text has at least 10,000 bytes: 385 copies of the 26-byte
// plain line make 10,010.
void CountUnits(benchmark::State& state, std::string_view line) {
    std::string text;
    while (text.size() < 10'000) text += line;
    for (auto _ : state) benchmark::DoNotOptimize(utf16::Length(text));
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}

BENCHMARK(FormatLine);
BENCHMARK(PrintLine);
BENCHMARK(StreamLine);
BENCHMARK(ParseNumber);
BENCHMARK(ParseNumberWithStrtod);
BENCHMARK_CAPTURE(CountUnits, plain, "The train leaves at noon. ");
BENCHMARK_CAPTURE(CountUnits, chinese, "列车中午出发，请准时上车。");

}  // namespace

}  // namespace rail
