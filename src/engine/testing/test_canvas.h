#pragma once

#include <string_view>

#include "engine/math/rect.h"
#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"

namespace rail::engine {

// An overlay canvas named "Canvas" on an 800 × 600 screen, with an event system.
class TestCanvas {
public:
    TestCanvas();

    GameObject& Root() const { return *_root; }
    // Creates an empty widget at `place`, in pixels from its parent's lower left corner.
    GameObject& Add(std::string_view name, const Rect& place) const { return Add(name, Root(), place); }
    static GameObject& Add(std::string_view name, GameObject& parent, const Rect& place);

private:
    Ref<GameObject> _root;
};

}  // namespace rail::engine
