/*
 * Turns a view's optional sort order into a layer list and a depth offset, and remembers the
 * manager so that the view leaves the list it joined.
 */
#include "battle/view/sort_layer.h"

#include <utility>

#include "core/bus/cbus.h"
#include "resources/scenes/layer_manager.h"

namespace rail::battle {

void SortLayer::Join(ISetSortOrder& view, std::optional<Enum_Effect::Enum_EffectOrder> sortOrder) {
    using Order = Enum_Effect::Enum_EffectOrder;
    using Type = Enum_Effect::Enum_OrderType;
    constexpr std::pair<Order, Type> ownLayers[] = {
        {Order::Ground, Type::Ground},
        {Order::Top, Type::Top},
        {Order::HitEffectLayer, Type::HitEffectLayer},
        {Order::EffectShineBehind, Type::EffectShineBehind},
        {Order::EffectShineTop, Type::EffectShineTop},
        {Order::AboveEffectShine, Type::AboveEffectShine},
    };
    // Front, Behind and a missing order match no pair, so they stay in Battle.
    orderType = Type::Battle;
    for (const auto& [order, type] : ownLayers) {
        if (order == sortOrder) orderType = type;
    }
    offsetZ = sortOrder == Order::Front ? -0.5f : sortOrder == Order::Behind ? 0.5f : 0;
    _layers = CBus::Instance().Find<LayerManager>();
    if (_layers) _layers->Add(view, orderType);
}

void SortLayer::Leave(ISetSortOrder& view) {
    // This must be the type that Join stored, or the manager would look in another list. A second
    // Leave does nothing.
    if (_layers) _layers->Remove(view, orderType);
    _layers = nullptr;
}

}  // namespace rail::battle
