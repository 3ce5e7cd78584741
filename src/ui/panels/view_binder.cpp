/*
 * Turns a component tree into nested Lua tables keyed by object name. BindView fills the table of
 * one node and asks EntryFor for each child's entry, which calls BindView again for a child that
 * needs a table of its own. Lists branch off to BindList, which binds every cell as a view. The
 * deriving class can hook into the walk and supplies the environment that children receive.
 */
#include "ui/panels/view_binder.h"

#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "ui/components/ui_list.h"

namespace rail::ui {

using engine::LuaTable;

UIBase* BoundComponentOf(const engine::GameObject& object) {
    // A list shares its object with its controller, which is a component too.
    if (auto* list = object.GetComponent<UIList>()) return list;
    return object.GetComponent<UIBase>();
}

Shared<LuaTable> ViewBinder::BindView(engine::Component& self, Shared<LuaTable> table, std::string_view onlyChild) {
    engine::LuaEnvironment& lua = CBus::Instance().luaEnv();
    const engine::Transform& node = self.GetTransform();
    // The size covers the children and "self", so 3 children ask for 4 named entries. A table
    // passed in is extended instead.
    if (!table) table = lua.NewTable(0, node.ChildCount() + 1);
    table->Set("self", &self);
    OnViewTable(self, table);
    for (int i = 0; i < node.ChildCount(); ++i) {
        const engine::GameObject& object = node.GetChild(i).Owner();
        // The filter holds for this level only, since EntryFor calls BindView without it. Objects
        // without a name pass.
        if (!onlyChild.empty() && !object.name.IsNullOrEmpty() && object.name != onlyChild) continue;
        UIBase* child = BoundComponentOf(object);
        if (child == nullptr) continue;
        OnChild(*child);
        // Siblings with the same name share a key, so the last one wins.
        table->Set(object.name, EntryFor(*child));
        child->InitEnv(Environment());
    }
    table->SetMetatable(lua.Global()->GetTable("dravn_mt").Get());
    return table;
}

// A list is tested first, because its children would otherwise make it an ordinary view. A leaf
// without special needs is stored as the bare component, not as a table with "self".
Value ViewBinder::EntryFor(UIBase& child) {
    if (auto* list = engine::ComponentCast<UIList>(&child)) return BindList(*list);
    if (child.GetTransform().ChildCount() > 0 || child.AlwaysHasViewTable() || NeedsViewTable(child))
        return BindView(child, nullptr);
    return &child;
}

Shared<LuaTable> ViewBinder::BindList(UIList& list) {
    engine::LuaEnvironment& lua = CBus::Instance().luaEnv();
    const engine::Transform& cells = list.CellParent();
    const Shared<LuaTable> grid = lua.NewTable(cells.ChildCount(), 1);
    grid->Set("self", &list.Controller());
    std::vector<Shared<LuaTable>> cellViews;
    for (int i = 0; i < cells.ChildCount(); ++i) {
        const engine::GameObject& object = cells.GetChild(i).Owner();
        UIBase* cell = BoundComponentOf(object);
        if (cell == nullptr)
            throw NullReferenceException(
                Format("The cell {0} of {1} has no UI component", object.name, list.Owner().name));
        // Lua arrays start at 1, so cell 0 becomes grid[1]. The list receives the same tables
        // below.
        grid->Set(i + 1, cellViews.emplace_back(BindView(*cell, nullptr)));
    }
    list.BindCells(std::move(cellViews));

    Shared<LuaTable> table = lua.NewTable(0, 2);
    table->Set("self", &list);
    table->Set("grid", grid);
    return table;
}

}  // namespace rail::ui
