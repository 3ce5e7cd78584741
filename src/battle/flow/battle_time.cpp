// How the control manager stops and slows the battle.

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/view/battle_scenery.h"
#include "battle/view/battle_screen.h"
#include "battle/view/effect_base.h"
#include "battle/weather/weather_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

namespace {

// Without a current level nothing is forbidden.
bool IsStopTimeForbidden() {
    const Level* level = Peers().levels->currentLevel;
    return level != nullptr && level->IsForbidStopTime();
}

template <class Action>
void ForEachLiveEffect(const Action& action) {
    for (Product* product : Peers().effectFactory->productList()) {
        // The factory's list can hold recycled products, which must not be touched, and the cast
        // leaves out those of any other class.
        auto* effect = dynamic_cast<EffectBase*>(product);
        if (effect != nullptr && !effect->isRecycled) action(*effect);
    }
}

// A factor of 1 is normal speed, and smaller ones slow the effects down.
void SetParticleSpeed(float factor) {
    if (!Peers().setting->tmpIsParticleAniBulletTime) return;
    ForEachLiveEffect([factor](EffectBase& effect) { effect.BulletTime(factor); });
}

void PauseTweens(bool isPause) {
    if (!Peers().setting->tmpIsTweenPause) return;
    // Needs either the configuration's consent or a level that forbids stopping time. The test is
    // made again on resuming, so its answer has to be the same then for the tweens to go on.
    if (Peers().config->isDotweenPause || IsStopTimeForbidden()) BattleScreen::PauseTweens(isPause);
}

void PauseScenery(bool isPause) {
    if (!Peers().setting->tmpIsParticlePause) return;
    ForEachLiveEffect([isPause](EffectBase& effect) { isPause ? effect.PauseParticle() : effect.UnpauseParticle(); });
    Peers().weather->Pause(isPause);
    // A level may have no scenery, so `bg` can be null.
    if (BattleScenery* bg = Peers().levels->bg) isPause ? bg->Pause() : bg->Play();
}

}  // namespace

void BattleControlManager::Pause(bool isPause) {
    HOT_PATCH(BattleControlManager, Pause, isPause);
    OEF& driver = OEF::Instance();
    // Others may have ended the driver's pause but not that of the views, such as a tutorial behind the pause panel.
    if (isPause ? !driver.IsSysPause() : driver.IsSysPause() || _isViewPaused) {
        // Runs only when the state changes: a second `Pause(true)` in a row leaves tweens and
        // scenery alone.
        PauseTweens(isPause);
        PauseScenery(isPause);
        _isViewPaused = isPause;
    }
    // Comes last because the test above needs the driver's previous state.
    driver.SetSysPause(isPause);
}

// Frames without a logical step don't count: frame 120 with 30 skipped steps gives 90. Outside a
// battle it is the plain frame number.
std::int32_t LogicalStep() {
    return OEF::Instance().synFrame - (Peers().control == nullptr ? 0 : Peers().control->skippedSteps());
}

void BattleControlManager::InitBulletTime() {
    const GameSetting& setting = *Peers().setting;
    _bulletTime = {};
    // The lower bound of 1 prevents a division by zero. A frame time of 0.04 and a delay of 4 give
    // 0.01.
    bulletTimeTweenTime = setting.frameTime / static_cast<float>(std::max(setting.bulletTimeDelayFrame, 1));
}

void BattleControlManager::SetBulletTimeActive(bool isOn) {
    HOT_PATCH(BattleControlManager, SetBulletTimeActive, isOn);
    // A request to switch on counts as a stop while the AI plays the cards or the level forbids
    // stopping time. Stopping is only noted here; `BulletTimeHandler` carries it out at its next
    // logical frame. Switching on again before that cancels the stop.
    _bulletTime.isStopping = !isOn || _isUseCardAI || IsStopTimeForbidden();
    if (_bulletTime.isStopping) return;
    const std::int32_t delay = std::max(Peers().setting->bulletTimeDelayFrame, 1);
    // Restarting the count while it runs would give the teams a logical step that the units don't get.
    if (!_bulletTime.isOn) _bulletTime = {.isOn = true, .isLogicalFrame = true, .frameIndex = delay};
    // With a delay of 4, effects run at a quarter of their speed, in line with one logical frame
    // in four.
    SetParticleSpeed(1.0f / static_cast<float>(delay));
}

void BattleControlManager::CardMouseDown() {
    HOT_PATCH(BattleControlManager, CardMouseDown);
    // A press in any other state is ignored.
    if (currentState == State::Fight) SetBulletTimeActive(true);
}

void BattleControlManager::BulletTimeHandler() {
    if (!_bulletTime.isOn) return;
    // With a delay of 3 the index starts at 3, so the first call makes it 4, which is a logical
    // frame, and sets it back to 1. The next two calls reach 2 and 3 and are skipped, and the
    // third reaches 4 again: one logical frame in three.
    _bulletTime.isLogicalFrame = ++_bulletTime.frameIndex > Peers().setting->bulletTimeDelayFrame;
    if (!_bulletTime.isLogicalFrame) return;
    _bulletTime.frameIndex = 1;
    // Reached on logical frames only, so slow motion never ends in the middle of a count.
    // `isLogicalFrame` is true at this point and stays so, because later calls return at the first
    // test.
    if (!_bulletTime.isStopping) return;
    _bulletTime.isOn = false;
    SetParticleSpeed(1);
}

}  // namespace rail::battle
