#pragma once

namespace rail {

// Recomputes the settings that depend on the screen's size.
void UpdateScreenMetrics();

}  // namespace rail
