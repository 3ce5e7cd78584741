#pragma once

#include <cstdint>

namespace rail::vj {

// The game's own chance for everything outside battles. Main thread only.
class Random {
public:
    static double Range();  // from 0 to below 1
    // From `min` to below `max`, or `min` when both are equal; throws when `min` is the greater one.
    static std::int32_t Range(std::int32_t min, std::int32_t max);
    static float Range(float min, float max);               // rounding may give `max` itself
    static std::int32_t Binomial(std::int32_t n, float p);  // how many of n tries of chance p come true
};

}  // namespace rail::vj

namespace rail::as3r {

// Scripts know it by this name. No one can tell their draws from the game's.
using vj::Random;

}  // namespace rail::as3r
