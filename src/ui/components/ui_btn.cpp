/*
 * Carries events from the button extension to the Lua handlers and decides on the way whether they
 * may pass. Initialization subscribes to the events and `Clear` unsubscribes and empties the
 * handlers. A click plays its sound, then has to pass the interactable check and the tutorial
 * before any handler runs, while gestures share one simpler check. The draggable button adds drag
 * events on top of this and reports them through the same check. The appearance setters work on
 * the button's image and do nothing if it has none.
 */
#include "ui/components/ui_btn.h"

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/physics/polygon_collider.h"
#include "engine/scene/game_object.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/panel_guide.h"
#include "ui/components/script_strings.h"
#include "ui/panels/panel_root.h"

namespace rail::ui {

void UIBtn::InitPrivate() {
    _btn = GetComponent<ButtonExtension>();
    // Throws before anything is subscribed. A missing image, by contrast, is allowed, which is why
    // the setters below test `Img()`.
    if (!_btn) throw InvalidOperationException("the button " + Owner().name.Str() + " has no ButtonExtension");
    _img = GetComponent<engine::Image>();
    _btn->LongPressDuration = LongPressDuration;
    _btn->clickIntervalFrame = ClickIntervalFrame;
    _btn->ResetClickFrameRecord();

    // Each subscription is made under this component, which is what lets `StopListening` remove it
    // later.
    _btn->onClick.Add(*this, [this] { BtnClick(); });
    if (IsCanLongPress) _btn->onLongPress.Add(*this, [this] { BtnLongPress(); });
    if (IsMove) {
        _btn->onMoveEnter.Add(*this, [this] { BtnMoveEnter(); });
        _btn->onMoveExit.Add(*this, [this] { BtnMoveExit(); });
    }
    _interactable = true;
    UIAssetView::InitPrivate();
}

void UIBtn::Clear() {
    HOT_PATCH(UIBtn, Clear);
    UIAssetView::Clear();
    // The events are cut off before the handlers are emptied, so the extension no longer reaches a
    // button that is half cleared.
    StopListening();
    for (Handler* handler : {&_luaBtnClick, &_luaBtnLongPress, &_luaBtnMoveEnter, &_luaBtnMoveExit}) handler->Set({});
    _clickParams = nullptr;
    _extraBtnClick = nullptr;
}

std::vector<String> UIBtn::CallBackNames() {
    // The click is listed in every case, the rest under the same flags that `InitPrivate` checks
    // when it subscribes, so the names match the events that can arrive.
    std::vector<String> names{clickCallBackName()};
    if (IsCanLongPress) names.push_back(longPressCallBackName());
    if (IsMove) names.insert(names.end(), {moveEnterCallBackName(), moveExitCallBackName()});
    return names;
}

void UIBtn::BtnClick() {
    HOT_PATCH(UIBtn, BtnClick);
    const CBus& bus = CBus::Instance();
    bus.Get<SoundManager>().PlayUISound(clickSoundType, soundId, isOriginPack, soundOriginPackUrl);
    if (!IsInteractable()) return;
    auto& guide = bus.Get<PanelGuide>();
    if (guide.IsBtnClickForbidden()) return;

    const String name = clickCallBackName();  // before a handler can move or destroy the button
    // In guide state a click counts only if `CurrFunction` equals this button's click handler
    // name. With any other name nothing happens after the sound.
    if (!IsGuide) {
        CallClickHandlers();
        const CBus& current = CBus::Instance();  // logging out replaces the bus
        current.Get<LuaManager>().toLuaUIClickErrorLog.CallIfBound(current.currentFrame(), name);
    } else if (CurrFunction == name) {
        // Calls a copy, so the callback may replace or clear `GuideSuccessCallBack` while it runs.
        if (const std::function<void()> success = GuideSuccessCallBack) success();
        // The guide is told before the Lua handlers run, because a handler may log out and replace
        // the bus that `guide` came from.
        guide.StopPanelGuide();
        guide.PanelBtnClick();
        CallClickHandlers();
    }
}

// Unlike a click, a gesture plays no sound and is dropped entirely in guide state. The same holds
// for the two pointer events below.
void UIBtn::BtnLongPress() {
    HOT_PATCH(UIBtn, BtnLongPress);
    if (ReportsGestures()) _luaBtnLongPress.CallIfBound(*this, this, _clickParams);
}

void UIBtn::BtnMoveEnter() {
    HOT_PATCH(UIBtn, BtnMoveEnter);
    if (ReportsGestures()) _luaBtnMoveEnter.CallIfBound(*this, this, _clickParams);
}

void UIBtn::BtnMoveExit() {
    HOT_PATCH(UIBtn, BtnMoveExit);
    if (ReportsGestures()) _luaBtnMoveExit.CallIfBound(*this, this, _clickParams);
}

void UIBtn::SetSprite(const String& url) {
    HOT_PATCH(UIBtn, SetSprite, url);
    // The image is tested first, so no sprite is loaded for a button that couldn't show it.
    if (Img() && NeedsLoad(url, IsLoaded(_img->GetSprite().Get()))) _img->SetSprite(SwapRes<engine::Sprite>(url));
}

void UIBtn::SetMaterial(const String& path) {
    HOT_PATCH(UIBtn, SetMaterial, path);
    if (Img() && NeedsMaterial(path)) _img->SetMaterial(SwapMaterial(path));
}

void UIBtn::SetColor(const String& colorStr) {
    if (Img()) _img->SetColor(ParseColor(colorStr));
}

void UIBtn::SetPolygonEnable(bool enable) {
    // The search includes inactive objects, so a collider on a hidden child can be switched too.
    if (auto* polygon = Owner().GetComponentInChildren<engine::PolygonCollider>(engine::Inactive::Include))
        polygon->SetEnabled(enable);
}

void UIBtn::SetNativeSize() {
    if (Img()) _img->SetNativeSize();
}

ButtonExtension* UIBtn::Btn() {
    // `_btn` is filled in by `InitPrivate`, so `Init` has to come before the read. `Img` does the
    // same for the image.
    Init();
    return _btn.Get();
}

engine::Image* UIBtn::Img() {
    Init();
    return _img.Get();
}

engine::Vector2 UIBtn::GetSize() const { return Rect().SizeDelta(); }

bool UIBtn::IsInteractable() const {
    // Uses the assigned panel because `root()` might search and log on every event. A button
    // without a panel still works, and one on a closing panel doesn't.
    const IPanelRoot* panel = AssignedRoot();
    return _interactable && (panel == nullptr || !panel->IsClosing());
}

void UIBtn::CallClickHandlers() {
    _luaBtnClick.Call(*this, this, _clickParams);
    // The copy keeps the function alive if it calls `Clear` or `SetExtraBtnClick` on this button.
    if (const std::function<void()> extra = _extraBtnClick) extra();
}

void UIBtn::StopListening() {
    // The extension is null if the button was never initialized or initialization threw.
    if (!_btn) return;
    // Goes through all four events whatever the flags say, since `IsCanLongPress` and `IsMove` may
    // have changed after the subscription.
    for (auto* event : {&_btn->onClick, &_btn->onLongPress, &_btn->onMoveEnter, &_btn->onMoveExit}) {
        event->Remove(*this);
    }
}

void UIButtonMultipleInOne::InitPrivate() {
    _selfbtn = GetComponent<ButtonMultipleInOneExtension>();
    // Checked ahead of the base initialization, so a missing extension throws before the click is
    // subscribed.
    if (!_selfbtn) {
        throw InvalidOperationException("the button " + Owner().name.Str() + " has no ButtonMultipleInOneExtension");
    }
    UIBtn::InitPrivate();
    _selfbtn->SetCanDrag(IsCanDrag, nullptr, true);
    if (!IsCanDrag) return;
    _selfbtn->beginDrag = [self = Ref(this)](engine::PointerEvent& event) { self->OnBeginDrag(event); };
    _selfbtn->onDrag = [self = Ref(this)](engine::PointerEvent& event) { self->OnDrag(event); };
    _selfbtn->endDrag = [self = Ref(this)](engine::PointerEvent& event) { self->OnEndDrag(event); };
}

void UIButtonMultipleInOne::Clear() {
    HOT_PATCH(UIButtonMultipleInOne, Clear);
    // Undoes initialization in reverse: the drag side goes first and the ordinary button last.
    if (_selfbtn) _selfbtn->Clear();
    for (DragHandler* handler : {&_luaBtnBeginDrag, &_luaBtnDrag, &_luaBtnEndDrag}) handler->Set({});
    UIBtn::Clear();
}

std::vector<String> UIButtonMultipleInOne::CallBackNames() {
    std::vector<String> names = UIBtn::CallBackNames();
    if (IsCanDrag) names.insert(names.end(), {beginDragCallBackName(), onDragCallBackName(), endDragCallBackName()});
    return names;
}

void UIButtonMultipleInOne::Report(const DragHandler& handler, engine::PointerEvent& event) {
    if (ReportsGestures()) handler.Call(*this, this, _clickParams, &event);
}

}  // namespace rail::ui
