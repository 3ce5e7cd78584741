#include "base/registry/class_builder.h"
#include "engine/scene/game_object.h"
#include "engine/ui/input_field.h"
#include "engine/ui/slider.h"
#include "engine/ui/ui_classes.h"

namespace rail::engine {

namespace {

template <auto event, class Control, class Signature>
void AddControlListener(Control& control, std::function<Signature> listener) {
    if (listener) (control.*event).Add(std::move(listener));
}

}  // namespace

void DescribeControls(ClassRegistry& classes) {
    classes.AddEnumeration<SelectionState>("Engine.SelectionState", {{"Normal", SelectionState::Normal},
                                                                     {"Highlighted", SelectionState::Highlighted},
                                                                     {"Pressed", SelectionState::Pressed},
                                                                     {"Selected", SelectionState::Selected},
                                                                     {"Disabled", SelectionState::Disabled}});
    classes.Add<Selectable, Behaviour>("Engine.Selectable")
        .Field("interactable", &Selectable::interactable)
        .Property("state", &Selectable::State)
        .Method("IsInteractable", &Selectable::IsInteractable)
        .Method("Select", &Selectable::Select);
    classes.Add<Button, Selectable>("Engine.Button")
        .Method("OnClick", &AddControlListener<&Button::onClick, Button, void()>);
    classes.Add<Toggle, Selectable>("Engine.Toggle")
        .StoredProperty("isOn", &Toggle::IsOn, &Toggle::SetIsOn)
        .Field("checkMark", &Toggle::checkMark)
        .Method("OnValueChanged", &AddControlListener<&Toggle::valueChanged, Toggle, void(bool)>);

    classes.AddEnumeration<SliderDirection>("Engine.SliderDirection", {{"LeftToRight", SliderDirection::LeftToRight},
                                                                       {"RightToLeft", SliderDirection::RightToLeft},
                                                                       {"BottomToTop", SliderDirection::BottomToTop},
                                                                       {"TopToBottom", SliderDirection::TopToBottom}});
    classes.Add<Slider, Selectable>("Engine.Slider")
        .Field("direction", &Slider::direction)
        .StoredProperty("minValue", &Slider::MinValue, &Slider::SetMinValue)
        .StoredProperty("maxValue", &Slider::MaxValue, &Slider::SetMaxValue)
        .StoredProperty("wholeNumbers", &Slider::WholeNumbers, &Slider::SetWholeNumbers)
        .StoredProperty("value", &Slider::GetValue, &Slider::SetValue)
        .Property("normalizedValue", &Slider::NormalizedValue, &Slider::SetNormalizedValue)
        .Field("fillRect", &Slider::fillRect)
        .Field("handleRect", &Slider::handleRect)
        .Method("OnValueChanged", &AddControlListener<&Slider::valueChanged, Slider, void(float)>);

    classes.AddEnumeration<InputContent>("Engine.InputContent",
                                         {{"Standard", InputContent::Standard}, {"Password", InputContent::Password}});
    classes.Add<InputField, Selectable>("Engine.InputField")
        .StoredProperty("characterLimit", &InputField::CharacterLimit, &InputField::SetCharacterLimit)
        .StoredProperty("contentType", &InputField::Content, &InputField::SetContent)
        .StoredProperty("text", &InputField::GetText, &InputField::SetText)
        .Field("textComponent", &InputField::textComponent)
        .Field("placeholder", &InputField::placeholder)
        .Property("isFocused", &InputField::IsFocused)
        .Property("caret", &InputField::Caret)
        .Property("selectionAnchor", &InputField::SelectionAnchor)
        .Method("Activate", &InputField::Activate)
        .Method("Type", &InputField::Type)
        .Method("SetSelection", &InputField::SetSelection)
        .Method("OnValueChanged", &AddControlListener<&InputField::valueChanged, InputField, void(String)>)
        .Method("OnEndEdit", &AddControlListener<&InputField::endEdit, InputField, void(String)>);
}

}  // namespace rail::engine
