/*
 * Gives a train's states their common behaviour: on entry a state starts its sound and writes a
 * log line, and on leaving it stops the sound and logs again. It also holds the helpers for
 * changing speed step by step.
 */
#include "train/coaches/state_base.h"

#include <utility>

#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_order.h"
#include "engine/log/log.h"
#include "records/train_config_ca.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"

namespace rail::train {

void TrainStateBase::OnEnter() {
    if (IsPlayMusic && !_soundName.empty()) StartSound();
    Log(_logLines.enter);
}

void TrainStateBase::OnLeave() {
    // _soundLife is tested first, because _sound would not notice that its sound has been freed.
    ui::Sound* sound = std::exchange(_soundLife, nullptr) ? _sound.Get() : nullptr;
    if (sound != nullptr) sound->Stop();
    Log(_logLines.leave);
}

void TrainStateBase::StartSound() {
    const Value column = Journey.TrainCA->GetValue(_soundName);
    // A column that is empty or holds no exact factory id leaves the state silent.
    if (column.IsNull() || Convert<FactoryOrder>::Matches(column) != Fit::Exact) return;
    const std::int32_t id = Convert<FactoryOrder>::Unbox(column).id;
    try {
        ui::Sound* sound = CBus::Instance().Get<ui::SoundManager>().CreateSound(id, "");
        if (sound == nullptr) return;
        _soundLife = sound;
        _sound = sound;
        sound->SetIsLoop(_soundName != "soundStop");
        sound->Play();
    } catch (const Exception&) {
        engine::Log::Error(Format("TrainConfig{0}有问题， SoundFactory里面{1}配置有问题，检查一下...", _soundName, id));
    }
}

void TrainStateBase::Log(std::string_view line) const {
    // Keeps the name after the last colon: "rail::train::TrainRush" is logged as
    // "Dravn.TrainRush".
    const std::string type = ReadableTypeName(typeid(*this).name());
    InternalTrainManager::LogFsm(line, {"Dravn." + type.substr(type.rfind(':') + 1), _soundName});
}

float TrainStateBase::PerStep(float ratePerSecond) { return ratePerSecond * GameSetting::Instance().frameTime; }

bool AccelerateToTarget(TrainBaseCtrl& train, float amount) {
    const bool isReached = train.CurrSpeed() >= train.TargetSpeed;
    // With target 10 and amount 0.3, a speed of 9.9 becomes 10.2 and the result is false; the next
    // call sets it to 10 and returns true.
    train.SetCurrSpeed(isReached ? train.TargetSpeed : train.CurrSpeed() + amount);
    return isReached;
}

}  // namespace rail::train
