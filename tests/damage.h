#pragma once

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <random>
#include <string>
#include <string_view>

namespace rail {

// Generates corrupted copies of input data: truncated, bit-flipped, or with wrong numbers. They are the same on every
// run unless the environment variable DAMAGE_SEED selects another seed.
class Damage {
public:
    explicit Damage(std::string_view whole) : _whole(whole), _random(Seed()) {}

    std::string Next() {
        std::string bytes = _whole;
        for (int changes = Below(3) + 1; changes > 0 && !bytes.empty(); --changes) Change(bytes);
        return bytes;
    }

    static std::uint32_t Seed() {
        const char* given = std::getenv("DAMAGE_SEED");
        return given == nullptr ? 1 : static_cast<std::uint32_t>(std::atoi(given));
    }
    // For loops with a generator of their own: a different seed for each round and each DAMAGE_SEED.
    static std::uint32_t Seed(std::uint32_t round) { return (Seed() - 1) * 100'003 + round; }

private:
    int Below(std::size_t end) { return static_cast<int>(_random() % end); }

    void Change(std::string& bytes) {
        const auto place = static_cast<std::size_t>(Below(bytes.size()));
        const auto length = static_cast<std::size_t>(Below(std::min<std::size_t>(bytes.size() - place, 64)) + 1);
        switch (Below(6)) {
            case 0: bytes.resize(place); break;
            case 1: bytes[place] ^= static_cast<char>(1 << Below(8)); break;
            case 2: bytes.erase(place, length); break;
            case 3: bytes.insert(place, bytes, static_cast<std::size_t>(Below(bytes.size())), length); break;
            case 4: bytes[place] = hostileCharacters[static_cast<std::size_t>(Below(hostileCharacters.size()))]; break;
            default: {
                constexpr std::int32_t numbers[] = {-1, 0, 1, 0x7FFFFFFF, -0x7FFFFFFF - 1, 0x00FFFFFF, 0x10000};
                const std::int32_t number = numbers[Below(std::size(numbers))];
                std::memcpy(bytes.data() + place, &number, std::min(sizeof(number), bytes.size() - place));
            }
        }
    }

    static constexpr std::string_view hostileCharacters{"<>&;=\"'/\\\0\xff\n-9", 14};
    std::string _whole;
    std::mt19937 _random;
};

}  // namespace rail
