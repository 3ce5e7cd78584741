#pragma once

#include <cstdint>

// What the world around the train reads from the journey.

namespace rail::engine {
class SplineFollower;
}

namespace rail::train {

engine::SplineFollower* FrontCoachFollower();  // null without a train
float PlayerTrainSpeed();                      // 0 without a train
std::int32_t DisplayedTrainIndex();            // its entry in the scripts' list of players

}  // namespace rail::train
