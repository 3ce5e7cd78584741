#pragma once

namespace rail::battle {

enum class SkillVideoHold {
    None,
    Due,   // a video has started in bullet time, and will stop the battle at the end of the current logical step
    Held,  // a video has stopped the battle
};

// Skill videos and pause effects both stop the battle with `OEF::isEffectPause`. A pause effect that ends clears that
// flag only if no video has stopped the battle.
inline SkillVideoHold skillVideoHold = SkillVideoHold::None;

}  // namespace rail::battle
