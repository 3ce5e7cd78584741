#pragma once

#include "records/default_config_ca.h"

// What the scenes of the train share with the game around them.

namespace rail::train {

const DefaultConfigCA& DefaultConfigRecord();

// The game listens on its persistent object, except on the train map, which listens at its camera.
void EnableMainListener(bool isEnabled);

}  // namespace rail::train
