#pragma once

#include <cstdint>

namespace rail::ui {

// The axis of a scroll view.
enum class ScrollDirect : std::uint8_t { None, Horizontal, Vertical };

}  // namespace rail::ui
