/*
 * Implements two small generators for battle and AI draws and a third, separate one for
 * ExtraRange. Init seeds all three on the calling thread only, so it must run on the thread that
 * plays the battle.
 */
#include "battle/flow/s_random.h"

#include <string>

#include "base/error/exception.h"

namespace rail {

namespace {

struct Stream {
    std::int64_t state = 1;
    bool isUsed = false;
};

// A thread that never calls Init still draws, starting from state 1.
constinit thread_local Stream streams[2];
constinit thread_local std::uint64_t extraState = 0;

Stream& Find(SRandom::RandomType type) {
    const auto index = static_cast<std::size_t>(type);
    if (index >= std::size(streams)) [[unlikely]] {  // scripts pass plain numbers
        throw ArgumentException("There is no random stream " + std::to_string(static_cast<int>(type)));
    }
    return streams[index];
}

}  // namespace

void SRandom::Init(std::int32_t seed) {
    for (Stream& stream : streams) stream = {.state = seed, .isUsed = true};
    // The unsigned cast keeps a negative seed from filling the upper 32 bits with ones.
    extraState = static_cast<std::uint32_t>(seed);
}

std::int64_t SRandom::Next(RandomType type) {
    Stream& stream = Find(type);
    stream.isUsed = true;
    // The mask keeps the state within 0 to 65535, even after a negative seed. From state 1 the
    // next state is 32422, which yields 2422.
    stream.state = (stream.state * 1103515245 + 12345) & 0xffff;
    return stream.state % 10000;
}

std::int64_t SRandom::GetRandSeed(RandomType type) {
    const Stream& stream = Find(type);
    if (!stream.isUsed) {
        throw MissingKeyException("Random stream " + std::to_string(static_cast<int>(type)) + " has not been seeded");
    }
    return stream.state;
}

std::int32_t SRandom::ExtraRange(std::int32_t min, std::int32_t maxExclusive) {
    // Splitmix64. Recorded battles depend on its exact values.
    std::uint64_t bits = extraState += 0x9e3779b97f4a7c15;
    bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9;
    bits = (bits ^ (bits >> 27)) * 0x94d049bb133111eb;
    bits ^= bits >> 31;
    // Checked after the state has advanced, so an empty range uses up a draw too.
    if (maxExclusive <= min) return min;
    const auto size = static_cast<std::uint64_t>(std::int64_t{maxExclusive} - min);
    return static_cast<std::int32_t>(min + static_cast<std::int64_t>(bits % size));
}

}  // namespace rail
