#pragma once

#include <algorithm>
#include <string>

#include "engine/platform/screen.h"
#include "engine/testing/pointer_script.h"
#include "engine/time/loop.h"
#include "engine/ui/gui.h"

namespace rail {

// Clicks the immediate-mode element with that text. Throws if the next frame doesn't show one.
inline void TapGui(std::string_view text) {
    engine::Loop::Get().Frame(1.0 / 60);
    const std::vector<engine::GuiElement>& shown = engine::Gui::Get().Elements();
    const auto found = std::ranges::find_if(shown, [&](const auto& element) { return element.text.View() == text; });
    if (found == shown.end()) throw Exception("nothing on the screen says " + std::string(text));
    const auto height = static_cast<float>(engine::Screen::Get().resolution.height);
    engine::PointerScript().Click({found->place.x + 5, height - found->place.y - 5});
}

}  // namespace rail
