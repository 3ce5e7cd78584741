/*
 * Draws random numbers from a 64-bit Mersenne Twister that each thread owns. The integer and float
 * ranges scale the fraction from `Range()`, and `Binomial` tests one fraction per trial, so they
 * all advance the same generator.
 */
#include "script/containers/random.h"

#include <random>
#include <string>

#include "base/error/exception.h"

namespace rail::vj {

namespace {

std::mt19937_64& ThreadGenerator() {
    thread_local std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

}  // namespace

void Random::Seed(std::uint64_t seed) { ThreadGenerator().seed(seed); }

// Keeps the top 53 bits, which a double holds exactly, so the largest result is 1 - 2^-53 and 1 is
// not reached.
double Random::Range() { return static_cast<double>(ThreadGenerator()() >> 11) * 0x1p-53; }

std::int32_t Random::Range(std::int32_t min, std::int32_t max) {
    if (min > max) {
        throw OutOfRangeException("A random number from " + std::to_string(min) + " to below " + std::to_string(max) +
                                  " was asked for");
    }
    // Subtracted in 64 bits, since the width can exceed 32. From 5 to 8 it is 3, and a fraction of
    // 0.9 gives 5 + 2 = 7.
    const auto width = static_cast<double>(static_cast<std::int64_t>(max) - min);
    return static_cast<std::int32_t>(min + static_cast<std::int64_t>(Range() * width));
}

float Random::Range(float min, float max) { return (max - min) * static_cast<float>(Range()) + min; }

std::int32_t Random::Binomial(std::int32_t n, float p) {
    std::int32_t hits = 0;
    for (std::int32_t i = 0; i < n; ++i) hits += Range() < p ? 1 : 0;
    return hits;
}

}  // namespace rail::vj
