#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/ui/image.h"
#include "ui/audio/sound_manager.h"
#include "ui/components/button_extension.h"
#include "ui/components/script_handler.h"
#include "ui/components/ui_asset_view.h"

namespace rail::ui {

// A panel's button: plays the click sound, obeys the tutorial and calls the Lua functions named after it. It needs a
// `ButtonExtension` on the same object.
class UIBtn : public UIAssetView {
public:
    using Handler = ScriptHandler<UIBtn*, String>;  // receives the button and its click parameter

    void InitPrivate() override;
    void Clear() override;
    std::vector<String> CallBackNames() override;
    String GuideCallBackName() override { return clickCallBackName(); }

    void SetClickFunction(Handler::Function function) { _luaBtnClick.Set(std::move(function)); }
    void SetLongPressFunction(Handler::Function function) { _luaBtnLongPress.Set(std::move(function)); }
    void SetMoveEnterFunction(Handler::Function function) { _luaBtnMoveEnter.Set(std::move(function)); }
    void SetMoveExitFunction(Handler::Function function) { _luaBtnMoveExit.Set(std::move(function)); }
    void SetExtraBtnClick(std::function<void()> btnClick) { _extraBtnClick = std::move(btnClick); }
    void SetClickParam(const String& clickParam) { _clickParams = clickParam; }
    // A button that is switched off keeps its look and its click sound, but calls nothing.
    void SetBtnInteractable(bool interactable) { _interactable = interactable; }

    void BtnClick();  // calling it directly skips the click interval
    void BtnLongPress();
    void BtnMoveEnter();
    void BtnMoveExit();

    void SetSprite(const String& url);
    void SetMaterial(const String& path);
    void SetColor(const String& colorStr);
    void SetPolygonEnable(bool enable);
    void SetNativeSize();

    ButtonExtension* Btn();
    engine::Image* Img();  // may be null
    engine::Vector2 GetSize() const;
    // The functions that the events would call now.
    Handler::Function Click() const { return _luaBtnClick.Find(*this); }
    Handler::Function LongPress() const { return _luaBtnLongPress.FindIfBound(*this); }
    Handler::Function MoveEnter() const { return _luaBtnMoveEnter.FindIfBound(*this); }
    Handler::Function MoveExit() const { return _luaBtnMoveExit.FindIfBound(*this); }
    String clickCallBackName() const { return _luaBtnClick.Name(*this); }
    String longPressCallBackName() const { return _luaBtnLongPress.Name(*this); }
    String moveEnterCallBackName() const { return _luaBtnMoveEnter.Name(*this); }
    String moveExitCallBackName() const { return _luaBtnMoveExit.Name(*this); }

    UISoundType clickSoundType = UISoundType::Null;
    std::int32_t soundId = -1;  // replaces the sound type
    bool isOriginPack = false;  // plays `soundOriginPackUrl` instead
    String soundOriginPackUrl;
    // These four are read once, at initialization.
    bool IsCanLongPress = false;
    float LongPressDuration = 0.9f;
    std::int32_t ClickIntervalFrame = 3;
    bool IsMove = false;  // reports the pointer entering and leaving

protected:
    bool ReportsGestures() const { return IsInteractable() && !IsGuide; }

    String _clickParams = "";

private:
    bool IsInteractable() const;
    void CallClickHandlers();
    void StopListening();

    Ref<ButtonExtension> _btn;
    Ref<engine::Image> _img;
    Handler _luaBtnClick{"Click"};
    Handler _luaBtnLongPress{"LongPress"};
    Handler _luaBtnMoveEnter{"MoveEnter"};
    Handler _luaBtnMoveExit{"MoveExit"};
    std::function<void()> _extraBtnClick;
    bool _interactable = false;
};

// A button that can also be dragged. It needs a `ButtonMultipleInOneExtension` on the same object.
class UIButtonMultipleInOne final : public UIBtn {
public:
    using DragHandler = ScriptHandler<UIBtn*, String, engine::PointerEvent*>;

    void InitPrivate() override;
    void Clear() override;
    std::vector<String> CallBackNames() override;

    void SetBeginDragFunction(DragHandler::Function function) { _luaBtnBeginDrag.Set(std::move(function)); }
    void SetDragFunction(DragHandler::Function function) { _luaBtnDrag.Set(std::move(function)); }
    void SetEndDragFunction(DragHandler::Function function) { _luaBtnEndDrag.Set(std::move(function)); }

    void OnBeginDrag(engine::PointerEvent& event) { Report(_luaBtnBeginDrag, event); }
    void OnDrag(engine::PointerEvent& event) { Report(_luaBtnDrag, event); }
    void OnEndDrag(engine::PointerEvent& event) { Report(_luaBtnEndDrag, event); }

    DragHandler::Function BeginDrag() const { return _luaBtnBeginDrag.Find(*this); }
    DragHandler::Function Drag() const { return _luaBtnDrag.Find(*this); }
    DragHandler::Function EndDrag() const { return _luaBtnEndDrag.Find(*this); }
    String beginDragCallBackName() const { return _luaBtnBeginDrag.Name(*this); }
    String onDragCallBackName() const { return _luaBtnDrag.Name(*this); }
    String endDragCallBackName() const { return _luaBtnEndDrag.Name(*this); }

    bool IsCanDrag = false;  // read once, at initialization

private:
    void Report(const DragHandler& handler, engine::PointerEvent& event);

    Ref<ButtonMultipleInOneExtension> _selfbtn;
    DragHandler _luaBtnBeginDrag{"BeginDrag_MO"};
    DragHandler _luaBtnDrag{"OnDrag_MO"};
    DragHandler _luaBtnEndDrag{"EndDrag_MO"};
};

}  // namespace rail::ui
