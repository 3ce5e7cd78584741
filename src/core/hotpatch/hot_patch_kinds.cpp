#include "core/hotpatch/hot_patch_kinds.h"

#include <map>
#include <mutex>
#include <utility>

#include "base/registry/class.h"

namespace rail {

const PatchPoint& PatchPointOfKind(const Object& self, const char* operation, PatchPoint::Spelling spelling) {
    static std::mutex lock;
    static std::map<std::pair<const Class*, std::string_view>, PatchPoint> points;
    const Class& kind = self.GetClass();
    const std::lock_guard guard(lock);
    return points.try_emplace({&kind, operation}, kind.Name().data(), operation, spelling).first->second;
}

}  // namespace rail
