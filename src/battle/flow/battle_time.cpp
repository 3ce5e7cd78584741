// How the control manager stops and slows the battle, and the wall-clock limit of online levels.

#include "base/value/conversion.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/view/background_base.h"
#include "battle/view/effect_base.h"
#include "battle/view/observers.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/time_tool.h"
#include "data/framework/factory_base.h"
#include "engine/lua/environment.h"
#include "engine/time/clock.h"
#include "engine/tween/tweens.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

namespace {

constexpr std::int32_t onlineLimitSeconds = 1800;

bool IsStopTimeForbidden() {
    const Level* level = Peers().levels->currentLevel;
    return level != nullptr && level->IsForbidStopTime();
}

template <class Action>
void ForEachLiveEffect(const Action& action) {
    for (Product* product : Peers().effectFactory->productList()) {
        auto* effect = dynamic_cast<EffectBase*>(product);
        if (effect != nullptr && !effect->isRecycled) action(*effect);
    }
}

void SetParticleSpeed(float factor) {
    if (!Peers().setting->tmpIsParticleAniBulletTime) return;
    ForEachLiveEffect([factor](EffectBase& effect) { effect.BulletTime(factor); });
}

void PauseTweens(bool isPause) {
    engine::Tweens* tweens = engine::Tweens::Find();
    if (tweens == nullptr || !Peers().setting->tmpIsTweenPause) return;
    if (!Peers().config->isDotweenPause && !IsStopTimeForbidden()) return;
    isPause ? tweens->PauseAll() : tweens->PlayAll();
}

void PauseScenery(bool isPause) {
    if (!Peers().setting->tmpIsParticlePause) return;
    ForEachLiveEffect([isPause](EffectBase& effect) { isPause ? effect.PauseParticle() : effect.UnpauseParticle(); });
    Peers().weather->Pause(isPause);
    if (BackgroundBase* bg = Peers().levels->bg) isPause ? bg->Pause() : bg->Play();
}

}  // namespace

void BattleControlManager::Pause(bool isPause) {
    HOT_PATCH(BattleControlManager, Pause, isPause);
    OEF& driver = OEF::Instance();
    if (isPause != driver.isSysPause) {
        PauseTweens(isPause);
        PauseScenery(isPause);
    }
    driver.isSysPause = isPause;
}

void BattleControlManager::InitBulletTime() {
    const GameSetting& setting = *Peers().setting;
    _bulletTime = {};
    bulletTimeTweenTime = setting.frameTime / static_cast<float>(std::max(setting.bulletTimeDelayFrame, 1));
}

void BattleControlManager::SetBulletTimeActive(bool isOn) {
    HOT_PATCH(BattleControlManager, SetBulletTimeActive, isOn);
    _bulletTime.isStopping = !isOn || _isUseCardAI || IsStopTimeForbidden();
    if (_bulletTime.isStopping) return;
    const std::int32_t delay = std::max(Peers().setting->bulletTimeDelayFrame, 1);
    // Restarting the count while it runs would give the teams a logical step that the units don't get.
    if (!_bulletTime.isOn) _bulletTime = {.isOn = true, .isLogicalFrame = true, .frameIndex = delay};
    SetParticleSpeed(1.0f / static_cast<float>(delay));
}

void BattleControlManager::CardMouseDown() {
    HOT_PATCH(BattleControlManager, CardMouseDown);
    if (currentState == State::Fight) SetBulletTimeActive(true);
}

void BattleControlManager::BulletTimeHandler() {
    if (!_bulletTime.isOn) return;
    _bulletTime.isLogicalFrame = ++_bulletTime.frameIndex > Peers().setting->bulletTimeDelayFrame;
    if (!_bulletTime.isLogicalFrame) return;
    _bulletTime.frameIndex = 1;
    if (!_bulletTime.isStopping) return;
    _bulletTime.isOn = false;
    SetParticleSpeed(1);
}

// A level's key begins with the id of the player it belongs to.
void BattleControlManager::StartOnlineClock() {
    timer = 0;
    nowTimeStamp = static_cast<std::int32_t>(TimeTool::UnixTimeStamp());
    const Shared<engine::LuaTable> globals = _cbus->luaEnv().Global();
    const Value levelKey = globals->GetInPath("PlayerData.BattleInfo.levelKey");
    if (levelKey.IsNull()) return;
    const Value uid = globals->GetInPath("PlayerData.ServerData.user_info.uid");
    const std::string key(TextOf(levelKey));
    isOnlineLevel = uid.IsNull() || key.substr(0, key.find(':')) != std::string(TextOf(uid));
}

void BattleControlManager::UpdateCantPause() {
    HOT_PATCH(BattleControlManager, UpdateCantPause);
    if (_simulator != nullptr) _simulator->OnFixedStep();
    if (!isOnlineLevel || Peers().levels->IsGameOver()) return;

    timer += engine::Clock::Get().DeltaTime();
    if (timer < onlineLimitSeconds && TimeTool::UnixTimeStamp() - nowTimeStamp < onlineLimitSeconds) return;
    isOnlineLevel = false;
    OEF::Instance().isSysPause = true;
    const auto giveUp = [levels = Ref<LevelManager>(Peers().levels)] {
        if (levels && levels->currentLevel != nullptr) levels->GameOver(false, true);
    };
    Peers().lua->OnPromptConfirmOnly("80601508", "80601498", giveUp, false, false);
}

}  // namespace rail::battle
