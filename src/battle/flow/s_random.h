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
};

}  // namespace rail
