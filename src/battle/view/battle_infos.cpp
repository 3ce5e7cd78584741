#include "battle/view/battle_infos.h"

#include "engine/platform/player_prefs.h"

namespace rail::battle {

bool BattleInfos::AreNumbersShown() const {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    return preferences == nullptr || preferences->GetInt("damageFigue") == 0;
}

}  // namespace rail::battle
