#pragma once

#include <vector>

#include "engine/math/vector.h"
#include "engine/ui/pointer_event.h"

namespace rail {

// The widgets and colliders at a screen point, front to back. Empty without an event system.
std::vector<engine::RaycastHit> PointerHitsAt(engine::Vector2 screen);

// Whether the frontmost hit is on the layer "UI". Also true without an event system.
bool IsOverUILayer(engine::Vector2 screen);

}  // namespace rail
