#pragma once

#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "base/value/value.h"
#include "core/bus/peers.h"

namespace rail::engine {
class Camera;
class GameObject;
}  // namespace rail::engine

namespace rail::ui {

// The stack of open panels.
class UIManager : public PanelHost {
public:
    using PanelCallback = std::function<void(const Value& result)>;
    void Open(std::string_view, const Value& = {}, const PanelCallback& = {}, const PanelCallback& = {}, bool = false,
              bool = false) {}
    void GoBack(bool, int) {}
    void FlushDispose(bool, bool) {}
    engine::Camera* UICamera() override;

    void OpenPanel(std::string_view path) override { Open(path); }
    void SetHomePage(const String& path) override { _homePage = path; }
    void DisposeClosedPanels() override { FlushDispose(false, true); }
    engine::GameObject* GetCanvas();  // null when no scene has one

    String _homePage;  // the bottom of the back stack

private:
    Ref<engine::Camera> _uiCamera;
    Ref<engine::GameObject> _canvas;
};

}  // namespace rail::ui
