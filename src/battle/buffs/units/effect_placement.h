#pragma once

// Where the kinds that play a single effect put it. Lasting buffs place their own by `BuffSustain::SetEffect`.

#include "battle/buffs/buff_sustain.h"

namespace rail::battle {

// The usual rule: the x offset follows the unit's facing only at its hit point.
EffectPlace TurnedAtHitPoint(EffectPlace place, const Unit& unit);

// Gives the effect to the unit and places it, with the offsets as they are. The caller starts it.
void PlaceOnUnit(EffectBase& effect, Unit& unit, const EffectPlace& place);

}  // namespace rail::battle
