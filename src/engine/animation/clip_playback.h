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

// A clip at work on an object: finds the members once, then writes them each time.
class ClipPlayback {
public:
    ClipPlayback() = default;
    ClipPlayback(GameObject& root, Shared<AnimationClip> clip);

    const Shared<AnimationClip>& Clip() const { return _clip; }
    float Length() const { return _length; }
    // Shows the moment; past the end it stays there or starts over, as the clip wants.
    void Show(float time) const;
    // Calls the events from the first time on and before the second, in every round that lies between.
    void CallEvents(float from, float to) const;

private:
    struct Part {
        const Field* field;  // of a vector or colour; null for the whole
        std::size_t track;
    };
    struct Member {
        Ref<Object> object;
        const Field* field;
        std::vector<Part> parts;  // written at once: angles read back one by one may come as others
    };

    void Bind(GameObject& root, std::size_t track);

    Ref<GameObject> _root;
    Shared<AnimationClip> _clip;
    std::vector<Member> _members;
    float _length = 0;
};

}  // namespace rail::engine
