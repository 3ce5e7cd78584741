#include <benchmark/benchmark.h>

#include "story/plot/parse_paragraph_script.h"
#include "tests/story/plot/plot_game.h"

namespace rail::story {
namespace {

// Reads one header followed by N copies of `lines`. The fitted complexity should be linear.
void ReadStoryScript(benchmark::State& state, const char* lines) {
    const PlotGame game;
    std::string text = "[剧本]\n--文本\n甲 :: 开始\n";
    for (std::int64_t i = 0; i < state.range(0); ++i) text += lines;
    text += "[/剧本]";
    for (auto _ : state) {
        benchmark::DoNotOptimize(ParseParagraphScript::ParseText(text, "bench", ""));
        state.PauseTiming();  // or Lua would free these tables while it makes those of the next reading
        CBus::Instance().luaEnv().FullGc();
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
    state.SetComplexityN(state.range(0));
}

void ScriptSizes(benchmark::internal::Benchmark* run) {
    run->RangeMultiplier(10)->Range(100, 10'000)->Complexity()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(ReadStoryScript, commands, "--登场\n水平偏移 = 40\n--文本\n乙 :: 笑 :: 下一站就到了\n")
    ->Apply(ScriptSizes);
BENCHMARK_CAPTURE(ReadStoryScript, one_dialogue, "乙 :: 笑 :: 下一站就到了\n")->Apply(ScriptSizes);
BENCHMARK_CAPTURE(ReadStoryScript, one_extension, "voice = 30000001\n")->Apply(ScriptSizes);

}  // namespace
}  // namespace rail::story
