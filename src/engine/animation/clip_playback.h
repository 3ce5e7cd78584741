#pragma once

#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/animation/animation_clip.h"

namespace rail {
class Field;
}

namespace rail::engine {

class GameObject;

// A clip bound to an object. It resolves the animated members once, then writes them on each sample.
class ClipPlayback {
public:
    ClipPlayback() = default;
    ClipPlayback(GameObject& root, Shared<AnimationClip> clip);

    const Shared<AnimationClip>& Clip() const { return _clip; }
    float Length() const { return _length; }
    // Applies the clip at `time`. Past the end it holds or loops, depending on the clip.
    void Show(double time) const;
    // Fires the events in [from, to), once per loop.
    void CallEvents(double from, double to) const;

private:
    struct Part {
        const Field* field;  // a vector or colour component; null for the whole member
        std::size_t track;
    };
    struct Member {
        Ref<Object> object;
        const Field* field;
        std::vector<Part> parts;  // written together: Euler angles don't round-trip one at a time
    };

    void Bind(GameObject& root, std::size_t track);

    Ref<GameObject> _root;
    Shared<AnimationClip> _clip;
    std::vector<Member> _members;
    float _length = 0;
};

}  // namespace rail::engine
