#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "resources/scenes/layer_manager.h"

namespace rail {

// Adds the renderers of its object and descendants to a sorting layer, if there is a layer manager.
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
    Ref<LayerManager> _layers;  // set while registered
};

}  // namespace rail
