/*
 * Swaps an instance of a template in and out below a component and, if asked, binds it to the
 * surrounding panel's scripts. SetData is the hub that LoadDefaultRes and ReleaseRes go through:
 * it destroys the old instance, creates the new one, builds its view table and then lets the
 * components inside load their own defaults. With UseLuaTable on, SetViewTables must come first,
 * since SetLuaData stores the new view table in one of its tables and WireButton takes click
 * handlers from the other.
 */
#include "ui/panels/ui_prefab.h"

#include <charconv>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "ui/components/ui_btn.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::GameObject;
using engine::LuaTable;

namespace {

// The first number in the name, or 1.
int ButtonNumber(std::string_view name) {
    int number = 1;
    const std::size_t start = name.find_first_of("0123456789");
    // from_chars leaves the 1 in place if the digits overflow an int. "Btn_12_3" gives 12 and
    // "Btn_05" gives 5.
    if (start != std::string_view::npos) std::from_chars(name.data() + start, name.data() + name.size(), number);
    return number;
}

}  // namespace

void UIPrefab::Clear() {
    HOT_PATCH(UIPrefab, Clear);
    _viewBase = _viewFunction = _viewChild = nullptr;
    UIBase::Clear();
}

void UIPrefab::LoadDefaultRes() {
    HOT_PATCH(UIPrefab, LoadDefaultRes);
    if (!ResPath.IsNullOrEmpty()) SetData(ResPath);  // otherwise it keeps what a script has chosen
}

void UIPrefab::ReleaseDynamicLoadGCKey() { UnloadDynamicRes(_currentResPath, true); }

void UIPrefab::ReleaseRes() {
    HOT_PATCH(UIPrefab, ReleaseRes);
    if (!_currentResPath.IsNullOrEmpty()) SetData("");
    UIBase::ReleaseRes();
}

void UIPrefab::SetViewTables(Shared<LuaTable> viewBase, Shared<LuaTable> viewFunction) {
    _viewBase = std::move(viewBase);
    _viewFunction = std::move(viewFunction);
}

void UIPrefab::SetData(const String& path) {
    HOT_PATCH(UIPrefab, SetData, path);
    // The same path does nothing, unless IsInCurrentLanguage says no; then the instance is
    // rebuilt.
    if (path == _currentResPath && IsInCurrentLanguage(path)) return;
    // Without this check, LoadDefaultRes below would nest a template in itself without end. It
    // comes before the teardown, so a refused path leaves the present instance alone.
    if (IsInside(path)) return engine::Log::Error(Format("The template {0} contains itself", path));
    Init();
    ReleaseLuaData();
    GameObject::DestroyImmediate(std::exchange(_prefab, nullptr).Get());
    // The exchange passes the old path on and records the new one in the same step, so
    // _currentResPath has changed even if the load gives null.
    const auto* original = DynamicLoadRes<GameObject>(std::exchange(_currentResPath, path), path, true);
    if (original == nullptr) return;

    _prefab = GameObject::Instantiate(*original);
    _prefab->GetTransform().SetParent(&GetTransform());
    // The position is relative to the parent, so it is reset after SetParent.
    _prefab->GetTransform().SetLocalPosition({});
    // Binding comes before the loads below, so the view table describes the template's own objects
    // and not what those loads add.
    if (UseLuaTable) SetLuaData();
    ForEachComponent<UIBase>(*_prefab, [this](UIBase& component) {
        // The root goes first, because a nested UIPrefab hands its own root on while it loads.
        // That UIPrefab runs this same loop over its instance, whose components aren't visited
        // here.
        component.SetRoot(AssignedRoot());
        component.LoadDefaultRes();
    });
}

bool UIPrefab::IsInside(const String& path) const {
    for (const engine::Transform* above = GetTransform().Parent(); above != nullptr; above = above->Parent()) {
        const auto* holder = above->GetComponent<UIPrefab>();
        // Two holders without a template have equal paths too, but that is no nesting, so an empty
        // path gives false.
        if (holder != nullptr && holder->_currentResPath == path) return !path.IsNullOrEmpty();
    }
    return false;
}

void UIPrefab::SetLuaData() {
    HOT_PATCH(UIPrefab, SetLuaData);
    UIBase* group = BoundComponentOf(*_prefab);
    if (group == nullptr || !group->AlwaysHasViewTable())
        throw NullReferenceException(Format("The root of {0} has no UIGroup", _currentResPath));
    if (!_viewBase) throw NullReferenceException(Format("{0} isn't bound to a panel", Owner().name));
    _viewChild = SetLuaView(*group);
    GetLuaViewFunction(_prefab->GetTransform());
    _viewBase->Set("Group_CommonTable", _viewChild);
}

Shared<LuaTable> UIPrefab::SetLuaView(engine::Component& self, Shared<LuaTable> table) {
    return BindView(self, std::move(table));
}

void UIPrefab::GetLuaViewFunction(const engine::Transform& top) {
    for (int i = 0; i < top.ChildCount(); ++i) {
        const engine::Transform& child = top.GetChild(i);
        if (Extension::CustomStartsWith(child.Owner().name, "Btn")) {
            auto* button = child.GetComponent<UIBtn>();
            // This skips the object with everything below it, whereas the children of a wired
            // button are still searched.
            if (button == nullptr) continue;
            WireButton(*button);
        }
        GetLuaViewFunction(child);
    }
}

// Click handlers are named by the button's number instead of its path, since one template is nested in many places. The
// button finds its other handlers by their usual names.
void UIPrefab::WireButton(UIBtn& button) {
    button.SetViewFunction(_viewFunction);
    const engine::Transform* holder = GetTransform().Parent();
    if (holder == nullptr) throw NullReferenceException(Format("{0} has no parent", Owner().name));
    const std::string_view name = button.Owner().name;
    const bool isClue = name.find("Btn_ClueBG") != std::string_view::npos;
    // Below a parent "Group_Tab", "Btn_2" gets "Group_Tab_Prefab_Btn002_Click" and "Btn_ClueBG"
    // gets "Group_Tab_Prefab_Btn011_Click". The number isn't padded, so 12 gives "Btn0012".
    const std::string handler = Format(isClue ? "{0}_Prefab_Btn01{1}_Click" : "{0}_Prefab_Btn00{1}_Click",
                                       holder->Owner().name, ButtonNumber(name));
    button.SetClickFunction(Convert<UIBtn::Handler::Function>::Unbox(_viewFunction->GetFunction(handler)));
}

}  // namespace rail::ui
