#pragma once

namespace rail::engine {

// For the `hideFlags` of what the program makes by itself: no scene file keeps it, no editor shows it.
inline constexpr int dontSave = 52;
inline constexpr int hideAndDontSave = 61;

}  // namespace rail::engine
