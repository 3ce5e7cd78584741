#include "battle/flow/s_random.h"

#include <string>

#include "base/error/exception.h"

namespace rail {

namespace {

struct Stream {
    std::int64_t state = 1;
    bool isUsed = false;
};

constinit thread_local Stream streams[2];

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
}

std::int64_t SRandom::Next(RandomType type) {
    Stream& stream = Find(type);
    stream.isUsed = true;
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

}  // namespace rail
