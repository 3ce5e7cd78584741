#include "battle/view/battle_screen.h"

#include "battle/flow/battle_peers.h"
#include "core/lua/lua_manager.h"
#include "engine/platform/player_prefs.h"
#include "engine/tween/tweens.h"

namespace rail::battle {

void BattleScreen::PauseTweens(bool isPause) {
    if (engine::Tweens* tweens = engine::Tweens::Find()) isPause ? tweens->PauseAll() : tweens->PlayAll();
}

void BattleScreen::StoreCardAIChoice(bool isOn) {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    if (preferences == nullptr || !Peers().lua->GetPid) return;
    preferences->SetInt(Peers().lua->GetPid().Str() + "CardAIOn", isOn ? 1 : 0);
}

bool BattleScreen::IsDiscardTipSwitchedOff() {
    return Peers().lua->GetPid && engine::PlayerPrefs::Get().GetInt(Peers().lua->GetPid().Str() + "DiscardState") == 1;
}

bool BattleScreen::AreSkillVideosSkipped() {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    return preferences != nullptr && preferences->GetInt("battleVideo") == 1;
}

void BattleScreen::StoreWeather(std::int32_t id, bool isSecond) {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    if (preferences != nullptr) preferences->SetInt(isSecond ? "secondWeather" : "weather", id);
}

}  // namespace rail::battle
