#pragma once

#include <cstdint>

namespace rail::battle {

class Unit;

// Starts an effect that belongs to `owner`, at an offset in metres. The x offset follows the owner's facing.
void StartOwnerEffect(Unit& owner, std::int32_t effectId, double offsetX, double offsetY);

}  // namespace rail::battle
