/*
 * Hands the key of an animation event to Lua through the manager's `AnimatorTrigger` callback, and
 * drops it without a manager.
 */
#include "story/guides/animator_key_frame_event.h"

#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"

namespace rail::story {

void AnimatorKeyFrameEvent::TriggerGuide(const String& triggerKey) {
    HOT_PATCH(AnimatorKeyFrameEvent, TriggerGuide, triggerKey);
    if (const LuaManager* lua = LuaMgrHelper::GetMgr()) lua->AnimatorTrigger.CallIfBound(triggerKey);
}

}  // namespace rail::story
