/*
 * Connects a panel's components with its Lua tables, and later walks them to load resources, set
 * the order or run a guide. With `isUseNewLuaView` on, `OnViewTable` and `OnChild` set up
 * components while the view table is built. With it off, they just record prefab tables and
 * buttons, and `GetLuaViewFunction` does the setup by name prefix. `SetLuaView` therefore has to
 * run before that older pass, which looks up the recorded tables.
 */
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/input/input.h"
#include "engine/time/callback.h"
#include "engine/ui/canvas.h"
#include "resources/loading/res_manager.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_list.h"
#include "ui/panels/component_prefixes.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_prefab.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::ComponentCast;
using engine::LuaTable;
using engine::Transform;

namespace {

bool BindsByClass() { return GameSetting::Instance().isUseNewLuaView; }

template <class Visit>
void ForEachByPrefix(Transform& top, PrefixPass pass, const Visit& visit) {
    std::vector<Ref<UIBase>> components;  // collected first, since a visit may destroy objects
    ForEachInSubtree(top, [&](Transform& node) {
        if (UIBase* component = FindByPrefix(node.Owner(), pass)) components.emplace_back(component);
    });
    for (const Ref<UIBase>& component : components) {
        // An earlier visit may have destroyed this component; its reference then tests as null.
        if (component) visit(*component);
    }
}

// A hot patch can ask for the pass by prefix.
bool WantsObsoletePass(std::string_view patchPoint, Transform& top) {
    return BDHUManager::HasBDID("LuaBehaviour") &&
           BDHUManager::Instance()->BDBreak("LuaBehaviour", patchPoint, nullptr, &top);
}

// Copies the list, so that the visitor may bind more components.
template <class T, class Visit>
void ForEachLiving(std::vector<Ref<T>>& components, const Visit& visit) {
    // Cleans the stored list, so destroyed components don't pile up. The test in the loop is still
    // needed, since a visit can destroy a component that comes later.
    std::erase(components, nullptr);
    for (const Ref<T>& component : std::vector(components)) {
        if (component) visit(*component);
    }
}

}  // namespace

Shared<LuaTable> LuaBehaviour::SetLuaView(engine::Component& self, Shared<LuaTable> table,
                                          std::string_view iSplitNode) {
    HOT_PATCH(LuaBehaviour, SetLuaView, self, table, iSplitNode);
    return BindView(self, std::move(table), iSplitNode);
}

Shared<LuaTable> LuaBehaviour::SetLuaParam(UIList& list) {
    // In the older mode the handlers come from `GetLuaViewFunctionBase` instead.
    if (BindsByClass()) GiveHandlers(list);
    return BindList(list);
}

void LuaBehaviour::OnViewTable(engine::Component& self, const Shared<LuaTable>& table) {
    auto* prefab = ComponentCast<UIPrefab>(&self);
    if (prefab == nullptr) return;
    // The first table recorded for a prefab stays; a later call with another table doesn't replace
    // it.
    if (!_uiPrefabDic.Contains(prefab)) _uiPrefabDic.Set(prefab, table);
    if (!BindsByClass()) return;
    // The tables and the root are set before `Init`, the same order as in `InitUIBase`, so that
    // they are there when it runs.
    SetTableToUIPrefab(prefab);
    prefab->SetRoot(this);
    prefab->Init();
}

void LuaBehaviour::OnChild(UIBase& child) {
    auto* button = ComponentCast<UIBtn>(&child);
    // Comes before the mode check, because closing a panel has to switch off its buttons in both
    // modes.
    if (button != nullptr && child.GetTransform().ChildCount() > 0) _btnList.emplace_back(button);
    if (!BindsByClass()) return;
    child.SetRoot(this);
    child.Init();
    GiveHandlers(child);
}

bool LuaBehaviour::NeedsViewTable(UIBase& child) const { return ComponentCast<UIPrefab>(&child) != nullptr; }

void LuaBehaviour::GiveHandlers(UIBase& component) {
    component.SetViewFunction(_viewFunction);
    if (!component.GuideCallBackName().IsNull()) _guidedComponents.emplace_back(component);
}

void LuaBehaviour::SetTableToUIPrefab(UIPrefab* prefab) {
    // A prefab that doesn't use a table, or has none recorded, is left as it is.
    if (prefab == nullptr || !prefab->UseLuaTable) return;
    if (const Shared<LuaTable>* table = _uiPrefabDic.Find(prefab)) prefab->SetViewTables(*table, _viewFunction);
}

void LuaBehaviour::GetLuaViewFunction(Transform& top) {
    HOT_PATCH(LuaBehaviour, GetLuaViewFunction, top);
    ForEachInSubtree(top, [&](Transform& node) {
        // The top is left out, so a caller that wants it bound must do that itself, as
        // `LoadSplitGetLuaViewFunction` does.
        if (&node != &top) GetLuaViewFunctionBase(node);
    });
}

void LuaBehaviour::GetLuaViewFunctionBase(Transform& child) {
    InitUIBase(child);
    // This is a separate search from the one in `InitUIBase`, so an object can get handlers even
    // if that found nothing to initialise.
    const ScriptCaller caller = FindScriptCaller(child.Owner());
    if (caller.component == nullptr) return;
    caller.component->SetViewFunction(_viewFunction);
    if (caller.isGuided) _guidedComponents.emplace_back(caller.component);
}

void LuaBehaviour::InitUIBase(Transform& node) {
    HOT_PATCH(LuaBehaviour, InitUIBase, node);
    UIBase* component = FindByPrefix(node.Owner(), BindPass);
    if (component == nullptr) return;
    SetTableToUIPrefab(ComponentCast<UIPrefab>(component));
    component->SetRoot(this);
    component->Init();
}

void LuaBehaviour::LoadSplitGetLuaViewFunction(Transform& branch) {
    HOT_PATCH(LuaBehaviour, LoadSplitGetLuaViewFunction, branch);
    // Sets up the branch before its descendants. Its handlers follow in the last step, as the walk
    // in between skips it.
    InitUIBase(branch);
    GetLuaViewFunction(branch);
    GetLuaViewFunctionBase(branch);
}

void LuaBehaviour::SetButtonsInteractable(bool isInteractable) {
    ForEachLiving(_btnList, [&](UIBtn& button) { button.SetBtnInteractable(isInteractable); });
}

engine::GameObject* LuaBehaviour::GetRes(const String& path, Transform* parent) {
    HOT_PATCH(LuaBehaviour, GetRes, path, parent);
    // The panel passes itself as the key under which the template is loaded.
    const auto* original = _resManager->GetRes<engine::GameObject>(path, *this);
    if (original == nullptr)
        throw NullReferenceException(Format("The panel {0} can't load the template {1}", panelName(), path));
    const Ref<engine::GameObject> copy = engine::GameObject::Instantiate(*original, parent);
    // The copy wasn't there when the panel loaded its resources and set its order, so both are
    // done for it here.
    LoadResSub(copy->GetTransform(), this);
    DFSOrder(copy->GetTransform());
    return copy.Get();
}

void LuaBehaviour::ReleaseRes() {
    HOT_PATCH(LuaBehaviour, ReleaseRes);
    ReleaseResSub(GetTransform());
}

void LuaBehaviour::TestResource() {
    HOT_PATCH(LuaBehaviour, TestResource);
    const engine::Input& input = engine::Input::Get();
    if (!input.IsKeyHeld(engine::Key::LeftControl)) return;
    if (input.WasKeyPressed(engine::Key::R)) ReleaseRes();
    if (input.WasKeyPressed(engine::Key::L)) LoadDefaultRes();
}

void LuaBehaviour::LoadResSub(Transform& top, IPanelRoot* panel) {
    ForEachByPrefix(top, DefaultResPass, [&](UIBase& component) {
        component.SetRoot(panel);
        // A component with a bad template must not keep the panel from opening.
        engine::Callback::Run([&] { component.LoadDefaultRes(); });
    });
}

// Both include inactive objects: a panel is hidden before it is released.

void LuaBehaviour::ReleaseResSub(Transform& top) {
    if (WantsObsoletePass("beforeReleaseResSub", top)) return Obsolete_ReleaseResSub(top);
    ForEachComponent<UIBase>(top.Owner(), [](UIBase& component) { component.ReleaseRes(); });
}

void LuaBehaviour::ClearLuaViewFunction(Transform& top) {
    if (WantsObsoletePass("beforeClearLuaViewFunction", top)) return Obsolete_ClearLuaViewFunction(top);
    ForEachComponent<UIBase>(top.Owner(), [](UIBase& component) { component.Clear(); });
}

void LuaBehaviour::Obsolete_ReleaseResSub(Transform& top) {
    // Visits at most one component per object, the one found by prefix, whereas the normal pass
    // goes through the `UIBase` components regardless of name.
    ForEachByPrefix(top, ReleasePass, [](UIBase& component) { component.ReleaseRes(); });
}

void LuaBehaviour::Obsolete_ClearLuaViewFunction(Transform& top) {
    ForEachByPrefix(top, ClearPass, [](UIBase& component) { component.Clear(); });
}

void LuaBehaviour::SetCanvasOrder(std::int32_t order) {
    HOT_PATCH(LuaBehaviour, SetCanvasOrder, order);
    if (IsDisableUIOrder || !_canvas) return;
    // `CurrOrder` must be set before the walk, which reads it: for order 300 the canvas and the
    // components below the panel get 300. After the early return above, `CurrOrder` keeps its old
    // value.
    _canvas->sortingOrder = CurrOrder = order;
    DFSOrder(GetTransform());
}

void LuaBehaviour::DFSOrder(Transform& top) {
    HOT_PATCH(LuaBehaviour, DFSOrder, top);
    ForEachInSubtree(top, [&](Transform& node) {
        UIBase* component = &node == &top ? nullptr : node.GetComponent<UIBase>();
        if (component != nullptr) component->SetOrder(CurrOrder);
    });
}

void LuaBehaviour::SetAllGuideFunction(const String& currFunction, const Callback& callback) {
    HOT_PATCH(LuaBehaviour, SetAllGuideFunction, currFunction, callback);
    ForEachLiving(_guidedComponents, [&](UIBase& component) {
        component.CurrFunction = currFunction;
        component.SetGuideState(true);
        component.GuideSuccessCallBack = callback;
    });
}

void LuaBehaviour::StopGuide() {
    HOT_PATCH(LuaBehaviour, StopGuide);
    // `SetAllGuideFunction` doesn't set `IsGuide` here. Unless the flag has been raised elsewhere,
    // the components keep their guide state.
    if (IsGuide) ForEachLiving(_guidedComponents, [](UIBase& component) { component.SetGuideState(false); });
    IsGuide = false;
}

}  // namespace rail::ui
