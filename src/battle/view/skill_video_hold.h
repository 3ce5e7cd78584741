#pragma once

namespace rail::battle {

// In bullet time a skill video waits until all have taken their part of the step that starts it.
enum class SkillVideoHold { None, Due, Held };

// Skill videos and pause effects both stop the battle with `OEF::isEffectPause`. While a video holds it, a pause effect
// that ends leaves it alone.
inline SkillVideoHold skillVideoHold = SkillVideoHold::None;

}  // namespace rail::battle
