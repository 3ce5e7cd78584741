#pragma once

#include <cstdint>

namespace rail {

class CBus;

namespace battle {

enum class BattleViews : std::uint8_t { None, Shown };

// Registers new managers for one battle and binds `Peers`. The bus's `InitParams` comes next; its next `Clear` destroys
// them again.
void RegBattle(CBus& bus, BattleViews views);

// Seeds the random streams, creates the level and sets up the player's side, all from the replay manager's record.
// The level's `StartBattle` comes next.
void LoadBattle();

}  // namespace battle

}  // namespace rail
