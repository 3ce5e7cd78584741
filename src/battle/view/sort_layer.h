#pragma once

#include <optional>

#include "base/object/ref.h"
#include "records/enum_effect.h"

namespace rail {
class ISetSortOrder;
class LayerManager;
}  // namespace rail

namespace rail::battle {

// A view's membership in one of the layer manager's lists.
class SortLayer {
public:
    void Join(ISetSortOrder& view, std::optional<Enum_Effect::Enum_EffectOrder> sortOrder);
    void Leave(ISetSortOrder& view);

    Enum_Effect::Enum_OrderType orderType = Enum_Effect::Enum_OrderType::Battle;
    float offsetZ = 0;  // added to the view's depth for sorting

private:
    Ref<LayerManager> _layers;
};

}  // namespace rail::battle
