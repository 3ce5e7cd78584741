#pragma once

#include <cstdint>

namespace rail {

// The seeded random streams of a battle. A replay repeats a battle only if every draw that decides
// something comes from here, always in the same order. Each thread has its own streams.
class SRandom {
public:
    enum class RandomType {
        battle = 0,
        ai = 1,  // what the card AI decides: thinking must not change what its cards then do
    };

    static void Init(std::int32_t seed);               // both streams; only the low 16 bits make a difference
    static std::int64_t Next(RandomType type);         // from 0 to 9999
    static std::int64_t GetRandSeed(RandomType type);  // the stream's state; throws if it was never used

    // A third generator, for the few choices that change a battle but must not advance the two streams: the number of
    // random waves, an AI's skill delay, a shock wave's wobble. Uniform from `min` to `maxExclusive` - 1; `min` for an
    // empty range.
    static std::int32_t ExtraRange(std::int32_t min, std::int32_t maxExclusive);
};

}  // namespace rail
