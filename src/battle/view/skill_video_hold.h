#pragma once

namespace rail::battle {

// Skill videos and pause effects both stop the battle with `OEF::isEffectPause`. While this is set the pause belongs
// to a video, and a pause effect that ends leaves it alone.
inline bool isSkillVideoHolding = false;

}  // namespace rail::battle
