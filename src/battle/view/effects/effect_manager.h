#pragma once

#include <string_view>

#include "battle/view/effect_base.h"
#include "data/framework/manager_base.h"

namespace rail::battle {

// Holds the pause effect that a script has registered, so that a new scene never starts paused.
class EffectManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "EffectManager";

    void InitParams() override;
    void Clear() override;

    void RegPauseEffect(EffectBase* effect);  // recycles the one that it held; null is allowed

private:
    Ref<EffectBase> _currentEffectPause;
};

}  // namespace rail::battle
