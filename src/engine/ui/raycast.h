#pragma once

#include <vector>

#include "engine/ui/pointer_event.h"

namespace rail::engine {

// The widgets at a point of the screen, from front to back: by the order of their canvases, then
// later siblings before earlier ones. Those in groups that let pointers through are left out.
std::vector<RaycastHit> RaycastWidgets(Vector2 screen);

}  // namespace rail::engine
