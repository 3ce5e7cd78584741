#pragma once

#include <vector>

#include "engine/ui/pointer_event.h"

namespace rail::engine {

// Returns the widgets at a screen point, front to back: by canvas order, then later siblings first. Skips groups that
// don't block raycasts, and what masks hide.
std::vector<RaycastHit> RaycastWidgets(Vector2 screen);

}  // namespace rail::engine
