#pragma once

#include <cstdint>

#include "data/framework/manager_base.h"

namespace rail {

class Sound;

// Plays music, voices and sounds.
class SoundManager : public ManagerBase {
public:
    // Ready to play; null when the sound is not to be heard now.
    virtual Sound* CreateSound(std::int32_t /*id*/, const String& /*url*/ = {}) { return nullptr; }
};

}  // namespace rail
