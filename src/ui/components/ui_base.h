#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "core/util/better_behaviour.h"
#include "engine/lua/value.h"
#include "engine/math/vector.h"
#include "resources/loading/labelled_key.h"

namespace rail {
class ResManager;
}

namespace rail::engine {
class Animator;
class Canvas;
class RectTransform;
class SortingGroup;
}  // namespace rail::engine

namespace rail::ui {

class IPanelRoot;

// The base of a panel's script-visible components: texts, images, buttons, lists. A component knows its panel, sorts
// relative to it, and loads what it shows under a resource key that the panel issues.
class UIBase : public BetterBehaviour, public LabelledKey {
public:
    static constexpr std::string_view embeddedPath = "_embed";  // the resource that came with the template

    void InitPrivate() override;
    void Clear() override;

    // Called by the panel.
    virtual void SetOrder(std::int32_t order);
    virtual void InitEnv(const Shared<engine::LuaTable>& /*env*/) {}
    virtual void SetGuideState(bool isGuide);
    virtual void LoadDefaultRes() {}           // at every opening: loads what the template names
    virtual void ReleaseDynamicLoadGCKey() {}  // overrides call `UnloadDynamicRes` for each current path
    virtual void ReleaseRes();

    // Components that call Lua override these. The first lists all their handler names, for the script generator. The
    // second is the handler that a tutorial step can wait for; null keeps the component out of guide state.
    virtual std::vector<String> CallBackNames() { return {}; }
    virtual String GuideCallBackName() { return {}; }
    // The panel passes its table of handlers to every component it binds.
    virtual void SetViewFunction(Shared<engine::LuaTable> handlers) { ViewFunction = std::move(handlers); }
    // Whether scripts see a table even when the object has no children.
    virtual bool AlwaysHasViewTable() const { return false; }

    // The owning panel. If none was set, adopts the nearest enclosing one with a warning, or logs an error and returns
    // null.
    IPanelRoot* root();
    IPanelRoot* AssignedRoot() const { return _rootObject ? _root : nullptr; }  // never searches or logs
    void SetRoot(IPanelRoot* owner);

    // Child objects made from templates, one per path.
    void SetDynamicGameObject(const String& resPath, float offsetX, float offsetY);
    void HideDynamicGameObject(const String& path);  // an empty path hides all
    void DestroyDynamicGameObject();

    // Placement and appearance (ui_base_placement.cpp).
    virtual void SetActive(bool isActive);
    virtual void SetAlpha(float alpha);
    void SetPosition(engine::Vector3 position);
    void SetPositionX(float x);
    void SetPositionY(float y);
    void SetLocalPosition(engine::Vector3 position);
    void SetLocalPositionOffset(float x, float y);
    // Adapt a position in the 1920 x 1080 reference layout to the parent's size. The side is 1 or -1 to follow that
    // edge, 0 to stay, and anything else to follow the nearer edge if the position is far from the centre.
    void SetLocalPositionX(float x, std::int32_t left);
    void SetLocalPositionY(float y, std::int32_t top);
    void SetAnchoredPosition(engine::Vector2 pos);
    void SetAnchoredPositionX(float x);
    void SetAnchoredPositionY(float y);
    void SetScreenPointToLocalPointInRectangle(engine::Vector2 screenPoint);
    void SetLocalScale(engine::Vector3 scale);
    // Without a positive `tweenTime` the scale is set at once and `onComplete` isn't called.
    void SetLocalScale(float x, float y, float z, float tweenTime, std::function<void()> onComplete);
    void SetWidthHeight(float w, float h) { SetSize({w, h}); }
    void SetSize(engine::Vector2 size);
    void SetWidth(float w);
    void SetHeight(float h);
    void SetLocalEulerAngles(engine::Vector3 rotate);
    void SetLocalEulerAngles(float z) { SetLocalEulerAngles({0, 0, z}); }
    void SetUpDirection(engine::Vector3 up);
    void SetParent(engine::Transform* parent);
    void SelectPlayAnim(const String& name);
    void SetEnableAnimator(bool isEnabled);

    engine::RectTransform& Rect() const;  // throws if the object has a plain transform
    engine::Vector2 GetAnchoredPosition() const;
    float GetAnchoredPositionX() const { return GetAnchoredPosition().x; }
    float GetAnchoredPositionY() const { return GetAnchoredPosition().y; }
    engine::Vector2 GetScreenPos() const;  // zero without an interface camera

    std::string KeyLabel() const override;

    Shared<engine::LuaTable> ViewFunction;
    String CurrFunction;  // the handler that the running tutorial step waits for
    bool IsGuide = false;
    std::function<void()> GuideSuccessCallBack;
    std::int32_t BaseOrder = 0;  // the template's own sorting order
    String animatorControllerPath;

protected:
    // Releases `currentPath` and loads `url` under this component's key. Returns null for an empty or unknown url, and
    // without a resource manager.
    template <class T>
    T* DynamicLoadRes(std::string_view currentPath, std::string_view url, bool isPrefab = false) {
        return static_cast<T*>(DynamicLoadRes(ClassIn(slotOf<T>), currentPath, url, isPrefab));
    }
    // Ignores an empty or embedded path, and does nothing if the component holds no key.
    void UnloadDynamicRes(std::string_view path, bool isPrefab = false);
    // False if the game has changed its language since `path` was loaded, and another file now belongs to it.
    bool IsInCurrentLanguage(std::string_view path) const;

    String CallBackNameFor(std::string_view eventWord) const;  // "Bag_Btn_Close_Click" for "Click"

    Ref<ResManager> _resManager;
    Ref<engine::Animator> _animator;
    Ref<engine::Canvas> _canvas;
    Ref<engine::SortingGroup> _sortingGroup;

private:
    Object* DynamicLoadRes(const Class& type, std::string_view currentPath, std::string_view url, bool isPrefab);
    engine::GameObject* CreateDynamicGameObject(const String& resPath);

    Ref<Object> _rootObject;  // tells whether `_root` is still alive
    IPanelRoot* _root = nullptr;
    std::vector<std::pair<String, Ref<engine::GameObject>>> _dynamicObjects;
    OrderedMap<String, String> _loadedFiles;  // from the path to its variant in the language of that time
};

}  // namespace rail::ui
