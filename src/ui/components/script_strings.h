#pragma once

#include <string>
#include <string_view>

#include "engine/math/color.h"
#include "ui/support/string_utility.h"

// How components read the strings that scripts and tables pass.
namespace rail::ui {

// Returns transparent black for anything that isn't a web colour.
inline engine::Color ParseColor(std::string_view text) {
    return engine::Color::ParseHtml(text).value_or(engine::Color::clear);
}

inline engine::Color WithAlpha(engine::Color color, float alpha) { return {color.r, color.g, color.b, alpha}; }

// Tables write a line break as a backslash and an "n".
inline std::string UnescapeLineBreaks(std::string_view text) { return StringUtility::Replace(text, "\\n", "\n"); }

}  // namespace rail::ui
