#pragma once

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/tween/tween.h"

namespace rail::engine {

class TextGraphic;

// Empties the label and reveals `text` character by character, keeping its tags intact.
Shared<Tween> TypeText(TextGraphic& label, const String& text, float seconds);

}  // namespace rail::engine
