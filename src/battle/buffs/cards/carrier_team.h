#pragma once

#include "battle/buffs/buff_carrier.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"

namespace rail::battle {

// The team that a unit or card belongs to, or the team itself. Null for a carrier on neither side.
inline TeamData* FindCarrierTeam(const BuffCarrier& carrier) {
    return Peers().control->GetTeamData(carrier.GetTeamNO());
}

// The card instance that carries a buff. Null for another carrier, for none, and once the card has been banished.
inline CardProperty* FindCarrierCard(BuffCarrier* carrier) {
    CardProperty* instance = carrier == nullptr ? nullptr : carrier->AsCard();
    return instance == nullptr || instance->card() == nullptr ? nullptr : instance;
}

}  // namespace rail::battle
