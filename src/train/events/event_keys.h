#pragma once

#include <string_view>

namespace rail::train {

// Where a controller puts its current event, and that event's record, on the blackboard of the player's train.
struct EventKeys {
    std::string_view event, row;
    std::string_view report;  // true once the scripts have heard of the event
};

inline constexpr EventKeys levelEventKeys{
    .event = "CurrEvent", .row = "CurrBaseEventCA", .report = "IsCurrEventReported"};
inline constexpr EventKeys needleEventKeys{
    .event = "NeedleEvent", .row = "NeedleEventCA", .report = "IsNeedleEventReported"};

}  // namespace rail::train
