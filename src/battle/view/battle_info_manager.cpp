/*
 * Damage numbers are shown while the stored preference is 0; other values hide them.
 */
#include "battle/view/battle_info_manager.h"

#include "engine/platform/player_prefs.h"

namespace rail::battle {

bool BattleInfoManager::AreNumbersShown() const { return engine::PlayerPrefs::Get().GetInt("damageFigue") == 0; }

}  // namespace rail::battle
