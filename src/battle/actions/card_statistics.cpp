/*
 * Adds one to a skill counter for the snapshot's target card, in the battle data of the current
 * player's team. A null attacker, snapshot, team or card, or an attacker outside Team1, means that
 * nothing is counted.
 */
#include "battle/actions/card_statistics.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"

namespace rail::battle {

void CountForPlayedCard(const Unit* attacker, const Snapshot* snapshot, SkillFlow counter) {
    if (attacker == nullptr || attacker->Side() != Enum_Unit::Side::Team1 || snapshot == nullptr) return;
    const TeamData* team = Peers().control->currentPlayerTeamData;
    const Card* card = snapshot->targetCard();
    if (team != nullptr && card != nullptr) team->battleData().RecordSkillInfo(card, counter, 1);
}

}  // namespace rail::battle
