/*
 * Decides whether a path has to be loaded and loads it at once or in the background. A background
 * load is wanted as long as `_currentOrder` points to it. Clearing or replacing that pointer
 * doesn't stop the load, but makes its callback give back the key instead of showing the asset.
 */
#include "ui/components/ui_asset_view.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/assets/asset_bundle.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "resources/loading/editor_loader.h"
#include "resources/loading/res_manager.h"
#include "ui/panels/panel_root.h"

namespace rail::ui {

void UIAssetView::ReleaseDynamicLoadGCKey() {
    HOT_PATCH(UIAssetView, ReleaseDynamicLoadGCKey);
    AbandonLoad();
    UnloadDynamicRes(_currentResPath);
    UnloadDynamicRes(_currentMaterialPath);
}

bool UIAssetView::IsLoaded(const engine::Sprite* sprite) {
    return sprite != nullptr && !sprite->HasEnded() && IsLoaded(sprite->texture.Get());
}

bool UIAssetView::NeedsLoad(std::string_view url, bool isAssetLoaded) {
    AbandonLoad();
    // An empty path has no asset to check, so it counts as shown as soon as the current path is
    // empty too.
    const bool isShown = url == _currentResPath.View() && (url.empty() || (isAssetLoaded && IsInCurrentLanguage(url)));
    return _resManager && !isShown;
}

bool UIAssetView::NeedsMaterial(std::string_view path) const {
    return _resManager && (path != _currentMaterialPath.View() || !IsInCurrentLanguage(path));
}

Shared<engine::Material> UIAssetView::SwapMaterial(const String& path) {
    // The old path tells DynamicLoadRes what to release, so it is overwritten afterwards.
    Shared<engine::Material> material(DynamicLoadRes<engine::Material>(_currentMaterialPath, path));
    _currentMaterialPath = path.View();
    return material;
}

Object* UIAssetView::LoadForPanel(const Class& type, std::string_view path) {
    if (!_resManager || path.empty()) return nullptr;
    IPanelRoot* panel = root();
    return _resManager->GetRes(path, type, panel == nullptr ? nullptr : &panel->RootObject());
}

bool UIAssetView::LoadThen(const Class& type, const String& url, bool inBackground, std::function<void()> finish) {
    // Without a background load `finish` has already run when this returns false. The manager is
    // used here unchecked, so callers ask NeedsLoad first, which is false without one.
    if (!inBackground || url.IsNullOrEmpty() || dynamic_cast<ResLoaderEditor*>(_resManager->resloader()) != nullptr) {
        finish();
        return false;
    }
    // The component may be gone when the load ends, so the callback holds a `Ref` and tests it
    // before anything else.
    const auto whenLoaded = [self = Ref(this), url, finish](PreloadOrder& order, engine::AssetLoad& request) {
        if (!self) return;
        const bool isWanted = self->_currentOrder.Get() == &order;
        if (isWanted && request.asset) {
            finish();
        } else {
            if (isWanted) engine::Log::Warning(self->Owner().name.Str() + " can't show " + url.Str() + ": not found");
            self->DropUnwanted(order, url);
        }
        // `finish` may have ended the component or started another load, so both are checked again
        // before the order is cleared.
        if (self && self->_currentOrder.Get() == &order) self->_currentOrder = nullptr;
    };
    IPanelRoot* panel = root();
    const GCKeyStruct key = panel == nullptr ? GCKeyStruct() : panel->GetChildGCKey(*this);
    _currentOrder = _resManager->AddPreload(url, &type, ResType::Other, key, whenLoaded);
    return true;
}

// The load has registered this component's key with its bundle, so this removes it. If what is shown comes from the
// same bundle, the key must be registered again.
void UIAssetView::DropUnwanted(const PreloadOrder& order, const String& url) {
    if (!_resManager || order.gcKey.IsGone()) return;
    _resManager->UnloadRes(url, false, order.gcKey);
    const IPanelRoot* panel = AssignedRoot();
    if (panel == nullptr || !panel->HasChildGCKey(*this) || _currentResPath.IsNullOrEmpty()) return;
    // The result isn't needed, as this call is made to register the key.
    _resManager->GetRes(_currentResPath, *order.type, order.gcKey);
}

}  // namespace rail::ui
