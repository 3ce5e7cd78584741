/*
 * Sorts an AI controller's skills by activeFrame after the base set-up.
 */
#include "records/ai_controller_ca.h"
#include "records/ai_skill_fvo.h"

namespace rail {

void AIControllerCA::Init() {
    ControllerBaseCA::Init();
    skillList.SortBy(&AISkillFVO::activeFrame);
}

}  // namespace rail
