/*
 * Turns prefab urls into live panels under the UI canvas and takes them down again.
 * InstantiateNewUI builds on InstantiateTemplate, registers the panel in `_uiDic` and ties the
 * template's resources to it, and DestroyPrefab undoes this. Panels that have faded out wait in
 * `panelNamesToDispose`, newest first, which AfterPanelFadeOut trims to a configured capacity and
 * FlushDispose works through on demand. LoadSplitPrefab uses the same instantiation path to swap
 * an empty placeholder inside a live panel for a branch that has its own template.
 */
#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/platform/screen.h"
#include "engine/ui/canvas.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/res_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::GameObject;
using engine::Log;
using engine::RectTransform;
using engine::Transform;

namespace {

// Checked first because loading logs a missing bundle as an error. The editor's loader works without bundles.
bool HasBundle(const ResManager& resources, const String& path) {
    auto* bundles = dynamic_cast<ResLoaderBundle*>(resources.resloader());
    if (bundles == nullptr) return true;
    const bool isGuideFile = ResManager::IsGuideFile(path, ResType::Prefab);
    const String name = bundles->GetBundleName(path, ResType::Prefab, isGuideFile);
    return engine::Files::Find(HotfixSetting::Instance().GetFilePath(FileType::Asset, name)).has_value();
}

// The offsets are copied only if both sides have a RectTransform. The active flag is the
// placeholder's own, so a placeholder under a hidden parent still yields an active branch.
void TakePlaceholdersPlace(GameObject& branch, const Transform& placeholder) {
    Transform& transform = branch.GetTransform();
    transform.SetLocalPosition(placeholder.LocalPosition());
    transform.SetRotation(placeholder.Rotation());
    transform.SetLocalScale(placeholder.LocalScale());
    auto* rect = branch.GetComponent<RectTransform>();
    const auto* place = placeholder.GetComponent<RectTransform>();
    if (rect != nullptr && place != nullptr) {
        rect->SetOffsetMax(place->OffsetMax());
        rect->SetOffsetMin(place->OffsetMin());
    }
    branch.SetActive(placeholder.Owner().IsActiveSelf());
}

}  // namespace

// Returns null after logging if the template can't be instantiated or its root is no panel. In the
// second case the fresh instance is destroyed, so nothing stays behind on the canvas.
LuaBehaviour* UIManager::InstantiateNewUI(const String& prefabUrl, bool isLoading) {
    HOT_PATCH(UIManager, InstantiateNewUI, prefabUrl, isLoading);
    GameObject* instance = InstantiateTemplate(prefabUrl);
    if (instance == nullptr) return nullptr;
    auto* panel = instance->GetComponent<LuaBehaviour>();
    if (panel == nullptr) {
        Log::Error(Format("The template {0} is no panel: its root has no LuaBehaviour", prefabUrl));
        GameObject::Destroy(instance);
        return nullptr;
    }
    if (IsPersistent(prefabUrl)) panel->SetHardGCKey(true);
    panel->url = prefabUrl;
    // A panel made with `isLoading` stays out of `_uiDic`, so GetPanel can't find it and
    // DestroyPrefab ignores it. The caller has to keep the returned pointer.
    if (!isLoading) _uiDic.Set(prefabUrl, panel);
    KeepTemplateLoaded(prefabUrl, *panel);
    return panel;
}

// A url without an entry in `prefabMap` is its own template address. Null is never looked up.
String UIManager::TemplateOf(const String& url) const {
    const String* mapped = url.IsNull() ? nullptr : prefabMap.Find(url);
    return mapped != nullptr ? *mapped : url;
}

GameObject* UIManager::InstantiateTemplate(const String& url) {
    GetCanvas();
    auto& resources = _cbus->Get<ResManager>();
    // Dropping the entry is lasting: from here on TemplateOf gives the url itself, and later calls
    // skip the bundle check.
    if (prefabMap.Contains(url) && !HasBundle(resources, TemplateOf(url))) prefabMap.Erase(url);  // not split
    const auto* original = resources.GetRes<GameObject>(TemplateOf(url), nullptr);
    // The second attempt is made only if a mapping was there to erase. An unmapped url was already
    // loaded under its own address, so trying again would change nothing.
    if (original == nullptr && prefabMap.Erase(url)) original = resources.GetRes<GameObject>(url, nullptr);
    if (original == nullptr) {
        Log::Error(Format("UIManager::初始化{0}失败，可能是对应素材尚未加载", url));
        return nullptr;
    }
    if (!uiCanvas) {
        Log::Error(Format("{0} can't be shown: the scene has no Canvas/UICanvas", url));
        return nullptr;
    }
    const String templateName = original->name;
    // A panel's own canvas would fit itself to the screen if it had no parent.
    const Ref<GameObject> instance = GameObject::Instantiate(*original, &uiCanvas->GetTransform());
    instance->name = templateName;
    const float scale = GameSetting::Instance().scaleFactor;
    auto* rect = instance->GetComponent<RectTransform>();
    // The safe area is in screen pixels and the size delta in canvas units. At a scale of 1.5, an
    // area of 2340 x 1080 becomes 1560 x 720. A scale of zero or less leaves the template's size
    // alone and avoids the division.
    if (rect != nullptr && scale > 0) {
        const engine::Rect& safeArea = engine::Screen::Get().safeArea;
        rect->SetSizeDelta({safeArea.width / scale, safeArea.height / scale});
    }
    uiCanvas->GetTransform().SetAsLastSibling();
    return instance.Get();
}

// Call this after InstantiateTemplate, which may erase the url's mapping, because the key has to
// go to the address that was really loaded. If a translation replaces the asset, the key goes to
// the translated path, and that counts as a guide file only for the default language.
void UIManager::KeepTemplateLoaded(const String& url, const LuaBehaviour& key) {
    String address = TemplateOf(url);
    bool isGuideFile = ResManager::IsGuideFile(address, ResType::Prefab);
    auto* translations = _cbus->Find<ResourceTranslator>();
    if (const TranslateFileInfo* translated = translations != nullptr ? translations->MapResPath(address) : nullptr) {
        address = translated->path;
        isGuideFile = isGuideFile && translated->isDefaultLanguage;
    }
    _cbus->Get<ResManager>().AssignGCKeyByAssetUrl(address, ResType::Prefab, key, isGuideFile);
}

void UIManager::PlaceOnCanvas(LuaBehaviour& panel, bool resetsStretch) {
    GetCanvas();
    panel.GetTransform().SetParent(&uiCanvas->GetTransform(), engine::Placement::KeepLocal);
    auto* rect = panel.GetComponent<RectTransform>();
    if (!resetsStretch || rect == nullptr) return;
    // Only a rect stretched over its whole parent, with anchors (0, 0) and (1, 1), is reset. Its
    // size delta is measured against the parent's size, so zero makes it fill the parent exactly,
    // in place of the size that InstantiateTemplate set.
    if (rect->AnchorMin() != engine::Vector2() || rect->AnchorMax() != engine::Vector2::one) return;
    rect->SetLocalPosition({});
    rect->SetSizeDelta({});
}

// The name is taken by value, so it stays valid while the panel and its records go. The keys are
// released while the panel still exists. For a name that isn't loaded, nothing happens beyond the
// log line.
void UIManager::DestroyPrefab(String prefabName) {
    HOT_PATCH(UIManager, DestroyPrefab, prefabName);
    if (GameSetting::Instance().logSwitch_resLoader) Log::Info(Format("销毁面板：{0}", prefabName));
    LuaBehaviour* panel = GetPanel(prefabName);
    if (panel == nullptr) return;
    panel->ReleaseGCKey();
    GameObject::Destroy(&panel->Owner());
    _uiDic.Erase(prefabName);
    RemoveLastOpenPanel(prefabName);
}

bool UIManager::IsPersistent(const String& url) { return std::ranges::count(persistantList, url) > 0; }

void UIManager::AfterPanelFadeOut(LuaBehaviour& fromBHV) {
    HOT_PATCH(UIManager, AfterPanelFadeOut, fromBHV);
    // A negative capacity keeps the instance and releases only its keys, zero destroys the panel
    // at once, and a positive one keeps closed panels for reuse.
    const std::int32_t capacity = GameSetting::Instance().uiPanelBackBufferCapacity;
    if (capacity < 0) return fromBHV.ReleaseGCKey();
    const String url = fromBHV.url;
    if (GetPanel(url) != &fromBHV) return;  // its fade outlasted a scene change
    if (capacity == 0) return DestroyPrefab(url);
    if (IsPersistent(url)) return;

    // Erasing before inserting keeps each url in the list once, with the panel closed last at the
    // front.
    std::erase(panelNamesToDispose, url);
    panelNamesToDispose.insert(panelNamesToDispose.begin(), url);
    // Goes from the oldest entry to the newest. With capacity 2 and [C, B, A], A is destroyed, but
    // if A is active again it stays listed and B is tried. The list can therefore stay longer than
    // the capacity. `entry` is used again after DisposeIfLoaded, so nothing on that path may
    // change the list.
    for (auto i = std::ssize(panelNamesToDispose); i-- > 0 && std::ssize(panelNamesToDispose) > capacity;) {
        const auto entry = panelNamesToDispose.begin() + i;
        if (DisposeIfLoaded(*entry, true)) panelNamesToDispose.erase(entry);
    }
}

void UIManager::FlushDispose(bool disposePersistantList, bool inactivatedOnly) {
    HOT_PATCH(UIManager, FlushDispose, disposePersistantList, inactivatedOnly);
    // Going backwards, an erased entry doesn't shift those still to be visited.
    for (auto i = std::ssize(panelNamesToDispose); i-- > 0;) {
        const auto entry = panelNamesToDispose.begin() + i;
        if (DisposeIfLoaded(*entry, inactivatedOnly)) panelNamesToDispose.erase(entry);
    }
    if (!disposePersistantList) return;
    // The urls stay in `persistantList`, since only their panels go.
    for (const String& url : persistantList) DisposeIfLoaded(url, inactivatedOnly);
}

// Returns true only if a panel was destroyed, so callers keep the entries of panels that are still
// active or not loaded.
bool UIManager::DisposeIfLoaded(const String& url, bool inactivatedOnly) {
    const LuaBehaviour* panel = GetPanel(url);
    if (panel == nullptr || (inactivatedOnly && panel->Owner().IsActiveSelf())) return false;
    DestroyPrefab(url);
    return true;
}

// Returns the new branch, or null if the panel, the placeholder or the template can't be had. A
// node that already has children counts as filled and is returned without loading anything.
GameObject* UIManager::LoadSplitPrefab(const Shared<engine::LuaTable>& iView, const String& uiid,
                                       const String& branchName, bool iRefreshAnima) {
    HOT_PATCH(UIManager, LoadSplitPrefab, iView, uiid, branchName, iRefreshAnima);
    const Ref<LuaBehaviour> panel = dynamic_cast<LuaBehaviour*>(iView->Get(LUA_VIEW_PREFIX_SELF).GetObject());
    if (!panel) {
        Log::Error(Format("LoadSplitPrefab():LuaView节点取得失败!(Node:{0})", LUA_VIEW_PREFIX_SELF));
        return nullptr;
    }
    const Ref<Transform> placeholder = branchName.IsNullOrEmpty() ? nullptr : panel->GetTransform().Find(branchName);
    if (!placeholder) {
        Log::Error(
            Format("FillLuaView():拆分预制体节点属性填充失败!(主UI:{0} Node:{1})", panel->panelName(), branchName));
        return nullptr;
    }
    if (placeholder->ChildCount() > 0) return &placeholder->Owner();

    Log::Info(Format("加载枝干prefab：{0}/{1}", uiid, branchName));
    const String url = Format("{0}_splited/{1}", uiid, branchName);
    const Ref<GameObject> branch = InstantiateTemplate(url);
    // The key is the panel and not the branch, so the branch's resources are held for as long as
    // the panel's other ones.
    KeepTemplateLoaded(url, *panel);
    if (!branch) {
        Log::Error(Format("LoadSplitPrefab():加载&实例化失败!(Path:{0})", url));
        return nullptr;
    }

    Transform& top = branch->GetTransform();
    // InstantiateTemplate left the branch under the UI canvas. It moves first, because the local
    // position and offsets copied below are relative to the parent.
    top.SetParent(&panel->GetTransform());
    top.SetSiblingIndex(placeholder->SiblingIndex());
    if (!GameSetting::Instance().isUseNewLuaView) panel->LoadSplitGetLuaViewFunction(top);
    TakePlaceholdersPlace(*branch, *placeholder);
    LuaBehaviour::LoadResSub(top, panel.Get());
    auto* canvas = branch->GetComponent<engine::Canvas>();
    const auto* placeholderCanvas = placeholder->GetComponent<engine::Canvas>();
    if (canvas != nullptr && placeholderCanvas != nullptr) canvas->sortingOrder = placeholderCanvas->sortingOrder;
    // Detached before it is destroyed, so that the steps below don't meet the placeholder in the
    // panel's tree even if the destruction takes effect later.
    placeholder->SetParent(nullptr);
    GameObject::Destroy(&placeholder->Owner());

    panel->SetLuaView(*panel, iView, branchName);
    panel->DFSOrder(top);
    if (iRefreshAnima) panel->RefreshAnimator();
    return branch.Get();
}

}  // namespace rail::ui
