#pragma once

#include <string_view>

namespace rail::train {

// Where a controller puts its current event, and that event's record, on the blackboard of the player's train.
struct EventKeys {
    std::string_view event, row;
};

inline constexpr EventKeys levelEventKeys{.event = "CurrEvent", .row = "CurrBaseEventCA"};
inline constexpr EventKeys needleEventKeys{.event = "NeedleEvent", .row = "NeedleEventCA"};

}  // namespace rail::train
