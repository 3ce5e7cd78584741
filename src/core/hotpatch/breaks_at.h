#pragma once

#include "base/value/collection.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/patch_point.h"

namespace rail {

// A patch point with a name of its own; for a whole operation use HOT_PATCH. Returns whether the patch asks to skip
// what follows. The patch gets a single argument as it is, several as a list, and `from` if there is none.
template <class... A>
bool BreaksAt(std::string_view bdid, std::string_view point, const Object* from, const A&... arguments) {
    if (!BDHUManager::HasBDID(bdid)) [[likely]]
        return false;
    std::vector<Value> boxed{patch::Box<A>(&arguments)...};
    const Value given = boxed.empty() ? Value(from) : boxed.size() == 1 ? boxed[0] : MakeShared<ValueList>(boxed);
    return BDHUManager::Instance()->BDBreak(bdid, point, const_cast<Object*>(from), given);
}

// The result of the patch that has just asked to skip.
template <class T>
T SuppliedByPatch() {
    return patch::Unbox<T>(BDHUManager::SaveRt());
}

}  // namespace rail
