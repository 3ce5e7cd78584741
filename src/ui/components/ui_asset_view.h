#pragma once

#include <functional>
#include <string_view>

#include "engine/render/material.h"
#include "engine/render/sprite.h"
#include "resources/loading/preload_order.h"
#include "ui/components/ui_base.h"

namespace rail::ui {

// The base of components that show one asset and one material, both loaded by path. Each new path releases the
// previous one.
class UIAssetView : public UIBase {
public:
    void ReleaseDynamicLoadGCKey() override;

    const String& CurrentResPath() const { return _currentResPath; }  // "" while it shows what the template had

    // Stored with the template. Most components leave it to scripts to load them.
    String resPath;
    String materialPath;

protected:
    // False once the asset's bundle has been unloaded.
    static bool IsLoaded(const engine::Asset* asset) { return asset != nullptr && !asset->HasEnded(); }
    static bool IsLoaded(const engine::Sprite* sprite);

    // Whether `url` must be loaded: it is new, its asset has been lost, or the language has changed. Either way, any
    // pending load is abandoned.
    bool NeedsLoad(std::string_view url, bool isAssetLoaded);
    bool NeedsMaterial(std::string_view path) const;

    // Both return null for an empty or unknown path.
    template <class T>
    Shared<T> SwapRes(const String& url) {
        Shared<T> asset(DynamicLoadRes<T>(_currentResPath, url));
        _currentResPath = url.View();
        return asset;
    }
    Shared<engine::Material> SwapMaterial(const String& path);

    // Calls `show` with the new asset: at once, or in a later frame if `inBackground` is set and the loader supports
    // it. A background load that fails or is superseded changes nothing. Returns whether the load is pending.
    template <class T>
    bool SwapRes(const String& url, bool inBackground, std::function<void(Shared<T>)> show) {
        return LoadThen(ClassIn(slotOf<T>), url, inBackground,
                        [this, url, show = std::move(show)] { show(SwapRes<T>(url)); });
    }
    bool IsLoadPending() const { return static_cast<bool>(_currentOrder); }  // also while `show` runs for it
    void AbandonLoad() { _currentOrder = nullptr; }

    // Loads under the panel's own key, so the asset stays until the panel is released.
    template <class T>
    T* LoadForPanel(std::string_view path) {
        return static_cast<T*>(LoadForPanel(ClassIn(slotOf<T>), path));
    }

    String _currentResPath = "";
    String _currentMaterialPath = "";

private:
    Object* LoadForPanel(const Class& type, std::string_view path);
    bool LoadThen(const Class& type, const String& url, bool inBackground, std::function<void()> finish);
    void DropUnwanted(const PreloadOrder& order, const String& url);

    Shared<PreloadOrder> _currentOrder;  // the background load that is still wanted
};

}  // namespace rail::ui
