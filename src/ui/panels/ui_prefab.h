#pragma once

#include "ui/components/ui_base.h"
#include "ui/panels/view_binder.h"

namespace rail::ui {

class UIBtn;

// Shows one instance of another template below itself. With `UseLuaTable`, the panel's scripts find the instance's view
// table under "Group_CommonTable" in this component's own, and its buttons call the panel's handlers.
class UIPrefab final : public UIBase, ViewBinder {
public:
    void Clear() override;
    void LoadDefaultRes() override;
    void ReleaseDynamicLoadGCKey() override;
    void ReleaseRes() override;

    void SetViewTables(Shared<engine::LuaTable> viewBase, Shared<engine::LuaTable> viewFunction);
    void SetData(const String& path);  // replaces the instance; an empty path only removes it
    void SetLuaData();                 // throws unless the instance's root is a group and the panel's tables are set
    void ReleaseLuaData() { _viewChild = nullptr; }
    Shared<engine::LuaTable> SetLuaView(engine::Component& self, Shared<engine::LuaTable> table = {});
    Shared<engine::LuaTable> SetLuaParam(UIList& list) { return BindList(list); }  // returns the list's table
    void GetLuaViewFunction(const engine::Transform& top);                         // wires the buttons below `top`

    String ResPath;
    bool UseLuaTable = false;

private:
    Shared<engine::LuaTable> Environment() const override { return _viewChild; }
    void WireButton(UIBtn& button);
    bool IsInside(const String& path) const;

    String _currentResPath;
    Ref<engine::GameObject> _prefab;
    Shared<engine::LuaTable> _viewBase;
    Shared<engine::LuaTable> _viewFunction;
    Shared<engine::LuaTable> _viewChild;
};

}  // namespace rail::ui
