#pragma once

#include "records/default_config_ca.h"

// What the scenes of the train share with the game around them.

namespace rail::train {

const DefaultConfigCA& DefaultConfigRecord();

// The audio listener on the game's persistent object. It is off on the train map, whose camera has one.
void EnableMainListener(bool isEnabled);

}  // namespace rail::train
