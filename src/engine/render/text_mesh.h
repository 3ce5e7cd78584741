#pragma once

#include "base/text/string.h"
#include "engine/math/color.h"
#include "engine/scene/component.h"

namespace rail::engine {

// A label in the world, outside any canvas.
class TextMesh final : public Component {
public:
    String text = "";
    Color color = Color::white;
    float characterSize = 1;
};

}  // namespace rail::engine
