/*
 * Ties a component to its panel and manages what it loads or creates at run time. Initialising
 * finds the sibling components and the resource manager, and Clear lets go of them. Assets are
 * loaded under a key that the panel holds for the component, while templates of dynamic objects
 * are loaded under the panel's own object. The file behind each path is remembered, so that an
 * asset can still be released after a language change.
 */
#include "ui/components/ui_base.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/animation/animator.h"
#include "engine/log/log.h"
#include "engine/render/sorting_group.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "resources/loading/res_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::GameObject;

void UIBase::InitPrivate() {
    HOT_PATCH(UIBase, InitPrivate);
    BetterBehaviour::InitPrivate();
    _canvas = GetComponent<engine::Canvas>();
    _sortingGroup = GetComponent<engine::SortingGroup>();
    _animator = GetComponent<engine::Animator>();
    _resManager = CBus::Instance().Find<ResManager>();
    if (_canvas) BaseOrder = _canvas->sortingOrder;
    // If the object has both, the sorting group's order replaces the canvas's as the base.
    if (_sortingGroup) BaseOrder = _sortingGroup->sortingOrder;
}

void UIBase::Clear() {
    HOT_PATCH(UIBase, Clear);
    BetterBehaviour::Clear();
    DestroyDynamicGameObject();
    // From here on SetDynamicGameObject and DynamicLoadRes do nothing, since both return early
    // without a manager.
    _resManager = nullptr;
    _animator = nullptr;
    _canvas = nullptr;
    GuideSuccessCallBack = nullptr;
    ViewFunction = nullptr;
    SetRoot(nullptr);
}

void UIBase::SetOrder(std::int32_t order) {
    HOT_PATCH(UIBase, SetOrder, order);
    // The base is added afresh each time, so calls don't add up: with a base of 5, orders 10 and
    // then 20 give 15 and then 25.
    if (_canvas) _canvas->sortingOrder = order + BaseOrder;
    if (_sortingGroup) _sortingGroup->sortingOrder = order + BaseOrder;
}

void UIBase::SetGuideState(bool isGuide) {
    HOT_PATCH(UIBase, SetGuideState, isGuide);
    IsGuide = isGuide;
}

void UIBase::ReleaseRes() {
    HOT_PATCH(UIBase, ReleaseRes);
    DestroyDynamicGameObject();
}

// Returns the assigned panel, or else the nearest one above this object. Callers have to expect
// null, and DynamicLoadRes then loads without a panel's key.
IPanelRoot* UIBase::root() {
    if (_rootObject || HasEnded()) return AssignedRoot();
    for (const engine::Transform* above = GetTransform().Parent(); above != nullptr; above = above->Parent()) {
        auto* panel = above->GetComponent<LuaBehaviour>();
        if (panel == nullptr) continue;
        // Storing the panel lets later calls return at the top, without another search or warning.
        SetRoot(panel);
        engine::Log::Warning(Format(
            "警告：[UIBase::{0}]应属于[root::{1}]但是没有被赋值root属性，这通常是LUA或其他模块动态生成了UIBase对象"
            "但是没有设置其root（调用LoadResSub）导致！这将导致难以管理其资源引用，目前用低效办法容错，请修改调用逻辑"
            "！",
            Owner().name, panel->panelName()));
        return panel;
    }
    engine::Log::Error(
        Format("【错误】[UIBase::{0}]没有设置root并且无法向上找到LuaBHV，这通常是Lua或其他逻辑直接调用了Instantiate"
               "生成UIBase并且在没有将其挂载到面板上之前使用了其上的各种逻辑导致！需要修改调用逻辑及时分配root，"
               "此项虽然容错，但是其引用资源只能跨场景释放，可能在之后导致内存溢出bug！",
               Owner().name));
    return nullptr;
}

void UIBase::SetRoot(IPanelRoot* owner) {
    if (owner != nullptr && owner == AssignedRoot()) return;
    // Both members change together, because `root` and KeyLabel test the object and not the panel
    // pointer.
    _root = owner;
    _rootObject = owner == nullptr ? nullptr : &owner->RootObject();
}

void UIBase::SetDynamicGameObject(const String& resPath, float offsetX, float offsetY) {
    HOT_PATCH(UIBase, SetDynamicGameObject, resPath, offsetX, offsetY);
    if (resPath.IsNullOrEmpty() || !_resManager) return;
    // Objects that were destroyed elsewhere are dropped first, so that the search below can't find
    // a dead one and a new one is made.
    std::erase_if(_dynamicObjects, [](const auto& made) { return !made.second; });
    // There is one object for each path. Showing the same path again moves and reactivates it.
    const auto found = std::ranges::find(_dynamicObjects, resPath, [](const auto& made) { return made.first; });
    const Ref<GameObject> object =
        found != _dynamicObjects.end() ? found->second.Get() : CreateDynamicGameObject(resPath);
    if (!object) return;
    object->SetActive(true);
    if (auto* rect = object->GetComponent<engine::RectTransform>()) {
        rect->SetAnchoredPosition({offsetX, offsetY});
    } else {
        engine::Transform& transform = object->GetTransform();
        // Only x and y are given, so the depth is kept.
        transform.SetLocalPosition({offsetX, offsetY, transform.LocalPosition().z});
    }
}

GameObject* UIBase::CreateDynamicGameObject(const String& resPath) {
    // This has to come before `_rootObject` is read below, because the search for a panel is what
    // may set it.
    IPanelRoot* const owner = root();
    // Under the panel's own key, since the template stays in use until the panel is released.
    const auto* original = _resManager->GetRes<GameObject>(resPath, _rootObject.Get());
    if (original == nullptr) {
        engine::Log::Error(Format("{0} can't show {1}: there is no such template", Owner().name, resPath));
        return nullptr;
    }
    const Ref<GameObject> object = GameObject::Instantiate(*original, &GetTransform());
    // The object is recorded before its components run, so a call to DestroyDynamicGameObject in
    // the meantime finds it too.
    _dynamicObjects.emplace_back(resPath, object);
    ForEachComponent<UIBase>(*object, [&](UIBase& component) {
        // With the panel set first, loading the default assets needs no search through the parents
        // and logs no warning.
        component.SetRoot(owner);
        component.Init();
        component.LoadDefaultRes();
    });
    return object.Get();
}

void UIBase::HideDynamicGameObject(const String& path) {
    HOT_PATCH(UIBase, HideDynamicGameObject, path);
    // An empty path hides all of them. The loop runs over a copy, since SetActive can run code
    // that changes the list.
    for (const auto& [madeFrom, object] : std::vector(_dynamicObjects)) {
        if (object && (path.IsNullOrEmpty() || path == madeFrom)) object->SetActive(false);
    }
}

void UIBase::DestroyDynamicGameObject() {
    HOT_PATCH(UIBase, DestroyDynamicGameObject);
    // The list is emptied before the first object is destroyed, so code that runs meanwhile sees
    // no objects that are on their way out.
    for (const auto& [madeFrom, object] : std::exchange(_dynamicObjects, {})) GameObject::Destroy(object.Get());
}

std::string UIBase::KeyLabel() const {
    return _rootObject ? "[root]" + _rootObject->ToText() + "[child]" + ToText() : "[已销毁待GC]" + ToText();
}

Object* UIBase::DynamicLoadRes(const Class& type, std::string_view currentPath, std::string_view url, bool isPrefab) {
    if (!_resManager) return nullptr;
    IPanelRoot* const owner = root();
    const GCKeyStruct key = owner == nullptr ? GCKeyStruct() : owner->GetChildGCKey(*this);
    // The old asset is released even if `url` is empty, which is how a component is cleared. It
    // has to happen before the new file is noted, because releasing erases the note for its path,
    // and both paths may be the same.
    UnloadDynamicRes(currentPath, isPrefab);
    if (url.empty()) return nullptr;
    _loadedFiles.Set(url, _resManager->LocalizedPath(url));
    return _resManager->GetRes(url, type, owner == nullptr ? ResKey() : ResKey(key));
}

void UIBase::UnloadDynamicRes(std::string_view path, bool isPrefab) {
    IPanelRoot* const owner = AssignedRoot();
    if (path.empty() || path == embeddedPath || !_resManager || owner == nullptr || !owner->HasChildGCKey(*this))
        return;
    const GCKeyStruct key = owner->GetChildGCKey(*this);
    // If the path stood for file A when it was loaded and stands for B now, unloading by path
    // would miss A. The key is then released from the noted file, which exists because
    // IsInCurrentLanguage returns true for a path without a note.
    if (IsInCurrentLanguage(path)) {
        _resManager->UnloadRes(path, isPrefab, key);
    } else {
        _resManager->ReleaseGCKey(key, isPrefab ? ResType::Prefab : ResType::Other, *_loadedFiles.Find(path));
    }
    _loadedFiles.Erase(path);
}

bool UIBase::IsInCurrentLanguage(std::string_view path) const {
    const String* loaded = _loadedFiles.Find(path);
    return loaded == nullptr || !_resManager || *loaded == _resManager->LocalizedPath(path);
}

String UIBase::CallBackNameFor(std::string_view eventWord) const {
    return StringUtility::GetCurrTransformCallBackName(&GetTransform(), eventWord);
}

}  // namespace rail::ui
