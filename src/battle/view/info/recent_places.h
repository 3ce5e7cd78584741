#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "core/frame/oef.h"
#include "engine/math/vector.h"

namespace rail::battle {

// Where numbers have lately appeared, so that the next one can keep clear of them.
class RecentPlaces {
public:
    // How far the place is from the nearest of them, in sizes of the new number: it is readable from 1 on.
    float RoomAt(engine::Vector2 place, float scale) const {
        float room = 1;
        for (const Entry& other : _entries) {
            constexpr engine::Vector2 size{1.6f, 0.5f};  // in metres
            if (OEF::Instance().currentFrame > other.lastStep) continue;
            const engine::Vector2 distance = place - other.place;
            room = std::min(room, std::max(std::abs(distance.x) / size.x, std::abs(distance.y) / size.y) / scale);
        }
        return room;
    }
    void Add(engine::Vector2 place, std::int32_t steps) {
        _entries[_next] = {place, OEF::Instance().currentFrame + steps};
        _next = (_next + 1) % _entries.size();
    }

private:
    struct Entry {
        engine::Vector2 place;
        std::int32_t lastStep = -1;
    };

    std::array<Entry, 24> _entries;  // the oldest makes way for a new one
    std::size_t _next = 0;
};

}  // namespace rail::battle
