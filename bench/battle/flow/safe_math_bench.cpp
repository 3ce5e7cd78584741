/*
 * Times the arithmetic, angle and random functions of a battle, one call per iteration. In the
 * arithmetic and angle benchmarks an operand passes through DoNotOptimize before each call, so the
 * compiler can't work out the result once in advance. The two random ones pass the same arguments
 * every time.
 */
#include <benchmark/benchmark.h>

#include "battle/flow/prd_rolls.h"
#include "battle/flow/safe_math.h"

namespace rail {
namespace {

// Operations that every battle step performs thousands of times.

void SafeMultiplication(benchmark::State& state) {
    std::int64_t value_SN = 1234567;
    for (auto _ : state) {
        benchmark::DoNotOptimize(value_SN);
        benchmark::DoNotOptimize(SafeMath::Multiplication(value_SN, 9870));
    }
}
BENCHMARK(SafeMultiplication);

void SafeDivision(benchmark::State& state) {
    std::int64_t value_SN = 1234567;
    std::int64_t divisor_SN = 9870;
    for (auto _ : state) {
        benchmark::DoNotOptimize(value_SN);
        // The divisor is hidden as well as the dividend; a known constant could let the compiler
        // replace the division with cheaper instructions.
        benchmark::DoNotOptimize(divisor_SN);
        benchmark::DoNotOptimize(SafeMath::Division(value_SN, divisor_SN));
    }
}
BENCHMARK(SafeDivision);

void Sine(benchmark::State& state) {
    float angle = 217.3f;
    for (auto _ : state) {
        benchmark::DoNotOptimize(angle);
        benchmark::DoNotOptimize(SafeMath::GetSinSN(angle));
    }
}
BENCHMARK(Sine);

void Direction(benchmark::State& state) {
    std::int64_t x_SN = 123456;
    for (auto _ : state) {
        benchmark::DoNotOptimize(x_SN);
        benchmark::DoNotOptimize(SafeMath::GetRotationSNByXZ(x_SN, 345678));
    }
}
BENCHMARK(Direction);

void RandomDraw(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(SafeMath::RandomSN(SRandom::RandomType::battle));
}
BENCHMARK(RandomDraw);

void PrdRoll(benchmark::State& state) {
    // One object serves the whole run, so any state it keeps from one roll carries over to the
    // next.
    PrdRolls rolls;
    for (auto _ : state) benchmark::DoNotOptimize(rolls.Roll(2500, 24000123));
}
BENCHMARK(PrdRoll);

}  // namespace
}  // namespace rail
