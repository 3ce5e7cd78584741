/*
 * Feeds button and finger changes to Input and checks what each frame and fixed step sees of them.
 * The fixture polls the button in both loop phases and writes one character per poll, so the
 * strings show when a change was noticed.
 */
#include "engine/input/input.h"

#include <gtest/gtest.h>

#include "engine/testing/headless_app.h"
#include "engine/time/loop.h"

namespace rail::engine {
namespace {

class Inputs : public testing::Test {
protected:
    Inputs() {
        Loop::Get().Join(Phase::FixedUpdate, [this] { Look(steps); });
        Loop::Get().Join(Phase::Update, [this] { Look(frames); });
    }

    // Appends one character per poll: "d" for a press, "u" for a release, "-" for neither.
    void Look(std::string& seen) const {
        if (input.WasButtonPressed() && input.IsButtonHeld()) {
            seen += 'd';
        } else {
            seen += input.WasButtonReleased() ? 'u' : '-';
        }
    }
    void Click() {
        input.SetButton(0, true);
        input.SetButton(0, false);
    }

    HeadlessApp app;
    Input& input = Input::Get();
    std::string frames, steps;
};

// The frames last 3.75 steps in all, so three steps run, all in the last frame. The button is up
// by then, yet the steps still see the press first and the release next.
TEST_F(Inputs, EachChangeIsSeenByOneFrameAndOneStep) {
    constexpr double step = 1.0 / 60;
    input.SetButton(0, true);
    app.Frame(step / 4);
    app.Frame(step / 4);
    input.SetButton(0, false);
    app.Frame(step / 4);
    app.Frame(step * 3);
    EXPECT_EQ(frames, "d-u-");
    EXPECT_EQ(steps, "du-") << "both came before the first step, so the next sees the release";
}

// A frame of no length runs no fixed step, so five clicks give ten frame polls and no step poll.
// The 0.1 seconds at the end make six steps, which see a single click.
TEST_F(Inputs, ClicksDuringAPauseCountAsOne) {
    for (int i = 0; i < 5; ++i) {
        Click();
        app.Frame(0);
        app.Frame(0);
    }
    EXPECT_EQ(frames, "dududududu");
    app.Frame(0.1);
    EXPECT_EQ(steps, "du----");
}

TEST_F(Inputs, FingersMoveThePointerAndShowTheirPhases) {
    const auto touches = [&] {
        std::string text;
        for (const Touch& touch : input.Touches()) {
            // The phase is used as an index, so the letters must follow the order of the
            // enumeration.
            text += std::to_string(touch.finger) + "BMSE"[static_cast<int>(touch.phase)];
        }
        return text;
    };
    input.MoveFinger(7, {10, 20});
    input.MoveFinger(8, {50, 50});
    app.Frame();
    EXPECT_EQ(touches(), "7B8B");
    EXPECT_EQ(input.MousePosition(), (Vector2{10, 20}));
    EXPECT_EQ(input.Axis("Mouse X"), 0) << "it came down there";
    EXPECT_TRUE(input.WasButtonPressed());
    // From (10, 20) to (30, 10) is a movement of (20, -10); the axis gives a tenth of it, 2. The
    // finger that stayed put is reported as S.
    input.MoveFinger(7, {30, 10});
    app.Frame();
    EXPECT_EQ(touches(), "7M8S");
    EXPECT_EQ(input.Touches()[0].movement, (Vector2{20, -10}));
    EXPECT_FLOAT_EQ(input.Axis("Mouse X"), 2);
    input.LiftFinger(7);
    app.Frame();
    EXPECT_EQ(touches(), "7E8S");
    input.LiftFinger(8);
    app.Frame();
    EXPECT_EQ(touches(), "8E");
    EXPECT_TRUE(input.WasButtonReleased());
    app.Frame();
    EXPECT_EQ(touches(), "");

    // Both fingers come down before the same frame, and only the first is kept.
    input.isMultiTouchEnabled = false;
    input.MoveFinger(1, {});
    input.MoveFinger(2, {});
    app.Frame();
    EXPECT_EQ(touches(), "1B");
}

}  // namespace
}  // namespace rail::engine
