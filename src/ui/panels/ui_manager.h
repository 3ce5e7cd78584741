#pragma once

#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "base/value/value.h"
#include "data/framework/manager_base.h"

namespace rail {

namespace engine {
class Camera;
}

// The stack of open panels.
class UIManager : public ManagerBase {
public:
    using PanelCallback = std::function<void(const Value& result)>;
    void Open(std::string_view, const Value& = {}, const PanelCallback& = {}, const PanelCallback& = {}, bool = false,
              bool = false) {}
    void GoBack(bool, int) {}
    void FlushDispose(bool, bool) {}
    engine::Camera* UICamera();  // null when no scene has one

    String _homePage;  // where going back ends

private:
    Ref<engine::Camera> _uiCamera;
};

}  // namespace rail
