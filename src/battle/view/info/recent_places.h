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
    // How far the place is from the nearest of them, in sizes of a number: two are readable side by side from 1 on.
    float RoomAt(engine::Vector2 place) const {
        float room = 1;
        for (const Entry& other : _entries) {
            constexpr std::int32_t lifeInSteps = 40;
            constexpr engine::Vector2 size{1.6f, 0.5f};  // in metres
            if (OEF::Instance().currentFrame - other.step > lifeInSteps) continue;
            const engine::Vector2 distance = place - other.place;
            room = std::min(room, std::max(std::abs(distance.x) / size.x, std::abs(distance.y) / size.y));
        }
        return room;
    }
    void Add(engine::Vector2 place) {
        _entries[_next] = {place, OEF::Instance().currentFrame};
        _next = (_next + 1) % _entries.size();
    }

private:
    struct Entry {
        engine::Vector2 place;
        std::int32_t step = -1000;
    };

    std::array<Entry, 24> _entries;  // the oldest makes way for a new one
    std::size_t _next = 0;
};

}  // namespace rail::battle
