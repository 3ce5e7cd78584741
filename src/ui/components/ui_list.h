#pragma once

#include <vector>

#include "ui/components/ui_base.h"

namespace rail::ui {

// A grid or paged view, as the panel binds it. Scripts see
//
//     {self = list, grid = {self = controller, cell view, cell view, ...}}
class UIList : public UIBase {
public:
    virtual UIBase& Controller() { return *this; }
    virtual engine::Transform& CellParent() = 0;     // throws if the template lacks it
    virtual engine::GameObject* CellTemplate() = 0;  // for the script generator; may be null
    // Receives one view table for each child of `CellParent`, in order. Recycling lists also store each table in its
    // cell's `UIGridItemIndex`.
    virtual void BindCells(std::vector<Shared<engine::LuaTable>> cellViews) = 0;

    void SetViewFunction(Shared<engine::LuaTable> handlers) override {
        Controller().ViewFunction = handlers;
        ViewFunction = std::move(handlers);
    }
};

}  // namespace rail::ui
