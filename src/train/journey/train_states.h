#pragma once

#include <cstdint>

// Scripts use these by name and by value. A value is also the state's index in its machine.
namespace rail::train {

enum class TrainState : std::int8_t {
    None,
    Stop,
    Running,
    Arrive,
    Event,  // at a route event
    AddSpeed,
    ReduceSpeed,
    Astern,  // reversing
    Rush,
    Stopping,
    Arriving,
    Eventing,  // braking for a route event
    EventFinish,
    Back,     // reversed to the start of the route
    Backing,  // braking for that
};

// The ram.
enum class StrikeState : std::int8_t { None, Ready, Start, Finish, Fail, Trigger, NoUse, NoHave };

enum class DisplayTrainState : std::int8_t { None, Stopping, Stop, Running, AddSpeed, Waiting };
enum class TrailerTrainState : std::int8_t { None, Stopping, Stop, Running, AddSpeed, Waiting };

// The animation of a route event's model.
enum class TrainEventState : std::int32_t { None, Stand, Play };

}  // namespace rail::train
