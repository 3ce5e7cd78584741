#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace rail {

// Maps hashes to positions in an external array of entries. Not a template, so all maps share its code.
class HashIndex {
public:
    static constexpr std::uint32_t none = 0xFFFF'FFFF;

    // Fibonacci hashing: `std::hash` is the identity for integers, and the multiplication spreads consecutive ones.
    static std::uint32_t Mix(std::size_t hash) {
        return static_cast<std::uint32_t>(hash * 0x9E37'79B9'7F4A'7C15u >> 32);
    }

    bool IsEmpty() const { return _count == 0; }
    // Returns the position of the matching entry, or `none`.
    template <class Matches>
    std::uint32_t Find(std::uint32_t hash, Matches matches) const {
        if (_slots.empty()) return none;
        for (std::size_t at = Home(hash);; at = (at + 1) & _mask) {
            const Slot slot = _slots[at];
            if (slot.position == none) return none;
            if (slot.hash == hash && matches(slot.position)) return slot.position;
        }
    }

    void Reserve(std::size_t count);
    void Add(std::uint32_t hash, std::uint32_t position);
    void Remove(std::uint32_t hash, std::uint32_t position);  // the entry must exist
    void Clear();                                             // keeps the capacity

private:
    struct Slot {
        std::uint32_t hash = 0;
        std::uint32_t position = none;
    };

    std::size_t Home(std::uint32_t hash) const { return hash >> _shift; }
    void Place(Slot slot);

    std::vector<Slot> _slots;  // size is a power of two, load factor at most 3/4
    std::size_t _mask = 0;
    int _shift = 0;
    std::size_t _count = 0;
};

}  // namespace rail
