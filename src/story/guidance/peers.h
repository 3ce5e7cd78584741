#pragma once

// How guidances, conditions and orders reach the rest of the game.

namespace rail::battle {
class BattleUI;
}

namespace rail::story {

class GuildanceManager;

GuildanceManager& Guidances();
battle::BattleUI* FindBattleUI();  // null outside a battle, and in one without a screen

}  // namespace rail::story
