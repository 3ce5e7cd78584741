#pragma once

#include <optional>

#include "engine/math/vector.h"

namespace rail::battle {

// Conversions between the battle's cameras. Both return nothing in a battle without cameras.
std::optional<engine::Vector3> ScreenToInterface(engine::Vector3 onScreen);
// The point at depth 0 of the battlefield that is drawn behind a point of the interface.
std::optional<engine::Vector3> InterfaceToBattlefield(engine::Vector3 onInterface);

}  // namespace rail::battle
