/*
 * Finds or makes the scene nodes that floating displays hang from, hands out boss displays, and
 * reads and writes the player's preferences. The nodes are cached in the screen's own fields,
 * while the preference functions are static and need no screen. The writers skip quietly when
 * there is no preference store.
 */
#include "battle/view/battle_screen.h"

#include <utility>

#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/info/boss_status.h"
#include "core/lua/lua_manager.h"
#include "engine/platform/player_prefs.h"
#include "engine/scene/game_object.h"
#include "engine/tween/tweens.h"

namespace rail::battle {

namespace {

// A filled `area` is returned at once, so the scene is searched only on first use. For "DmgNumber"
// and "NA", it looks for the root, then for the child under it, and creates whichever is absent.
// The number and combo areas share that root, so either may be asked for first.
engine::Transform& SceneArea(Ref<engine::Transform>& area, std::string_view rootName, std::string_view childName = {}) {
    if (area) return *area;
    engine::GameObject* root = engine::GameObject::Find(Format("/{0}", rootName));
    if (root == nullptr) root = &engine::GameObject::Create(rootName);
    engine::Transform* node = childName.empty() ? &root->GetTransform() : root->GetTransform().Find(childName);
    if (node == nullptr) node = &engine::GameObject::Create(childName, root->GetTransform()).GetTransform();
    area = node;
    return *node;
}

}  // namespace

engine::Transform& BattleScreen::hpBarArea() { return SceneArea(_hpBarArea, "HpBar"); }

engine::Transform& BattleScreen::battleInfoAreaNA() { return SceneArea(_battleInfoAreaNA, "DmgNumber", "NA"); }

engine::Transform& BattleScreen::battleInfoAreaComboNumber() {
    return SceneArea(_battleInfoAreaComboNumber, "DmgNumber", "Combo");
}

engine::Transform& BattleScreen::BattleTagArea() { return SceneArea(_battleTagArea, "BattleTag"); }

BossStatus* BattleScreen::ClaimBossStatus() {
    for (const Ref<BossStatus>& display : bossStatusList) {
        // The exchange tests and claims in one go: a free display gives false and becomes used, a
        // used one gives true and stays so.
        if (display && !std::exchange(display->isUsed, true)) return display.Get();
    }
    return nullptr;
}

void BattleScreen::PauseTweens(bool isPause) {
    if (engine::Tweens* tweens = engine::Tweens::Find()) isPause ? tweens->PauseAll() : tweens->PlayAll();
}

void BattleScreen::StoreCardAIChoice(bool isOn) {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    // `GetPid` may be unset, so it is tested before the call. Its result starts the key, which
    // keeps a separate choice for each id.
    if (preferences == nullptr || !Peers().lua->GetPid) return;
    preferences->SetInt(Peers().lua->GetPid().Str() + "CardAIOn", isOn ? 1 : 0);
}

bool BattleScreen::IsDiscardTipSwitchedOff() {
    // Only a stored 1 switches the tip off.
    return Peers().lua->GetPid && engine::PlayerPrefs::Get().GetInt(Peers().lua->GetPid().Str() + "DiscardState") == 1;
}

bool BattleScreen::AreSkillVideosSkipped() {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    return preferences != nullptr && preferences->GetInt("battleVideo") == 1;
}

void BattleScreen::StoreWeather(std::int32_t id, bool isSecond) {
    engine::PlayerPrefs* preferences = engine::Service<engine::PlayerPrefs>::Find();
    // Two keys, so that storing the second weather leaves the first intact.
    if (preferences != nullptr) preferences->SetInt(isSecond ? "secondWeather" : "weather", id);
}

}  // namespace rail::battle
