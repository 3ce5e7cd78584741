#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "core/util/better_behaviour.h"
#include "engine/lua/value.h"
#include "engine/time/routine.h"
#include "resources/loading/labelled_key.h"
#include "resources/loading/res_gc_key.h"
#include "ui/panels/panel_root.h"
#include "ui/panels/view_binder.h"

namespace rail {
class CoroutineManager;
class ResManager;
}  // namespace rail

namespace rail::engine {
class Animator;
class Canvas;
class CanvasGroup;
class Tween;
}  // namespace rail::engine

namespace rail::ui {

class UIBtn;
class UIManager;
class UIPrefab;

// The root of a panel. It loads the panel's Lua modules, describes its components to them in a view table, and forwards
// the life cycle. For the panel "Bag" the modules are
//
//     UIBag/UIBagView            returns the view table, which is then filled
//     UIBag/UIBagLuaBehaviour    returns {life cycle functions, view table, the components' handlers}
//
// An error in a life cycle function is logged, and the panel carries on.
class LuaBehaviour : public BetterBehaviour, public IPanelRoot, public IResGCKey, public LabelledKey, ViewBinder {
public:
    using Callback = std::function<void()>;

    void InitPrivate() override;  // throws if a module can't be loaded
    void Clear() override;
    void HotFix();  // reloads the modules

    // Opening and closing. Without an animator, a panel with a canvas group fades in and out.
    virtual void SetActive(bool value);
    void Deserialize(const String& initParams);
    void UndoClose();  // for a panel that is reopened without `Deserialize`
    String SerializeHistory();
    virtual void Close(bool isAtOnce, bool andReleaseRes);  // unless `isAtOnce`, it may fade out first
    void CloseUI(bool isInvokeInit = false);                // asks the manager
    void Confirm();
    void Cancel();
    void RegChildPanel(const String& resUrl);
    void UnregChildPanel(const String& resUrl);
    void SetAlpha(float alpha);
    void SetRaycastBlock(bool isBlocking);

    engine::RoutineHandle StartC(engine::Routine routine);  // ends with the panel
    void StopC(engine::RoutineHandle routine);

    // The components (panel_components.cpp). `SetLuaView` fills `table`, or a new one, with the components below
    // `self`; `iSplitNode` restricts it to one child.
    Shared<engine::LuaTable> SetLuaView(engine::Component& self, Shared<engine::LuaTable> table = {},
                                        std::string_view iSplitNode = {});
    Shared<engine::LuaTable> SetLuaParam(UIList& list);  // returns the list's table
    void SetTableToUIPrefab(UIPrefab* prefab);
    // The older binding, by name prefix. It runs in addition when `isUseNewLuaView` is off.
    void GetLuaViewFunction(engine::Transform& top);
    void GetLuaViewFunctionBase(engine::Transform& child);
    void InitUIBase(engine::Transform& node);
    void LoadSplitGetLuaViewFunction(engine::Transform& branch);

    engine::GameObject* GetRes(const String& path, engine::Transform* parent);  // instantiates a template; throws
    void LoadDefaultRes() { LoadResSub(GetTransform(), this); }
    void ReleaseRes();
    void TestResource();  // Ctrl+R releases, Ctrl+L loads
    static void LoadResSub(engine::Transform& top, IPanelRoot* panel);
    static void ReleaseResSub(engine::Transform& top);
    static void ClearLuaViewFunction(engine::Transform& top);
    // The same by name prefix, for hot patches.
    static void Obsolete_ReleaseResSub(engine::Transform& top);
    static void Obsolete_ClearLuaViewFunction(engine::Transform& top);

    void SetCanvasOrder(std::int32_t order);
    void DFSOrder(engine::Transform& top);  // gives the components below `top` the panel's order

    void SetAllGuideFunction(const String& currFunction, const Callback& callback);
    void StopGuide();

    // Animator states (panel_animation.cpp). The first two are ignored without an animator; the last two report their
    // end through the `UIAnimator` beside the animator.
    void PlayAnim(const String& name, Callback onComplete = {}, float speed = 1);
    void PlayAnimOnce(const String& name, Callback onComplete = {});
    void SelectPlayAnim(UIBase& uiBase, const String& name, Callback onComplete = {});
    void PlayAnimCallBack(const String& name, Callback onCallBack);
    void RefreshAnimator();
    void SetEnableAnimator(bool isEnabled);
    bool CanPlayAnim(std::string_view name) const;

    String panelName() const override;
    Object& RootObject() override { return *this; }
    bool IsClosing() const override { return _isClosed && !_isActive && IsActive(); }
    bool isHardGCKey() const override { return _isHardGCKey; }
    void SetHardGCKey(bool isHard) { _isHardGCKey = isHard; }
    bool isActive() const { return _isActive; }  // false from the start of the closing fade
    std::string KeyLabel() const override { return "[LuaBHV]" + ToText(); }

    // Set by the template.
    String _luaScript;  // empty means "UI" and the object's name
    bool IsHaveLua = true;
    bool IsDisableUIOrder = false;
    bool applySafeArea = true;
    bool isCloseOtherPanel = true;
    bool isGoBack = true;  // may enter the history
    bool isTip = false;
    bool isInQueue = false;
    bool isGuidePanel = false;
    bool isChild = false;
    bool isAtBottom = false;
    std::vector<Ref<engine::Transform>> initScaleTrans;  // scaled to the panel's width at start
    String animatorControllerPath;                       // for warnings

    // Set by the managers.
    String url = "";
    bool isSpecial = false;
    bool IsGuide = false;
    Callback callbackConfirm, callbackCancel;

    std::vector<String> children;  // urls of panels that stay open with this one
    std::int32_t CurrOrder = 0;
    bool pauseStatus = false;
    bool IsPlayAnimator = false;  // a state of the panel's own animator is awaited
    bool IsSelectPlayAnimator = false;

protected:
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnApplicationPause(bool isPaused) override;

private:
    struct Script {
        Shared<engine::LuaFunction> start, perupdate, update, ondestroy, serialize, deserialize;
        Shared<engine::LuaFunction> refresh, enable, disenable;
    };

    void FixedUpdate() override;
    void Update() override;

    Shared<engine::LuaTable> LoadScripts();  // returns the life cycle functions
    Value CallScript(Shared<engine::LuaFunction> function, std::span<const Value> arguments = {});
    void ArmOpeningFade();
    Shared<engine::Tween> FadeTo(float alpha, float seconds);
    void FinishClose(bool andReleaseRes);
    void SetButtonsInteractable(bool isInteractable);

    void OnViewTable(engine::Component& self, const Shared<engine::LuaTable>& table) override;
    void OnChild(UIBase& child) override;
    bool NeedsViewTable(UIBase& child) const override;
    Shared<engine::LuaTable> Environment() const override { return _view; }
    void GiveHandlers(UIBase& component);

    void AwaitState(const String& name, Callback onComplete);
    void CheckAwaitedState();
    void PlayOnPart(engine::Animator& animator, const String& name, Callback onComplete);

    Ref<ResManager> _resManager;
    Ref<CoroutineManager> _coroutineManager;
    Ref<UIManager> _uiManager;
    Ref<engine::Canvas> _canvas;
    Ref<engine::CanvasGroup> _canvasGroup;
    Ref<engine::Animator> _animator;
    Ref<engine::Animator> _animator_select;

    Shared<engine::LuaTable> _view;
    Shared<engine::LuaTable> _viewFunction;
    Script _script;
    std::vector<Ref<UIBase>> _guidedComponents;
    std::vector<Ref<UIBtn>> _btnList;  // buttons with children; switched off while closed
    OrderedMap<Ref<UIPrefab>, Shared<engine::LuaTable>> _uiPrefabDic;

    String _animatorName;
    Callback _animatorCompleteCallBack;
    bool _isActive = false;
    bool _isClosed = false;
    bool _isPlayCanvasGroupTween = false;  // the opening fade starts in the next fixed step
    bool _isHardGCKey = false;
};

}  // namespace rail::ui
