// The effects that shake the camera, the screen or a unit, and their manager.

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/registry/class_builder.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/shake_manager.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/platform/player_prefs.h"
#include "records/role_shake_effect_ca.h"
#include "records/shake_effect_base_ca.h"
#include "records/shake_effect_pre_frame_ca.h"
#include "records/shake_effect_pre_frame_fvo.h"

namespace rail::battle {

using Enum_Common::Axis;

namespace {

// A missing setting reads as 0, which leaves shakes on. It is read when a shake registers, so
// switching it off doesn't stop one that is already running.
bool AreShakesSwitchedOff() { return engine::PlayerPrefs::Get().GetInt("shakeFigue") != 0; }

template <class Shake>
void RecycleShakeIn(Ref<Shake>& slot) {
    // The slot is emptied before the shake is recycled, because recycling calls back into Unreg,
    // which goes through the same slots.
    if (Shake* shake = std::exchange(slot, nullptr).Get()) shake->Recycle();
}

}  // namespace

// A triangle wave on one axis, whose peak falls with each oscillation.
class ShakeEffectBase : public ProductOf<ShakeEffectBaseCA, EffectBase> {
public:
    // The present offset, positive or negative, which the manager hands out through GetShake.
    double shake = 0;
    double shakeMax = 0;  // the peak of this oscillation

private:
    void RecyclePrivate() override {
        HOT_PATCH(ShakeEffectBase, RecyclePrivate);
        if (_shakeManager) _shakeManager->Unreg(*this);
        EffectBase::RecyclePrivate();
    }

    void ExcutePrivate() override {
        HOT_PATCH(ShakeEffectBase, ExcutePrivate);
        shake = 0;
        // The wave is reset before it registers, since from then on the manager reads shake for
        // the offset and shakeMax to compare it with newcomers.
        shakeMax = ca().amplitude;
        _stepsPlayed = 0;
        _shakeManager = _cbus->Find<ShakeManager>();
        // A time below 1 means no oscillation at all. It must not get as far as UpdatePrivate,
        // which divides by it.
        if (ca().time < 1 || !_shakeManager || !_shakeManager->Reg(*this, false)) OnEnd();
    }

    // One oscillation takes four quarters: up to the peak, back through rest to the opposite peak,
    // and to rest again. With a duration of 2, a time of 2 and an amplitude of 10, steps 1 to 8
    // give 5, 10, 5, 0, -5, -10, -5, 0. The second oscillation has a peak of 10 * (2 - 1) / 2 = 5,
    // and step 16 ends the effect at rest.
    void UpdatePrivate() override {
        HOT_PATCH(ShakeEffectBase, UpdatePrivate);
        EffectBase::UpdatePrivate();
        if (isEnd()) return;
        const std::int64_t quarter = std::max(ca().duration, 1);  // steps from rest to a peak
        // The increment belongs to the first declarator, which is complete before the second one
        // reads the counter, so both use the new step.
        const std::int64_t done = ++_stepsPlayed / (4 * quarter), step = _stepsPlayed % (4 * quarter);
        const std::int64_t height = step <= quarter       ? step
                                    : step <= 3 * quarter ? 2 * quarter - step
                                                          : step - 4 * quarter;
        shakeMax = ca().amplitude * static_cast<double>(ca().time - done) / ca().time;
        shake = shakeMax * static_cast<double>(height) / static_cast<double>(quarter);
        if (done >= ca().time) OnEnd();
    }

    Ref<ShakeManager> _shakeManager;
    std::int64_t _stepsPlayed = 0;
};

// Plays a list of offsets, one for each step.
class ShakeEffectPreFrame : public ProductOf<ShakeEffectPreFrameCA, EffectBase> {
public:
    double OffsetOn(Axis axis) const {
        // Nothing is shown before the first step, and with an empty list _shown gets to 1 while
        // there is no item to read.
        if (_shown == 0 || _shown > ca().shakeList.size()) return 0;
        const ShakeEffectPreFrameFVO& item = ca().shakeList[_shown - 1];
        return axis == Axis::x ? item.shakeX : axis == Axis::y ? item.shakeY : axis == Axis::z ? item.shakeZ : 0;
    }

private:
    void RecyclePrivate() override {
        HOT_PATCH(ShakeEffectPreFrame, RecyclePrivate);
        if (_shakeManager) _shakeManager->Unreg(*this);
        EffectBase::RecyclePrivate();
    }

    void ExcutePrivate() override {
        HOT_PATCH(ShakeEffectPreFrame, ExcutePrivate);
        _shown = 0;
        _shakeManager = _cbus->Find<ShakeManager>();
        if (!_shakeManager || !_shakeManager->Reg(*this)) OnEnd();
    }

    void UpdatePrivate() override {
        HOT_PATCH(ShakeEffectPreFrame, UpdatePrivate);
        // The step that shows the last item also ends the effect: of three items, the third is
        // reached and OnEnd called in the same step. An empty list ends on its first step.
        if (++_shown >= ca().shakeList.size()) OnEnd();
    }

    Ref<ShakeManager> _shakeManager;
    std::size_t _shown = 0;  // how many items have been played
};

// Pushes a unit's view the way of the blow, and lets it come back.
class RoleShakeEffect : public ProductOf<RoleShakeEffectCA, RoleShake> {
    void InitParams() override {
        HOT_PATCH(RoleShakeEffect, InitParams);
        EffectBase::InitParams();
        xOffSet = 0;
        // The record gives the default push, and SetParams can replace it afterwards.
        SetParams(ca().duration, static_cast<float>(ca().xPerFrame));
    }

    void RecyclePrivate() override {
        HOT_PATCH(RoleShakeEffect, RecyclePrivate);
        if (Unit* owner = GetOwner()) owner->RemoveRoleShakeEffect(this);
        EffectBase::RecyclePrivate();
    }

    // Also starts the push again from rest, even in the middle of one. A half shorter than one
    // step counts as one.
    void SetParams(std::int32_t halfPeriod, float strength) override {
        RoleShake::SetParams(halfPeriod, strength);
        _duration = std::max(halfPeriod, 1);
        _stepsPlayed = 0;
    }

    void UpdatePrivate() override {
        HOT_PATCH(RoleShakeEffect, UpdatePrivate);
        // Rises by one a step to _duration and falls back. With a _duration of 3 the steps give 1,
        // 2, 3, 2, 1, 0, and the 0 in step 6 ends it. At an xPerFrame of 0.5 the view is pushed
        // out by at most 1.5.
        const std::int64_t out = _duration - std::abs(_duration - ++_stepsPlayed);
        // The limit at 0 comes before the sign is applied, so the view never goes to the side
        // opposite to direction, not even with a negative xPerFrame.
        xOffSet = std::max(static_cast<float>(out) * xPerFrame, 0.0f) * static_cast<float>(Sign(direction));
        if (out <= 0) OnEnd();
    }

    std::int64_t _duration = 1;  // of each half
    std::int64_t _stepsPlayed = 0;
};

// The manager

void ShakeManager::Clear() {
    HOT_PATCH(ShakeManager, Clear);
    ManagerBase::Clear();
    ClearAllShake();
}

// Returns whether the wave got its axis. On false nothing refers to it, and ShakeEffectBase then
// ends itself.
bool ShakeManager::Reg(ShakeEffectBase& shake, bool isForceOverride) {
    HOT_PATCH(ShakeManager, Reg, shake, isForceOverride);
    const ShakeEffectBaseCA& record = shake.ca();
    if (AreShakesSwitchedOff() || !record.axis.IsMember()) return false;
    // Lists that move the same target make way, as the two kinds don't add up. This comes before
    // the comparison of strength, so it also holds for a wave that is then refused.
    if (record.isEnvShake) RecycleShakeIn(_currentShakePreFrame);
    if (record.isUIShake) RecycleShakeIn(_currentUIShakePreFrame);
    Ref<ShakeEffectBase>& slot = _currentShake.at(static_cast<std::size_t>(record.axis.Number()));
    // The newcomer's full amplitude is measured against the peak that the running wave has fallen
    // to. A wave of amplitude 10 in the second of two oscillations has a peak of 5, so 6 displaces
    // it and 5 doesn't.
    if (slot && !isForceOverride && record.amplitude <= std::abs(slot->shakeMax)) return false;
    RecycleShakeIn(slot);
    slot = shake;
    return true;
}

bool ShakeManager::Reg(ShakeEffectPreFrame& shake) {
    HOT_PATCH(ShakeManager, Reg, shake);
    if (AreShakesSwitchedOff()) return false;
    // GetShake asks the waves first, so one left on an axis would hide this list there. They go
    // whatever target they move.
    for (Ref<ShakeEffectBase>& wave : _currentShake) RecycleShakeIn(wave);
    // A list that moves neither target is accepted and plays to its end, but holds no slot, so no
    // offset is read from it.
    if (!shake.ca().isEnvShake && !shake.ca().isUIShake) return true;
    // One that moves both only takes the scene's slot.
    Ref<ShakeEffectPreFrame>& slot = shake.ca().isEnvShake ? _currentShakePreFrame : _currentUIShakePreFrame;
    RecycleShakeIn(slot);
    slot = shake;
    return true;
}

// Compares identity, so a displaced shake that unregisters while it is being recycled can't remove
// its successor.
void ShakeManager::Unreg(const ShakeEffectBase& shake) {
    for (Ref<ShakeEffectBase>& slot : _currentShake) {
        if (slot.Get() == &shake) slot = nullptr;
    }
}

void ShakeManager::Unreg(const ShakeEffectPreFrame& shake) {
    for (Ref<ShakeEffectPreFrame>* slot : {&_currentShakePreFrame, &_currentUIShakePreFrame}) {
        if (slot->Get() == &shake) *slot = nullptr;
    }
}

// The shakes themselves aren't told. They may go on stepping, but their offsets are no longer
// read, and their later Unreg finds nothing.
void ShakeManager::ClearAllShake() {
    HOT_PATCH(ShakeManager, ClearAllShake);
    _currentShake = {};
    _currentShakePreFrame = _currentUIShakePreFrame = nullptr;
}

double ShakeManager::GetShake(Axis axis, bool isUIShake) const {
    if (const ShakeEffectBase* wave = WaveOn(axis)) return wave->shake;
    const Ref<ShakeEffectPreFrame>& listed = isUIShake ? _currentUIShakePreFrame : _currentShakePreFrame;
    return listed ? listed->OffsetOn(axis) : 0;
}

// A wave on the axis answers from its record. Without one, a list in the scene's slot counts for
// every axis, even where its offset is 0.
bool ShakeManager::IsEnvShake(Axis axis) const {
    const ShakeEffectBase* wave = WaveOn(axis);
    return wave != nullptr ? wave->ca().isEnvShake : static_cast<bool>(_currentShakePreFrame);
}

bool ShakeManager::IsUIShake(Axis axis) const {
    const ShakeEffectBase* wave = WaveOn(axis);
    return wave != nullptr ? wave->ca().isUIShake : static_cast<bool>(_currentUIShakePreFrame);
}

// An axis outside the array gives null, and a negative one becomes a huge index and fails the same
// test.
ShakeEffectBase* ShakeManager::WaveOn(Axis axis) const {
    const auto index = static_cast<std::size_t>(axis);
    return index < _currentShake.size() ? _currentShake[index].Get() : nullptr;
}

// Reg and Unreg are overloaded, so a cast has to pick each version. The three queries go through
// lambdas, which take the axis as Named<Axis> and pass it on as a plain Axis.
void DescribeShakes(ClassRegistry& classes) {
    classes.Add<ShakeEffectBase, EffectBase>("ShakeEffectBase")
        .ReadOnlyField("shake", &ShakeEffectBase::shake)
        .ReadOnlyField("shakeMax", &ShakeEffectBase::shakeMax);
    classes.Add<RoleShake, EffectBase>("RoleShake")
        .ReadOnlyField("xOffSet", &RoleShake::xOffSet)
        .ReadOnlyField("xPerFrame", &RoleShake::xPerFrame)
        .Method("SetParams", &RoleShake::SetParams);
    AddProducts<ShakeEffectPreFrame, RoleShakeEffect>(classes);
    classes.Add<ShakeManager, ManagerBase>("ShakeManager")
        .Method("Reg", static_cast<bool (ShakeManager::*)(ShakeEffectBase&, bool)>(&ShakeManager::Reg))
        .Method("Reg", static_cast<bool (ShakeManager::*)(ShakeEffectPreFrame&)>(&ShakeManager::Reg))
        .Method("Unreg", static_cast<void (ShakeManager::*)(const ShakeEffectBase&)>(&ShakeManager::Unreg))
        .Method("Unreg", static_cast<void (ShakeManager::*)(const ShakeEffectPreFrame&)>(&ShakeManager::Unreg))
        .Method("ClearAllShake", &ShakeManager::ClearAllShake)
        .Method(
            "GetShake", +[](ShakeManager& shakes, Named<Axis> axis, bool isUI) { return shakes.GetShake(axis, isUI); })
        .Method(
            "IsEnvShake", +[](ShakeManager& shakes, Named<Axis> axis) { return shakes.IsEnvShake(axis); })
        .Method(
            "IsUIShake", +[](ShakeManager& shakes, Named<Axis> axis) { return shakes.IsUIShake(axis); });
}

}  // namespace rail::battle
