#include "engine/animation/animation_clip.h"

#include <algorithm>

namespace rail::engine {

void AnimationClip::SetCurve(std::string_view path, const Class* type, std::string_view member,
                             const AnimationCurve& curve) {
    std::erase_if(tracks, [&](const Track& track) {
        return track.path.View() == path && track.type == type && track.member.View() == member;
    });
    if (!curve.Keys().empty()) tracks.push_back({.path = path, .type = type, .member = member, .curve = curve});
}

float AnimationClip::Length() const {
    float length = end;
    for (const Track& track : tracks) {
        if (!track.curve.Keys().empty()) length = std::max(length, track.curve.Keys().back().time);
    }
    for (const AnimationEvent& event : events) length = std::max(length, event.time);
    return length;
}

}  // namespace rail::engine
