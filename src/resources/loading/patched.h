#pragma once

#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "resources/loading/key_conversion.h"

namespace rail {

// Returns whether a patch intercepted a custom patch point. For whole operations, use HOT_PATCH.
template <class T>
bool IsInterceptedByPatch(std::string_view bdid, const char* point, Object& from, const T& argument) {
    if (!PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) [[likely]]
        return false;
    BDHUManager* patches = BDHUManager::Instance();
    return patches != nullptr && patches->BDBreak(bdid, point, &from, Value(argument));
}

}  // namespace rail
