/*
 * Keeps a component registered with the layer manager found on the bus while it is enabled, and
 * writes a given sorting order to the renderers below it. The stored manager reference doubles as
 * the "is registered" flag that SetOrderType and OnDisable test.
 */
#include "resources/scenes/sorted_renderer.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail {

void SortedRenderer::SetOrderType(Enum_Effect::Enum_OrderType type) {
    HOT_PATCH(SortedRenderer, SetOrderType, type);
    const bool isIn = static_cast<bool>(_layers);
    // Remove must get the same type as Add did, so the old registration ends before _orderType
    // changes.
    OnDisable();
    _orderType = type;
    if (isIn) OnEnable();
}

void SortedRenderer::SetSortOrder(std::int32_t order) {
    for (engine::Renderer* renderer : Owner().GetComponentsInChildren<engine::Renderer>(engine::Inactive::Include))
        renderer->sortingOrder = order;
}

float SortedRenderer::GetPositionZ() const { return GetTransform().Position().z; }

void SortedRenderer::OnEnable() {
    _layers = CBus::Instance().Find<LayerManager>();
    if (_layers) _layers->Add(*this, _orderType);
}

void SortedRenderer::OnDisable() {
    if (_layers) _layers->Remove(*this, _orderType);
    _layers = nullptr;
}

}  // namespace rail
