#pragma once

#include <array>

#include "battle/view/observers.h"
#include "data/framework/manager_base.h"
#include "records/enum_common.h"

namespace rail::battle {

class ShakeEffectBase;
class ShakeEffectPreFrame;

// Decides which shakes move the camera and the screen: one wave on each axis, or one list of offsets each for the scene
// and for the screen. A shake that is displaced is recycled.
class ShakeManager : public ManagerBase, public IScreenShakes {
public:
    using Axis = Enum_Common::Axis;

    void Clear() override;

    // Both refuse while the player has switched shakes off; a wave also yields to a stronger one on its axis.
    bool Reg(ShakeEffectBase& shake, bool isForceOverride);
    bool Reg(ShakeEffectPreFrame& shake);
    void Unreg(const ShakeEffectBase& shake);
    void Unreg(const ShakeEffectPreFrame& shake);
    void ClearAllShake();  // forgets them without recycling

    double GetShake(Axis axis, bool isUIShake) const override;  // of a wave, also if it doesn't move that target
    bool IsEnvShake(Axis axis) const override;
    bool IsUIShake(Axis axis) const override;

private:
    ShakeEffectBase* WaveOn(Axis axis) const;

    std::array<Ref<ShakeEffectBase>, 6> _currentShake;  // by axis
    Ref<ShakeEffectPreFrame> _currentShakePreFrame;
    Ref<ShakeEffectPreFrame> _currentUIShakePreFrame;
};

}  // namespace rail::battle
