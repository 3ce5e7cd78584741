/*
 * Collects an animation's clip names in clip order; a null animation gives an empty list, and null
 * clips are passed over.
 */
#include "core/util/class_extend.h"

#include "engine/animation/animator.h"

namespace rail {

std::vector<std::string> ClassExtend::GetNames(const engine::Animation* ani) {
    std::vector<std::string> names;
    if (ani == nullptr) return names;
    for (const auto& clip : ani->clips) {
        if (clip && !clip->name.IsNullOrEmpty()) names.push_back(clip->name.Str());
    }
    return names;
}

}  // namespace rail
