#pragma once

#include <cstdint>

#include "ui/audio/sound.h"

namespace rail::battle {

using ui::Sound;

// Returns null for an id below 1, in a battle without sound, and when the sound was made too recently. An unknown
// id or a missing clip also gives null, and is logged once.
Sound* CreateSound(std::int32_t id);

}  // namespace rail::battle
