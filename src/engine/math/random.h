#pragma once

#include <cstdint>

#include "engine/math/vector.h"

namespace rail::engine {

// Random numbers for visuals and sound only. Battles use their own replayable generators. Each thread has its own
// sequence, which differs on every run.
class Random {
public:
    static int Range(int min, int max);        // `max` is exclusive, unless it equals `min`
    static float Range(float min, float max);  // both ends inclusive
    static Vector2 InsideUnitDisc();

    static void Seed(std::uint32_t seed);  // makes the calling thread's sequence repeatable
};

}  // namespace rail::engine
