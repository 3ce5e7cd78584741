/*
 * Operates toggles, sliders and text fields through the pointer, the keyboard and direct calls,
 * then checks their values and the Lua handlers they called. The slider tests depend on the
 * default `place`, since pointer positions are worked out from it. The text tests type or set a
 * string and read back what the field kept or how it judged it.
 */
#include "engine/input/input.h"
#include "tests/ui/components/component_game.h"
#include "ui/components/ui_controls.h"
#include "ui/components/ui_input_field.h"

namespace rail::ui {
namespace {

using engine::Image;
using ControlComponents = ComponentTest;

TEST_F(ControlComponents, AToggleReportsChangesUntilItIsCleared) {
    auto& toggle = Add<UIToggle, Image, engine::Toggle>("Box");
    Handle({"Box_Toggle"});
    toggle.SetIsOn(true);
    // Setting the same value again reports nothing, so the notes hold one true, from the call
    // above, and one false, from the click.
    toggle.SetIsOn(true);
    player.Click({110, 110});
    toggle.Clear();
    player.Click({110, 110});
    EXPECT_EQ(TakeNotes(), "Box_Toggle:true Box_Toggle:false ");
}

TEST_F(ControlComponents, AThrottleSlidesDownToTheNearestNotchAfterRelease) {
    auto& throttle = Add<UISlider, Image, engine::Slider>("Lever");
    throttle.sliderType = SliderType::Engine;
    throttle.values = {0.25f, 0.5f, 0.75f};
    throttle.ScrollTime = 0.1f;
    Handle({"Lever_SliderDown", "Lever_SliderUp"});
    // 0.7 slides down to the notch at 0.5, and 0.5 already rests on one. 0.1 has no notch below it
    // and stays, and so does 0.9, which is above the highest notch.
    const std::pair<float, float> cases[] = {{0.7f, 0.5f}, {0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.9f}};
    for (const auto& [released, rests] : cases) {
        // The lever is 200 wide and starts at x 100, so 0.7 is clicked at x 240.
        player.Click({100 + 200 * released, 110});
        game.app.Frames(10);
        EXPECT_FLOAT_EQ(throttle.slider()->GetValue(), rests);
        EXPECT_EQ(TakeNotes(), "Lever_SliderDown Lever_SliderUp ");
    }
}

TEST_F(ControlComponents, ASliderThatIsHiddenUnderTheFingerIsReleased) {
    auto& slider = Add<UISlider, Image, engine::Slider>("Lever");
    Handle({"Lever_SliderDown", "Lever_SliderUp"});
    player.Press({200, 110});
    // Hiding must report the release at once. Neither the real release nor the second hiding may
    // report it again.
    slider.SetActive(false);
    player.Release();
    slider.SetActive(true);
    slider.SetActive(false);
    EXPECT_EQ(TakeNotes(), "Lever_SliderDown Lever_SliderUp ");
}

TEST_F(ControlComponents, AFieldThatIsSwitchedOffTakesNoMoreLetters) {
    auto& field = Add<UIInputField, Image, engine::InputField>("Name");
    field.FocusInputField();
    for (const bool isOn : {true, false}) {
        field.Input().interactable = isOn;
        engine::Input::Get().Type("a");
        game.app.Frame();
    }
    EXPECT_EQ(field.GetText(), "a");
}

TEST_F(ControlComponents, AnAccountNameTakesTwentyLettersAndDigits) {
    auto& field = Add<UIInputField, engine::InputField>("Name");
    // The space, the hyphen, é and 列 are dropped. That leaves four characters, so 16 of the 30 x's
    // fit into the limit of twenty.
    field.Input().Type("a b-é_列1" + std::string(30, 'x'));
    EXPECT_EQ(field.GetText(), "ab_1" + std::string(16, 'x'));
}

TEST_F(ControlComponents, AByteLimitLeavesRoomForWhatTheSelectionReplaces) {
    auto& field =
        Add<UIInputField, engine::InputField>("Name", [](auto& made) { made.Custom = InputFieldCustom::CharLimit; });
    int changes = 0;
    field.OnValueChange([&] { ++changes; });
    // The limit counts UTF-8 bytes: 列 and 车 take three each, so the letter after them no longer
    // fits.
    field.SetCharacterLimit(6);
    field.Input().Type("列车a");
    EXPECT_EQ(field.GetText(), "列车");
    // Selects 车. Replacing it frees three bytes, so the field goes from six bytes to four.
    field.Input().SetSelection(2, 1);
    field.Input().Type("a");
    EXPECT_EQ(field.GetText(), "列a");
    // Two characters typed and one replacement; the refused letter isn't reported.
    EXPECT_EQ(changes, 3);
    field.Input().Type("🚂");  // four bytes
    EXPECT_EQ(field.GetText(), "列a");
    // Four bytes in the field and four for the emoji fill this limit exactly.
    field.SetCharacterLimit(8);
    field.Input().Type("🚂");
    EXPECT_EQ(field.GetText(), "列a🚂");
}

TEST_F(ControlComponents, CheckTextTestsTheLengthBeforeTheCharacters) {
    using Check = UIInputField::TextCheck;
    auto& field = Add<UIInputField, engine::InputField>("Name");
    // With a limit of six bytes, one byte is too short and three are enough. The fifth text has
    // nine bytes and a forbidden character, and the length decides.
    const std::pair<const char*, Check> cases[] = {
        {"", Check::TooShort},      {"a", Check::TooShort},
        {"列", Check::Acceptable},  {"列，", Check::ForbiddenCharacter},
        {"列车，", Check::TooLong}, {"a b", Check::ForbiddenCharacter},
    };
    for (const auto& [text, expected] : cases) {
        field.SetText(text);
        EXPECT_EQ(field.CheckText(6), expected) << text;
    }
}

TEST_F(ControlComponents, APasswordIsMaskedAtOnce) {
    auto& field = Add<UIInputField, engine::InputField>("Name");
    auto& shown = canvas.Add("Text", {}).AddComponent<engine::Label>();
    field.Input().textComponent = shown;
    field.SetText("abc");
    field.ShowPassword(false);
    // No frame has run since the call, so the label must be updated within `ShowPassword` itself.
    EXPECT_EQ(shown.Text(), "***");
    field.ShowPassword(true);
    EXPECT_EQ(shown.Text(), "abc");
}

}  // namespace
}  // namespace rail::ui
