#pragma once

#include <string_view>

#include "engine/lua/value.h"

namespace rail::engine {
class Component;
class GameObject;
}  // namespace rail::engine

namespace rail::ui {

class UIBase;
class UIList;

// The component that stands for an object in view tables; null if it has none.
UIBase* BoundComponentOf(const engine::GameObject& object);

// Describes a tree of components to Lua, for a panel or a nested view:
//
//     {self = owner, Btn_Close = button, Group_Top = {self = group, Txt_Title = text}, ScrollGrid_Items = {...}}
//
// An object without a component hides everything below it. Each view table gets the scripts' metatable "dravn_mt".
class ViewBinder {
protected:
    ~ViewBinder() = default;

    Shared<engine::LuaTable> BindView(engine::Component& self, Shared<engine::LuaTable> table,
                                      std::string_view onlyChild = {});
    Shared<engine::LuaTable> BindList(UIList& list);  // throws if a cell has no component

private:
    virtual void OnViewTable(engine::Component& /*self*/, const Shared<engine::LuaTable>& /*table*/) {}
    virtual void OnChild(UIBase& /*child*/) {}  // before it is entered
    virtual bool NeedsViewTable(UIBase& /*child*/) const { return false; }
    virtual Shared<engine::LuaTable> Environment() const = 0;  // for `UIBase::InitEnv`

    Value EntryFor(UIBase& child);
};

}  // namespace rail::ui
