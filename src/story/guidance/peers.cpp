/*
 * Finds the guidance manager on the bus and the battle screen through the battle's peers, where a
 * screen manager of another type counts as none.
 */
#include "story/guidance/peers.h"

#include "battle/flow/battle_peers.h"
#include "battle/view/screen/battle_ui_manager.h"
#include "core/bus/cbus.h"
#include "story/guidance/guildance_manager.h"

namespace rail::story {

GuildanceManager& Guidances() { return CBus::Instance().Get<GuildanceManager>(); }

battle::BattleUI* FindBattleUI() {
    const auto* manager = dynamic_cast<const battle::BattleUIManager*>(battle::Peers().screen);
    return manager == nullptr ? nullptr : manager->battleUI();
}

}  // namespace rail::story
