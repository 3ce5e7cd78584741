/*
 * Ties a UI panel to its Lua modules and runs its life from opening to closing. InitPrivate loads
 * the modules and keeps their functions, which the engine's events then call through CallScript,
 * where script errors are logged and go no further. Deserialize opens the panel and arms a fade
 * that the next FixedUpdate starts. Close fades the panel out or hides it at once, and then tells
 * the UI manager. The flags _isClosed and _isActive link these steps, because a panel can be
 * closed or shown again while a script or a fade is still running.
 */
#include "ui/panels/lua_behaviour.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/time_tool.h"
#include "engine/animation/animator.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/canvas.h"
#include "resources/loading/res_manager.h"
#include "ui/panels/ui_manager.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::LuaFunction;
using engine::LuaTable;

namespace {

// The panel width at which the parts in initScaleTrans keep scale 1.
constexpr float unscaledPanelWidth = 2337;

// The script name is both folder and file start: "UIShop" with "View" gives "UIShop/UIShopView".
std::string PanelModule(std::string_view script, std::string_view suffix) {
    return Format("{0}/{0}{1}", script, suffix);
}

// Instantiated objects carry "(Clone)" in their names, so "Shop(Clone)" and "Shop" both give
// "UIShop".
String DefaultScriptName(const engine::GameObject& panel) {
    return "UI" + StringUtility::Replace(panel.name, "(Clone)", "");
}

// Returns null if the module yields anything but a table; the callers decide whether that matters.
Shared<LuaTable> RequireTable(std::string_view module) {
    const Value result = CBus::Instance().luaEnv().Require(module);
    return Shared<LuaTable>(dynamic_cast<LuaTable*>(result.GetObject()));
}

}  // namespace

void LuaBehaviour::InitPrivate() {
    HOT_PATCH(LuaBehaviour, InitPrivate);
    BetterBehaviour::InitPrivate();
    const CBus& bus = CBus::Instance();
    _coroutineManager = bus.Find<CoroutineManager>();
    _resManager = bus.Find<ResManager>();
    _uiManager = bus.Find<UIManager>();
    _canvasGroup = GetComponent<engine::CanvasGroup>();
    _animator = GetComponent<engine::Animator>();
    _canvas = GetComponent<engine::Canvas>();
    // Without Lua the stored functions stay null and CallScript ignores them, so the other methods
    // need no check of their own.
    if (!IsHaveLua) return;

    if (_luaScript.IsNullOrEmpty()) _luaScript = DefaultScriptName(Owner());
    const Shared<LuaTable> functions = LoadScripts();
    // These three are fetched here and not in LoadScripts, so HotFix leaves them as they are. It
    // doesn't run awake again either.
    _script.refresh = functions->GetFunction("refresh");
    _script.enable = functions->GetFunction("enable");
    _script.disenable = functions->GetFunction("disenable");
    // Last, so that awake finds the view bound and the other functions in place.
    CallScript(functions->GetFunction("awake"));
}

// Loads the view and the behaviour module, binds the view, and stores the functions that a reload
// must replace. Only the behaviour table is indispensable: without it this throws, after the view
// has been bound.
Shared<LuaTable> LuaBehaviour::LoadScripts() {
    const std::string behaviourModule = PanelModule(_luaScript, "LuaBehaviour");
    _view = RequireTable(PanelModule(_luaScript, "View"));
    const Shared<LuaTable> parts = RequireTable(behaviourModule);
    _viewFunction = parts ? parts->GetTable(3) : nullptr;

    // HotFix calls this on a panel already in use, so the lists are emptied before the view is
    // bound anew.
    _guidedComponents.clear();
    _btnList.clear();
    SetLuaView(*this, _view);
    if (!GameSetting::Instance().isUseNewLuaView) GetLuaViewFunction(GetTransform());

    Shared<LuaTable> functions = parts ? parts->GetTable(1) : nullptr;
    if (!functions) throw NullReferenceException(behaviourModule + " must return {behaviour, view, view functions}");
    _script.start = functions->GetFunction("start");
    _script.perupdate = functions->GetFunction("perupdate");
    _script.update = functions->GetFunction("update");
    _script.ondestroy = functions->GetFunction("ondestroy");
    _script.serialize = functions->GetFunction("serialize");
    _script.deserialize = functions->GetFunction("deserialize");
    return functions;
}

void LuaBehaviour::HotFix() {
    HOT_PATCH(LuaBehaviour, HotFix);
    _resManager = CBus::Instance().Find<ResManager>();
    _luaScript = DefaultScriptName(Owner());
    // Require would otherwise return the modules already loaded, and LoadScripts would bind the
    // old code again.
    for (const char* suffix : {"View", "ViewFunction", "LuaBehaviour"})
        CBus::Instance().luaEnv().Forget(PanelModule(_luaScript, suffix));
    LoadScripts();
    SerializeHistory();
}

// `function` is a copy because the script may clear the panel.
Value LuaBehaviour::CallScript(Shared<LuaFunction> function, std::span<const Value> arguments) {
    if (!function) return {};
    // Read before the call, because the script may destroy the panel that the error message has to
    // name.
    const String name = Owner().name;
    try {
        return function->Call(arguments);
    } catch (Exception& error) {
        error.AddPlace("Panel " + name.Str());
        engine::Log::Exception(error);
        return {};
    }
}

void LuaBehaviour::Clear() {
    HOT_PATCH(LuaBehaviour, Clear);
    BetterBehaviour::Clear();
    ClearLuaViewFunction(GetTransform());
    _view = _viewFunction = nullptr;
    // Update and refresh are kept, so FixedUpdate and a resumed application still call them on a
    // cleared panel. The remaining functions are reset to null.
    _script = {.update = _script.update, .refresh = _script.refresh};
    _luaScript = nullptr;
    _canvasGroup = nullptr;
    _isPlayCanvasGroupTween = false;
    _animatorCompleteCallBack = callbackConfirm = callbackCancel = nullptr;
    children.clear();
    _btnList.clear();
}

void LuaBehaviour::OnEnable() { CallScript(_script.enable); }
void LuaBehaviour::OnDisable() { CallScript(_script.disenable); }

void LuaBehaviour::Start() {
    BetterBehaviour::Start();
    CallScript(_script.start);
    auto* rect = GetComponent<engine::RectTransform>();
    if (rect == nullptr) return;
    if (applySafeArea) UIManager::ApplySafeArea(*rect);
    // A panel twice as wide as the reference, 4674, gives its parts scale 2. A width of 0 gives
    // scale 0, which the check below skips so that the parts don't vanish.
    const float scale = rect->GetRect().width / unscaledPanelWidth;
    for (const Ref<engine::Transform>& part : initScaleTrans) {
        if (part && scale > 0) part->SetLocalScale({scale, scale, scale});
    }
}

// Runs the script's update function, while Update, once per frame, runs perupdate.
void LuaBehaviour::FixedUpdate() {
    HOT_PATCH(LuaBehaviour, FixedUpdate);
    CallScript(_script.update);
    // The exchange clears the flag as it is read, so each armed fade starts once.
    if (std::exchange(_isPlayCanvasGroupTween, false) && _canvasGroup) {
        const GameSetting& setting = GameSetting::Instance();
        FadeTo(setting.uiOpenStartAlpha, setting.uiOpenTweenTime);
    }
    CheckAwaitedState();
}

void LuaBehaviour::Update() {
    HOT_PATCH(LuaBehaviour, Update);
    CallScript(_script.perupdate);
}

void LuaBehaviour::OnApplicationPause(bool isPaused) {
    pauseStatus = isPaused;
    if (isPaused) return engine::Log::Info("The application paused");
    const LuaManager* lua = LuaMgrHelper::GetMgr();
    // GetPid may be unset and the player null; both are logged as "null".
    const String player = lua != nullptr && lua->GetPid ? lua->GetPid() : String();
    engine::Log::Info(Format("The application resumed for player {0} at {1}", player.IsNull() ? "null" : player.CStr(),
                             TimeTool::UnixTimeStamp()));
    // Reached only on resuming, since the pause branch has already returned.
    CallScript(_script.refresh);
}

void LuaBehaviour::OnDestroy() {
    BetterBehaviour::OnDestroy();
    if (_coroutineManager) _coroutineManager->UnReg(*this);
}

// _isActive records the wanted state, which can differ from the object's own: Close clears it at
// once while the object stays visible until its fade ends.
void LuaBehaviour::SetActive(bool value) {
    HOT_PATCH(LuaBehaviour, SetActive, value);
    _isActive = value;
    Owner().SetActive(value);
}

void LuaBehaviour::Deserialize(const String& initParams) {
    HOT_PATCH(LuaBehaviour, Deserialize, initParams);
    // Reset before the script runs, so that a true value afterwards can only come from a close
    // made during deserialize.
    _isClosed = false;
    SetButtonsInteractable(true);
    LoadDefaultRes();
    const Value argument = initParams;
    CallScript(_script.deserialize, {&argument, 1});
    if (!_isClosed) ArmOpeningFade();  // the script may have closed the panel again
}

// Takes back a close without running deserialize, so the panel keeps its state. A panel that isn't
// closed is left alone; otherwise it would drop to alpha 0 and fade in again.
void LuaBehaviour::UndoClose() {
    if (!std::exchange(_isClosed, false)) return;
    SetButtonsInteractable(true);
    ArmOpeningFade();
}

// Hides the panel at once but leaves the fade to the next FixedUpdate. Panels with an animator are
// skipped. A fade still running is killed first, or it would go on writing alpha.
void LuaBehaviour::ArmOpeningFade() {
    if (!_canvasGroup || _animator) return;
    engine::Tweens::Get().Kill(*_canvasGroup);
    _canvasGroup->alpha = 0;
    _isPlayCanvasGroupTween = true;
}

// Needs a canvas group, which both callers have checked. Killing the old tween keeps two fades
// from writing the same alpha.
Shared<engine::Tween> LuaBehaviour::FadeTo(float alpha, float seconds) {
    engine::CanvasGroup* const group = _canvasGroup.Get();
    engine::Tweens::Get().Kill(*group);
    return engine::TweenTo(
        group, [group] { return group->alpha; }, [group](float value) { group->alpha = value; }, alpha, seconds);
}

// An empty string means that the script has no serialize function, and null that its result
// couldn't be converted to a string.
String LuaBehaviour::SerializeHistory() {
    HOT_PATCH(LuaBehaviour, SerializeHistory);
    if (!_script.serialize) return "";
    const Value state = CallScript(_script.serialize);
    try {
        return Convert<String>::Unbox(state);
    } catch (const Exception& error) {
        engine::Log::Error(Format("Panel {0}: serialize must return a string: {1}", panelName(), error.Message()));
        return nullptr;
    }
}

void LuaBehaviour::Close(bool isAtOnce, bool andReleaseRes) {
    HOT_PATCH(LuaBehaviour, Close, isAtOnce, andReleaseRes);
    StopGuide();
    // Going back closes the current panel also if it has just been closed.
    const bool wasClosed = _isClosed && !_isActive;
    _isActive = false;
    _isClosed = true;
    _isPlayCanvasGroupTween = false;
    SetButtonsInteractable(false);
    // With an animator or without a canvas group there is no fade, so everything happens within
    // this call.
    if (isAtOnce || !_canvasGroup || _animator) {
        SetActive(false);
        if (andReleaseRes) ReleaseRes();
        if (!wasClosed) CallScript(_script.ondestroy);
        if (_uiManager) _uiManager->AfterPanelFadeOut(*this);
        return;
    }
    const GameSetting& setting = GameSetting::Instance();
    // Resources are held until the fade ends because the panel is still visible. The Ref covers a
    // panel destroyed before then.
    FadeTo(setting.uiCloseEndAlpha, setting.uiCloseTweenTime)->onComplete = [panel = Ref(this), andReleaseRes] {
        if (panel) panel->FinishClose(andReleaseRes);
    };
    // Runs as the fade starts, not when it ends.
    if (!wasClosed) CallScript(_script.ondestroy);
}

void LuaBehaviour::FinishClose(bool andReleaseRes) {
    // If the panel was activated again during the fade, _isActive is true and the object stays
    // visible.
    if (!_isActive) SetActive(false);
    if (andReleaseRes) ReleaseRes();
    if (_uiManager) _uiManager->AfterPanelFadeOut(*this);
}

// Closes through the UI manager by url, where Close acts on the panel alone. isSpecial wins over
// isTip, and isInvokeInit matters only for ordinary panels.
void LuaBehaviour::CloseUI(bool isInvokeInit) {
    HOT_PATCH(LuaBehaviour, CloseUI, isInvokeInit);
    if (isSpecial) {
        _uiManager->CloseSpecialUI(url);
    } else if (isTip) {
        _uiManager->CloseTip(url);
    } else {
        _uiManager->ClosePanel(isInvokeInit, url);
    }
}

// The callbacks are copied because they may reopen the panel with others.

void LuaBehaviour::Confirm() {
    HOT_PATCH(LuaBehaviour, Confirm);
    if (const Callback callback = callbackConfirm) callback();
}

void LuaBehaviour::Cancel() {
    HOT_PATCH(LuaBehaviour, Cancel);
    if (const Callback callback = callbackCancel) callback();
}

// Each url is listed once, so one UnregChildPanel undoes any number of registrations.
void LuaBehaviour::RegChildPanel(const String& resUrl) {
    HOT_PATCH(LuaBehaviour, RegChildPanel, resUrl);
    if (std::ranges::find(children, resUrl) == children.end()) children.push_back(resUrl);
}

void LuaBehaviour::UnregChildPanel(const String& resUrl) {
    HOT_PATCH(LuaBehaviour, UnregChildPanel, resUrl);
    std::erase(children, resUrl);
}

// Ignored without a canvas group. A running fade writes the same alpha and will override the
// value.
void LuaBehaviour::SetAlpha(float alpha) {
    if (_canvasGroup) _canvasGroup->alpha = alpha;
}

void LuaBehaviour::SetRaycastBlock(bool isBlocking) {
    if (_canvasGroup) _canvasGroup->blocksRaycasts = isBlocking;
}

// The routine is registered under this panel, which is how OnDestroy can unregister it. StopC must
// be called on the same panel, with the handle returned here.
engine::RoutineHandle LuaBehaviour::StartC(engine::Routine routine) {
    return _coroutineManager->Reg(*this, std::move(routine));
}

void LuaBehaviour::StopC(engine::RoutineHandle routine) { _coroutineManager->Stop(*this, routine); }

String LuaBehaviour::panelName() const { return Owner().name; }

}  // namespace rail::ui
