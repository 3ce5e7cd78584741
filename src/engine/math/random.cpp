#include "engine/math/random.h"

#include <random>

namespace rail::engine {

namespace {

// A counter mixed by multiplications and shifts: one word of state, good enough for visuals.
struct Generator {
    std::uint64_t state;

    std::uint32_t Next() {
        state += 0x9e3779b97f4a7c15u;
        std::uint64_t mixed = state;
        mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9u;
        mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111ebu;
        return static_cast<std::uint32_t>(mixed >> 32);
    }
};

Generator& Current() {
    thread_local Generator generator{std::random_device{}() | static_cast<std::uint64_t>(std::random_device{}()) << 32};
    return generator;
}

}  // namespace

int Random::Range(int min, int max) {
    // Unsigned, so that the widest range doesn't overflow. With swapped ends it counts down from `min`.
    const bool isUpwards = max >= min;
    const std::uint32_t width = isUpwards ? static_cast<std::uint32_t>(max) - static_cast<std::uint32_t>(min)
                                          : static_cast<std::uint32_t>(min) - static_cast<std::uint32_t>(max);
    const auto step = static_cast<std::uint32_t>(static_cast<std::uint64_t>(Current().Next()) * width >> 32);
    const auto start = static_cast<std::uint32_t>(min);
    return static_cast<int>(isUpwards ? start + step : start - step);
}

float Random::Range(float min, float max) {
    constexpr std::uint32_t steps = (1u << 24) - 1;
    const float part = static_cast<float>(Current().Next() >> 8) / static_cast<float>(steps);
    return min * (1 - part) + max * part;
}

Vector2 Random::InsideUnitDisc() {
    // The square root makes the distribution uniform over the area.
    const float distance = std::sqrt(Range(0.0f, 1.0f));
    const float angle = Range(0.0f, 2 * pi);
    return {Cos(angle) * distance, Sin(angle) * distance};
}

void Random::Seed(std::uint32_t seed) { Current().state = seed; }

}  // namespace rail::engine
