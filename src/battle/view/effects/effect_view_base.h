#pragma once

#include "battle/view/effect_base.h"
#include "battle/view/sort_layer.h"
#include "resources/scenes/layer_manager.h"

namespace rail::battle {

// An effect that draws something: the layer manager orders it, and it may stand in front of the camera or move with it.
class EffectViewBase : public EffectBase, public ISetSortOrder {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    using EffectBase::SetRotation;
    void SetRotation(float x, float y, float z);  // the view's angles, as they are
    void SetSortOrder(std::int32_t /*order*/) override {}
    float GetPositionZ() const override;

    const SortLayer& layer() const { return _layer; }

protected:
    void ExcutePrivate() override;

private:
    SortLayer _layer;
};

}  // namespace rail::battle
