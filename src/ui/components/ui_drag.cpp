#include "ui/components/ui_drag.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

void DragGraphicExtension::SetDragEvent(Handler::Function beginDrag, Handler::Function endDrag,
                                        Handler::Function onDrag) {
    _beginDrag.Set(std::move(beginDrag));
    _endDrag.Set(std::move(endDrag));
    _onDrag.Set(std::move(onDrag));
}

void DragGraphicExtension::Report(const Handler& handler, std::string_view eventName,
                                  const engine::PointerEvent& event) const {
    if (const auto* owner = GetComponent<UIDrag>()) handler.CallIfBound(*owner, eventName, ToVector3(event.position));
}

void UIDrag::Clear() {
    UIBase::Clear();
    SetDragEvent({}, {}, {});
}

void UIDrag::SetDragEvent(Function beginDrag, Function endDrag, Function onDrag) {
    HOT_PATCH(UIDrag, SetDragEvent, beginDrag, endDrag, onDrag);
    if (auto* surface = drag()) surface->SetDragEvent(std::move(beginDrag), std::move(endDrag), std::move(onDrag));
}

DragGraphicExtension* UIDrag::drag() const { return GetComponent<DragGraphicExtension>(); }

}  // namespace rail::ui
