#pragma once

#include <cstdint>

namespace rail::vj {

// The game's random numbers outside battles. Each thread has a generator of its own.
class Random {
public:
    static void Seed(std::uint64_t seed);  // of this thread's generator, which otherwise starts at random

    static double Range();  // in [0, 1)
    // Returns a number in [min, max), or `min` if both are equal. Throws if `min` is greater.
    static std::int32_t Range(std::int32_t min, std::int32_t max);
    static float Range(float min, float max);               // rounding may yield `max`
    static std::int32_t Binomial(std::int32_t n, float p);  // successes in n trials with probability p
};

}  // namespace rail::vj

namespace rail::as3r {

// The scripts' name for it. They share the game's generator.
using vj::Random;

}  // namespace rail::as3r
