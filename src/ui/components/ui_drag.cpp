/*
 * Connects a panel's script functions to an invisible drag surface. `UIDrag` hands the functions
 * to the `DragGraphicExtension` on the same object, which stores them and looks one up again each
 * time a drag begins, moves or ends. The function then receives the event's name and the screen
 * position.
 */
#include "ui/components/ui_drag.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

void DragGraphicExtension::SetDragEvent(Handler::Function beginDrag, Handler::Function endDrag,
                                        Handler::Function onDrag) {
    HOT_PATCH(DragGraphicExtension, SetDragEvent, beginDrag, endDrag, onDrag);
    _beginDrag.Set(std::move(beginDrag));
    _endDrag.Set(std::move(endDrag));
    _onDrag.Set(std::move(onDrag));
}

// The functions are stored here but looked up on behalf of the `UIDrag`. Without that component
// the result is null, and `Report` then does nothing.
DragGraphicExtension::Handler::Function DragGraphicExtension::Find(const Handler& handler) const {
    const auto* owner = GetComponent<UIDrag>();
    return owner == nullptr ? nullptr : handler.FindIfBound(*owner);
}

void DragGraphicExtension::Report(const Handler::Function& action, std::string_view eventName,
                                  const engine::PointerEvent& event) {
    if (action) action(eventName, ToVector3(event.position));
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
