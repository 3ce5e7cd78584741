#pragma once

#include "battle/flow/battle_result.h"

namespace rail::battle {

class Snapshot;
class Unit;

// Adds one to a counter of the card behind an attack, if the attacker is on the player's side.
void CountForPlayedCard(const Unit* attacker, const Snapshot* snapshot, SkillFlow counter);

}  // namespace rail::battle
