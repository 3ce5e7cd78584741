#pragma once

#include <cstdint>

#include "base/error/exception.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"

namespace rail::battle {

// The side that marches from wave to wave, and that all rules about "the player's team" mean. The simulation asks for
// it and never for `playerTeamNO`, which differs between the two games of an arena battle.
constexpr std::int32_t homeTeamNO = 1;

inline TeamData* FindHomeTeam() { return Peers().control->GetTeamData(homeTeamNO); }  // null once the battle is over
inline TeamData& GetHomeTeam() {
    TeamData* team = FindHomeTeam();
    if (team == nullptr) throw InvalidOperationException("The battle is over, so it has no teams");
    return *team;
}

// Whether the player at this machine has won.
inline bool IsPlayersWin(bool isHomeTeamsWin) { return isHomeTeamsWin == (Peers().replays->playerTeamNO != 2); }

}  // namespace rail::battle
