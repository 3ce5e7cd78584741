#pragma once

#include <cstdint>

#include "engine/math/vector.h"

namespace rail::engine {

// Chance for what is only seen or heard. Battles never draw from it: they have streams of their
// own, which a replay can repeat. Each thread has its own sequence, different in every run.
class Random {
public:
    static int Range(int min, int max);        // `max` itself never comes out, unless both are equal
    static float Range(float min, float max);  // both ends may come out
    static Vector2 InsideUnitDisc();

    static void Seed(std::uint32_t seed);  // from here on the calling thread's draws repeat
};

}  // namespace rail::engine
