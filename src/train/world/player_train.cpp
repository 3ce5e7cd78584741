#include "train/world/player_train.h"

namespace rail::train {

// The journey has no trains yet.
engine::SplineFollower* FrontCoachFollower() { return nullptr; }
float PlayerTrainSpeed() { return 0; }
std::int32_t DisplayedTrainIndex() { return 0; }
void FaceMapCamera(engine::Transform&) {}

}  // namespace rail::train
