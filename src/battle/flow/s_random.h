#pragma once

#include <cstdint>

namespace rail {

// The battle's seeded random streams. For replays to work, every draw that affects the outcome must come from here, in
// a fixed order. The streams are thread-local.
class SRandom {
public:
    enum class RandomType {
        battle = 0,
        ai = 1,  // a separate stream, so that AI decisions don't change what cards do
    };

    static void Init(std::int32_t seed);               // seeds both streams; only the low 16 bits matter
    static std::int64_t Next(RandomType type);         // 0 to 9999
    static std::int64_t GetRandSeed(RandomType type);  // the stream's state; throws if it was never used

    // A third generator, for the few choices that change a battle but must not advance the two streams: the number of
    // random waves, an AI's skill delay, a shock wave's wobble. Uniform from `min` to `maxExclusive` - 1; `min` for an
    // empty range.
    static std::int32_t ExtraRange(std::int32_t min, std::int32_t maxExclusive);
};

}  // namespace rail
