#pragma once

namespace rail::engine {

// `hideFlags` for objects created at run time, which aren't saved in scenes or shown in editors.
inline constexpr int dontSave = 52;
inline constexpr int hideAndDontSave = 61;

}  // namespace rail::engine
