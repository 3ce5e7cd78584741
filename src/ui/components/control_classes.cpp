/*
 * Registers the interactive components: buttons, drag surfaces, toggles, sliders and input fields.
 * DescribeControlComponents runs one function per group, and inside a group a base class or an
 * enumeration is added before the class that uses it. Plain members become fields, accessors
 * become properties, and small adapter functions cover the cases where the C++ signature doesn't
 * suit a script. Default arguments are listed beside the method, because a C++ method pointer
 * doesn't carry them.
 */
#include "engine/scene/game_object.h"
#include "ui/components/component_classes.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_controls.h"
#include "ui/components/ui_drag.h"
#include "ui/components/ui_input_field.h"
#include "ui/support/runtime_field.h"

namespace rail::ui {

namespace {

// The event is a template argument, so each of the three registrations gets its own plain function
// with nothing to capture. Listeners add up: a second call doesn't replace the first listener.
template <auto event>
void AddGestureListener(ButtonExtension& button, std::function<void()> listener) {
    // An empty function is dropped here, since calling one when the event fires would throw.
    if (listener) (button.*event).Add(std::move(listener));
}

void DescribeButtonControls(ClassRegistry& classes) {
    // The step counter and isHandled aren't registered. A script that wants the next click
    // accepted at once calls ResetClickFrameRecord, which sets the counter to the interval.
    classes.Add<ButtonExtension, engine::Button>("ButtonExtension")
        .Field("LongPressDuration", &ButtonExtension::LongPressDuration)
        .Field("clickIntervalFrame", &ButtonExtension::clickIntervalFrame)
        .Method("OnLongPress", AddGestureListener<&ButtonExtension::onLongPress>)
        .Method("OnMoveEnter", AddGestureListener<&ButtonExtension::onMoveEnter>)
        .Method("OnMoveExit", AddGestureListener<&ButtonExtension::onMoveExit>)
        .Method("ResetClickFrameRecord", &ButtonExtension::ResetClickFrameRecord);
    using C = ButtonMultipleInOneExtension;
    // The names are paired with the values by hand, so a new enumerator has to be added here as
    // well before it can be used by name.
    classes.AddEnumeration<ScrollDirect>(
        "ScrollDirect",
        {{"None", ScrollDirect::None}, {"Horizontal", ScrollDirect::Horizontal}, {"Vertical", ScrollDirect::Vertical}});
    // Writing the CanDrag field changes only that flag, while SetCanDrag also resets TrueDrag and
    // replaces the parent. IsDraging and TrueDrag have a getter and no setter, as the drag events
    // maintain them. Reading ParentExcute isn't passive: it may search for a scroll view, cache it
    // and set ScrollDirect. SetCanDrag takes its last two arguments from the list, so
    // SetCanDrag(true) means no parent and no search.
    classes.Add<C, ButtonExtension>("ButtonMultipleInOneExtension")
        .Field("CanDrag", &C::CanDrag)
        .Field("LimitDis", &C::LimitDis)
        .Field("ScrollDirect", &C::scrollDirect)
        .Field("AutoFindParent", &C::AutoFindParent)
        .Property("IsDraging", GetField<&C::IsDraging>)
        .Property("TrueDrag", GetField<&C::TrueDrag>)
        .Property("ParentExcute", GetLazily<&C::ParentExcute>)
        .Method("SetCanDrag", &C::SetCanDrag, {nullptr, false})
        .Method("Clear", &C::Clear);
}

void DescribeButtons(ClassRegistry& classes) {
    // LongPressDuration and ClickIntervalFrame are members of UIBtn, separate from the similar
    // fields of ButtonExtension, so writing one here doesn't by itself change the other. Btn and
    // Img use GetLazily, so the first read may initialize the component. The callback names are
    // properties with a getter only, and the Set...Function methods are registered next to them.
    classes.Add<UIBtn, UIAssetView>("UIBtn")
        .Field("clickSoundType", &UIBtn::clickSoundType)
        .Field("soundId", &UIBtn::soundId)
        .Field("isOriginPack", &UIBtn::isOriginPack)
        .Field("soundOriginPackUrl", &UIBtn::soundOriginPackUrl)
        .Field("IsCanLongPress", &UIBtn::IsCanLongPress)
        .Field("LongPressDuration", &UIBtn::LongPressDuration)
        .Field("ClickIntervalFrame", &UIBtn::ClickIntervalFrame)
        .Field("IsMove", &UIBtn::IsMove)
        .Property("Btn", GetLazily<&UIBtn::Btn>)
        .Property("Img", GetLazily<&UIBtn::Img>)
        .Property("Click", &UIBtn::Click)
        .Property("LongPress", &UIBtn::LongPress)
        .Property("MoveEnter", &UIBtn::MoveEnter)
        .Property("MoveExit", &UIBtn::MoveExit)
        .Property("clickCallBackName", &UIBtn::clickCallBackName)
        .Property("longPressCallBackName", &UIBtn::longPressCallBackName)
        .Property("moveEnterCallBackName", &UIBtn::moveEnterCallBackName)
        .Property("moveExitCallBackName", &UIBtn::moveExitCallBackName)
        .Method("SetClickFunction", &UIBtn::SetClickFunction)
        .Method("SetLongPressFunction", &UIBtn::SetLongPressFunction)
        .Method("SetMoveEnterFunction", &UIBtn::SetMoveEnterFunction)
        .Method("SetMoveExitFunction", &UIBtn::SetMoveExitFunction)
        .Method("SetExtraBtnClick", &UIBtn::SetExtraBtnClick)
        .Method("SetClickParam", &UIBtn::SetClickParam)
        .Method("SetBtnInteractable", &UIBtn::SetBtnInteractable)
        .Method("BtnClick", &UIBtn::BtnClick)
        .Method("BtnLongPress", &UIBtn::BtnLongPress)
        .Method("BtnMoveEnter", &UIBtn::BtnMoveEnter)
        .Method("BtnMoveExit", &UIBtn::BtnMoveExit)
        .Method("SetSprite", &UIBtn::SetSprite)
        .Method("SetMaterial", &UIBtn::SetMaterial)
        .Method("SetColor", &UIBtn::SetColor)
        .Method("SetPolygonEnable", &UIBtn::SetPolygonEnable)
        .Method("SetNativeSize", &UIBtn::SetNativeSize)
        .Method("GetSize", &UIBtn::GetSize);
    using C = UIButtonMultipleInOne;
    // Extends UIBtn, so the click, long press and hover members above are available here too and
    // only the drag members are added. OnBeginDrag, OnDrag and OnEndDrag are registered as
    // methods, so they can also be called by name.
    classes.Add<C, UIBtn>("UIButtonMultipleInOne")
        .Field("IsCanDrag", &C::IsCanDrag)
        .Property("BeginDrag", &C::BeginDrag)
        .Property("Drag", &C::Drag)
        .Property("EndDrag", &C::EndDrag)
        .Property("beginDragCallBackName", &C::beginDragCallBackName)
        .Property("onDragCallBackName", &C::onDragCallBackName)
        .Property("endDragCallBackName", &C::endDragCallBackName)
        .Method("SetBeginDragFunction", &C::SetBeginDragFunction)
        .Method("SetDragFunction", &C::SetDragFunction)
        .Method("SetEndDragFunction", &C::SetEndDragFunction)
        .Method("OnBeginDrag", &C::OnBeginDrag)
        .Method("OnDrag", &C::OnDrag)
        .Method("OnEndDrag", &C::OnEndDrag);
}

void DescribeDragSurfaces(ClassRegistry& classes) {
    // Registered without members, as the base of DragGraphicExtension.
    classes.Add<UIEmpty4Raycast, engine::Graphic>("UIEmpty4Raycast");
    classes.Add<DragGraphicExtension, UIEmpty4Raycast>("DragGraphicExtension")
        .Property("BeginDragAction", &DragGraphicExtension::BeginDragAction)
        .Property("OnDragAction", &DragGraphicExtension::OnDragAction)
        .Property("EndDragAction", &DragGraphicExtension::EndDragAction)
        .Method("SetDragEvent", &DragGraphicExtension::SetDragEvent);
    // SetDragEvent has two defaults here, so its last two handlers may be left out. The method of
    // the same name in DragGraphicExtension has none and needs all its arguments.
    classes.Add<UIDrag, UIBase>("UIDrag")
        .Property("drag", &UIDrag::drag)
        .Property("OnBeginDrag", &UIDrag::OnBeginDrag)
        .Property("OnDrag", &UIDrag::OnDrag)
        .Property("OnEndDrag", &UIDrag::OnEndDrag)
        .Method("SetDragEvent", &UIDrag::SetDragEvent, {nullptr, nullptr});
}

void DescribeTogglesAndSliders(ClassRegistry& classes) {
    classes.Add<UIToggle, UIBase>("UIToggle")
        .Property("Toggle", GetLazily<&UIToggle::Toggle>)
        .Property("ToggleEvent", &UIToggle::ToggleEvent)
        .Property("ToggleClickAction", &UIToggle::ToggleClickAction)
        .Method("IsOn", &UIToggle::IsOn)
        .Method("SetToggleEvent", &UIToggle::SetToggleEvent)
        .Method("SetIsOn", &UIToggle::SetIsOn)
        .Method("ToggleClick", &UIToggle::ToggleClick);
    // SliderType names both this enumeration and the field of UISlider below, which refers to the
    // C++ member sliderType.
    classes.AddEnumeration<SliderType>(
        "SliderType", {{"None", SliderType::None}, {"Normal", SliderType::Normal}, {"Engine", SliderType::Engine}});
    // IsUp is a plain member, but it is registered as a property with generated accessors for
    // reading and writing. The defaults fill the arguments from the end: one flag for
    // SetMinAndMaxValue, two handlers for SetSliderEvent.
    classes.Add<UISlider, UIBase>("UISlider")
        .Field("SliderType", &UISlider::sliderType)
        .Field("values", &UISlider::values)
        .Field("ScrollTime", &UISlider::ScrollTime)
        .Property("IsUp", GetField<&UISlider::IsUp>, SetField<&UISlider::IsUp>)
        .Property("slider", GetLazily<&UISlider::slider>)
        .Property("SliderValueEvent", &UISlider::SliderValueEvent)
        .Property("SliderDownEvent", &UISlider::SliderDownEvent)
        .Property("SliderUpEvent", &UISlider::SliderUpEvent)
        .Method("SetMinAndMaxValue", &UISlider::SetMinAndMaxValue, {false})
        .Method("SetSliderValue", &UISlider::SetSliderValue)
        .Method("SetSliderEvent", &UISlider::SetSliderEvent, {nullptr, nullptr})
        .Method("SliderValue", &UISlider::SliderValue)
        .Method("OnPointerDown", &UISlider::OnPointerDown)
        .Method("OnPointerUp", &UISlider::OnPointerUp);
}

void DescribeInputField(ClassRegistry& classes) {
    using C = UIInputField;
    // Added before UIInputField, whose Custom field is registered below.
    classes.AddEnumeration<InputFieldCustom>("InputFieldCustom", {{"None", InputFieldCustom::None},
                                                                  {"Special", InputFieldCustom::Special},
                                                                  {"Normal", InputFieldCustom::Normal},
                                                                  {"CharLimit", InputFieldCustom::CharLimit}});
    // Img is read and written as a plain member, while Input goes through GetLazily and may be
    // initialized by the first read. The three adapters at the end are lambdas without captures;
    // the plus sign turns each into a function pointer, whose parameter types the registry can
    // deduce.
    classes.Add<C, UIAssetView>("UIInputField")
        .Field("Custom", &C::Custom)
        .Property("Img", GetField<&C::Img>, SetField<&C::Img>)
        .Property("Input", GetLazily<&C::Input>)
        .Method("SetText", &C::SetText)
        .Method("SetPlaceHolder", &C::SetPlaceHolder)
        .Method("SetCharacterLimit", &C::SetCharacterLimit)
        .Method("SetSprite", &C::SetSprite)
        .Method("ShowPassword", &C::ShowPassword)
        .Method("FocusInputField", &C::FocusInputField)
        .Method("OnValueChange", &C::OnValueChange)
        .Method("RemoveAllListeners", &C::RemoveAllListeners)
        .Method("GetText", &C::GetText)
        .Method("GetLength", &C::GetLength)
        // To scripts, a character is its UTF-16 code unit.
        .Method(
            "MyValidate",
            +[](C&, const String& input, std::int32_t charIndex, std::uint16_t ch) -> std::int32_t {
                // MyValidate needs no object, so the adapter ignores its first parameter. It is
                // there so that scripts call this like any other method of the field.
                return C::MyValidate(input, charIndex, ch);
            })
        .Method(
            "ValidateCharLimit",
            +[](C& field, const String& curText, std::int32_t charIndex, std::uint16_t ch) -> std::int32_t {
                // Needs the field, unlike MyValidate. The unsigned 16-bit character keeps code
                // units from 0x8000 up positive when they are widened to 32 bits.
                return field.ValidateCharLimit(curText, charIndex, ch);
            })
        .Method(
            "CheckText", +[](C& field, std::int32_t maxByteCount) {
                // The explicit cast fixes the registered result type at 32 bits, whatever integer
                // type CheckText returns.
                return static_cast<std::int32_t>(field.CheckText(maxByteCount));
            });
}

}  // namespace

// UIBtn and UIInputField extend UIAssetView, which DescribeComponents adds before it calls this
// function.
void DescribeControlComponents(ClassRegistry& classes) {
    DescribeButtonControls(classes);
    DescribeButtons(classes);
    DescribeDragSurfaces(classes);
    DescribeTogglesAndSliders(classes);
    DescribeInputField(classes);
}

}  // namespace rail::ui
