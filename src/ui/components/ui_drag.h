#pragma once

#include <vector>

#include "engine/ui/graphic.h"
#include "engine/ui/pointer_handlers.h"
#include "ui/components/script_handler.h"

namespace rail::ui {

// An invisible area that takes pointer hits.
class UIEmpty4Raycast : public engine::Graphic {
protected:
    void FillMesh(engine::WidgetMesh&) override {}
};

// An invisible area that reports drags to the Lua functions of the `UIDrag` on the same object.
class DragGraphicExtension final : public UIEmpty4Raycast, public engine::PointerHandler {
public:
    using Handler = ScriptHandler<String, engine::Vector3>;  // receives the event's name and the screen position

    DragGraphicExtension()
        : PointerHandler({engine::PointerAct::BeginDrag, engine::PointerAct::Drag, engine::PointerAct::EndDrag}) {}

    void SetDragEvent(Handler::Function beginDrag, Handler::Function endDrag, Handler::Function onDrag);

    void OnBeginDrag(engine::PointerEvent& event) override { Report(BeginDragAction(), "OnBeginDrag", event); }
    void OnDrag(engine::PointerEvent& event) override { Report(OnDragAction(), "OnDrag", event); }
    void OnEndDrag(engine::PointerEvent& event) override { Report(EndDragAction(), "OnEndDrag", event); }

    // Null until a panel has bound the `UIDrag`.
    Handler::Function BeginDragAction() const { return Find(_beginDrag); }
    Handler::Function OnDragAction() const { return Find(_onDrag); }
    Handler::Function EndDragAction() const { return Find(_endDrag); }

    static constexpr std::string_view beginWord = "BeginDrag", dragWord = "OnDrag", endWord = "EndDrag";

private:
    Handler::Function Find(const Handler& handler) const;
    static void Report(const Handler::Function& action, std::string_view eventName, const engine::PointerEvent& event);

    Handler _beginDrag{beginWord};
    Handler _onDrag{dragWord};
    Handler _endDrag{endWord};
};

// A panel's drag surface.
class UIDrag final : public UIBase {
public:
    using Function = DragGraphicExtension::Handler::Function;

    void Clear() override;
    std::vector<String> CallBackNames() override { return {OnBeginDrag(), OnEndDrag(), OnDrag()}; }

    void SetDragEvent(Function beginDrag, Function endDrag, Function onDrag);  // each may be null

    DragGraphicExtension* drag() const;
    // The names of the handlers.
    String OnBeginDrag() const { return CallBackNameFor(DragGraphicExtension::beginWord); }
    String OnDrag() const { return CallBackNameFor(DragGraphicExtension::dragWord); }
    String OnEndDrag() const { return CallBackNameFor(DragGraphicExtension::endWord); }
};

}  // namespace rail::ui
