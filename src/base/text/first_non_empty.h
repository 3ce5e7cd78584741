#pragma once

#include <initializer_list>

#include "base/text/string.h"

namespace rail {

// For settings with fallbacks. Returns the last choice if all are null or empty.
inline String FirstNonEmpty(std::initializer_list<String> choices) {
    String chosen;
    for (const String& choice : choices) {
        chosen = choice;
        if (!chosen.IsNullOrEmpty()) break;
    }
    return chosen;
}

}  // namespace rail
