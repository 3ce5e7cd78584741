#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"
#include "engine/testing/test_canvas.h"
#include "engine/time/loop.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/slider.h"

namespace rail::engine {
namespace {

class Controls : public testing::Test {
protected:
    template <class Control>
    Control& Make() {
        GameObject& object = canvas.Add("control", {100, 100, 200, 40});
        object.AddComponent<Image>();
        return object.AddComponent<Control>();
    }
    static void Hit(Key key) {
        for (const bool isDown : {true, false}) {
            Input::Get().SetKey(key, isDown);
            Loop::Get().Frame(1.0 / 60);
        }
    }

    HeadlessApp app;
    TestCanvas canvas;
    PointerScript player;
};

TEST_F(Controls, AButtonClicksOnlyWhileItAndItsGroupsAreInteractable) {
    auto& button = Make<Button>();
    auto& group = canvas.Root().AddComponent<CanvasGroup>();
    int clicks = 0;
    button.onClick.Add([&] { ++clicks; });

    player.Press({110, 110});
    EXPECT_EQ(button.State(), SelectionState::Pressed);
    player.Release();
    player.Press({110, 110}).Move({500, 500}).Release();
    EXPECT_EQ(clicks, 1);

    group.interactable = false;
    player.Click({110, 110});
    EXPECT_EQ(clicks, 1);
    button.Owner().AddComponent<CanvasGroup>().ignoreParentGroups = true;
    player.Click({110, 110});
    EXPECT_EQ(clicks, 2);
}

TEST_F(Controls, AToggleReportsChangesAndShowsItsCheckMark) {
    auto& toggle = Make<Toggle>();
    toggle.checkMark = canvas.Add("mark", {}).AddComponent<Image>();
    std::vector<bool> states;
    toggle.valueChanged.Add([&](bool isOn) { states.push_back(isOn); });

    player.Click({110, 110});
    toggle.SetIsOn(true);
    player.Click({110, 110});
    EXPECT_EQ(states, (std::vector{true, false}));
    EXPECT_FALSE(toggle.checkMark->IsEnabled());
}

TEST_F(Controls, ASliderJumpsToAPressButNotWhenItsHandleIsGripped) {
    auto& slider = Make<Slider>();
    auto& handle = TestCanvas::Add("handle", slider.Owner(), {0, 0, 20, 0});
    slider.handleRect = handle.GetComponent<RectTransform>();
    slider.handleRect->SetPivot({0.5f, 0.5f});
    slider.SetRange(10, 30, false);

    player.Click({150, 110});
    EXPECT_FLOAT_EQ(slider.GetValue(), 15);
    player.Press({158, 110});
    EXPECT_FLOAT_EQ(slider.GetValue(), 15);
    player.Move({208, 300});
    EXPECT_FLOAT_EQ(slider.GetValue(), 20);
    player.Move({700, 110}).Release();
    EXPECT_FLOAT_EQ(slider.GetValue(), 30);

    slider.direction = SliderDirection::RightToLeft;
    slider.SetWholeNumbers(true);
    player.Click({147, 110});
    EXPECT_FLOAT_EQ(slider.GetValue(), 25);
    EXPECT_FLOAT_EQ(slider.handleRect->AnchorMin().x, 0.25f);
}

TEST_F(Controls, AFocusedFieldIsEditedFromTheKeyboardWithoutSplittingCharacters) {
    auto& field = Make<InputField>();
    field.SetCharacterLimit(5);
    Input::Get().Type("lost");
    Loop::Get().Frame(1.0 / 60);
    player.Click({110, 110});
    Input::Get().Type("a😀列😀\n");
    Hit(Key::Left);
    EXPECT_EQ(field.GetText(), "a😀列");

    Hit(Key::Backspace);
    EXPECT_EQ(field.GetText(), "a列");
    Input::Get().SetKey(Key::LeftShift, true);
    Hit(Key::End);
    field.validator = [](const String&, int, char16_t typed) { return typed == u'x' ? u'\0' : typed; };
    field.Type("xy");
    EXPECT_EQ(field.GetText(), "ay");

    Hit(Key::Return);
    EXPECT_FALSE(field.IsFocused());
    player.Click({110, 110});
    EXPECT_TRUE(field.IsFocused());
}

}  // namespace
}  // namespace rail::engine
