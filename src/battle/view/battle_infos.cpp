/*
 * Places floating texts at a unit's position, raised by its current action offset, and reads
 * whether numbers are shown; without a preference store they are.
 */
#include "battle/view/battle_infos.h"

#include "battle/units/unit.h"
#include "engine/platform/player_prefs.h"

namespace rail::battle {

void FloatingInfo::SetPositionAt(const Unit& unit) {
    SetPositionSN(unit.x_SN, unit.y_SN + unit.PeekActionOffset().y_SN, unit.z_SN);
}

bool BattleInfos::AreNumbersShown() const {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    return preferences == nullptr || preferences->GetInt("damageFigue") == 0;
}

}  // namespace rail::battle
