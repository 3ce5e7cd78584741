#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/ui/text/text_layout.h"

namespace rail::ui {

// Inserts up to 15 line feeds so that no line starts with closing punctuation or ends with an opening bracket or quote.
// Each one moves the rest of the text, so `layOut` is called again after each.
std::string CheckPunctuationAtLineStart(std::string_view content,
                                        const std::function<engine::TextLayout(std::string_view text)>& layOut);

}  // namespace rail::ui
