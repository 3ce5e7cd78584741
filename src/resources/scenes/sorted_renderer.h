#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "resources/scenes/layer_manager.h"

namespace rail {

// Lets what its object and those below it show take its place in a layer, where there are layers.
class SortedRenderer final : public engine::Behaviour, public ISetSortOrder {
public:
    Enum_Effect::Enum_OrderType OrderType() const { return _orderType; }
    void SetOrderType(Enum_Effect::Enum_OrderType type);

    void SetSortOrder(std::int32_t order) override;
    float GetPositionZ() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Enum_Effect::Enum_OrderType _orderType = Enum_Effect::Enum_OrderType::Battle;
    Ref<LayerManager> _layers;  // while it is in one of them
};

}  // namespace rail
