#include "battle/view/battle_sound.h"

#include "core/bus/cbus.h"
#include "ui/audio/sound_manager.h"

namespace rail::battle {

Sound* CreateSound(std::int32_t id) {
    auto* sounds = id < 1 ? nullptr : CBus::Instance().Find<ui::SoundManager>("SoundManager");
    return sounds == nullptr ? nullptr : sounds->CreateSound(id);
}

}  // namespace rail::battle
