#pragma once

#include <cstdint>

// What the world around the train reads from the journey.

namespace rail::engine {
class SplineFollower;
class Transform;
}  // namespace rail::engine

namespace rail::train {

engine::SplineFollower* FrontCoachFollower();  // null without a train
float PlayerTrainSpeed();                      // 0 without a train
std::int32_t DisplayedTrainIndex();            // its entry in the scripts' list of players

void FaceMapCamera(engine::Transform& label);  // does nothing off the train map

}  // namespace rail::train
