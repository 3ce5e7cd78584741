#pragma once

#include "base/text/string.h"
#include "engine/render/renderer.h"

namespace rail::engine {

// A label in the world, outside any canvas, with its middle at its object.
class TextMesh final : public Renderer {
public:
    Bounds LocalBounds() const override { return {}; }

    String text = "";
    Color color = Color::white;
    float characterSize = 1;  // the font's size in world units
};

}  // namespace rail::engine
