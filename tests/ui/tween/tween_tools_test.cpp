/*
 * Runs tweens on one widget in a headless app and checks positions, colours, texts and callback
 * order after a set number of frames. Time moves only through app.Frames, at about 60 frames a
 * second, so frame counts are chosen a little past each duration. Callbacks append to one shared
 * string, which therefore records both what ran and in which order.
 */
#include "ui/tween/tween_tools.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_txt.h"

namespace rail::ui {
namespace {

using engine::Color;
using engine::Ease;

class TweenToolsTest : public testing::Test {
protected:
    // The body runs before the members are destroyed, so the bus and its Lua environment go while
    // app still exists.
    ~TweenToolsTest() override { CBus::Instance().Destroy(); }
    TweenTools::Callback Note(const char* what) {
        return [this, what] { calls += what; };
    }

    // Declared before app and so destroyed after it, which keeps the string valid for callbacks
    // held by a tween.
    std::string calls;
    engine::HeadlessApp app;
    engine::GameObject& object = engine::GameObject::Create("Widget");
    engine::Transform& place = object.AddComponent<engine::RectTransform>();
};

TEST_F(TweenToolsTest, ScriptsPassEaseCodesAndLeaveOutTrailingArguments) {
    // The outer call passes ease code 1, while the inner one stops after the duration. Code 99
    // must raise an error, and the final y of 0 shows that the rejected move to 500 never ran.
    CBus::Instance().luaEnv().DoString(R"(
        local place = Game.Engine.GameObject.Find("Widget").transform
        Game.TweenTools.DOLocalMoveXCallback(place, 100, 1, nil, function() Game.TweenTools.DOScaleCallback(place, 2, 0.1) end, 1)
        assert(not pcall(Game.TweenTools.DOLocalMoveCallback, place, 0, 500, 0, 1, nil, 99))
    )");
    // 31 frames are about half of the one-second move, hence x near 50. The next 45 cover the rest
    // and the 0.1-second scale started by its callback.
    app.Frames(31);
    EXPECT_NEAR(place.LocalPosition().x, 50, 2);
    app.Frames(45);
    EXPECT_EQ(place.LocalPosition(), (engine::Vector3{100, 0, 0}));
    EXPECT_EQ(place.LocalScale(), (engine::Vector3{2, 2, 1}));
}

TEST_F(TweenToolsTest, AGroupStopsBlockingAsSoonAsItStartsFadingOut) {
    TweenTools::DOFade(place, 0, 0.3f);
    // The test adds no CanvasGroup itself, so DOFade has to supply it. Blocking is checked before
    // any frame passes: it follows the target alpha, off for 0 and on for 0.5.
    const auto& group = *object.GetComponent<engine::CanvasGroup>();
    EXPECT_FALSE(group.blocksRaycasts);
    app.Frames(25);
    EXPECT_EQ(group.alpha, 0);
    TweenTools::DOFade(place, 0.5f, 0.3f);
    EXPECT_TRUE(group.blocksRaycasts);
}

TEST_F(TweenToolsTest, AnImageFadesInTheChosenHue) {
    // The object has no image yet, so there is nothing to fade.
    EXPECT_THROW(TweenTools::DOFadeCallback(place, 0, 1, 1, {}, Ease::Unset, true, "", true), NullReferenceException);
    auto& image = object.AddComponent<engine::Image>();
    struct Case {
        bool keepsHue;
        const char* text;
        Color start;
    };
    // From a blue image, keeping the hue ignores the text. Otherwise empty text gives white, a
    // valid code its own colour and unreadable text black, each starting at alpha 0.25.
    const Case cases[] = {{true, "#FF0000", {0, 0, 1, 0.25f}},
                          {false, "", {1, 1, 1, 0.25f}},
                          {false, "#FF0000", {1, 0, 0, 0.25f}},
                          {false, "no colour", {0, 0, 0, 0.25f}}};
    for (const Case& c : cases) {
        image.SetColor(Color::blue);
        const auto tween = TweenTools::DOFadeCallback(place, 0.25f, 1, 1, {}, Ease::Unset, c.keepsHue, c.text, true);
        EXPECT_EQ(image.GetColor(), c.start) << c.text;
        TweenTools::Complete(tween.Get());
        EXPECT_EQ(image.GetColor(), Color(c.start.r, c.start.g, c.start.b, 1));
    }
    TweenTools::ImageDOColorCallback(object.AddComponent<UIImg>(), "#00FF00", 0.1f, Note("green"), Ease::Linear, true);
    app.Frames(10);
    EXPECT_EQ(image.GetColor(), Color::green);
    EXPECT_EQ(calls, "green");
}

TEST_F(TweenToolsTest, AProgressTextCountsInFixedStepsAndReportsTheRemainingTime) {
    const auto& label = object.AddComponent<engine::Label>();
    auto& text = object.AddComponent<UITxt>();
    std::vector<float> remaining;
    const auto report = [&](float seconds) { remaining.push_back(seconds); };
    // An empty format shows two decimals, as in 100.00, while "f0" below shows none. 125 frames
    // outlast the 2 seconds, and the kill callback follows the complete one.
    TweenTools::DoTextProgress(text, 0, 100, 2, Note("complete "), report, Note("kill"), true, "");
    app.Frames(125);
    EXPECT_EQ(label.Text(), "100.00");
    EXPECT_EQ(calls, "complete kill");
    EXPECT_NEAR(remaining.front(), 2, 0.04);
    EXPECT_NEAR(remaining.back(), 0, 0.04);

    TweenTools::Complete(TweenTools::DoTextProgress(text, 0, 7, 2, {}, {}, {}, true, "f0").Get());
    EXPECT_EQ(label.Text(), "7");
}

TEST_F(TweenToolsTest, KillAllStopsOnlyWhatIsRecorded) {
    TweenTools::Delay(1, Note("recorded "), true);
    TweenTools::Delay(0.5f, Note("free "), false);
    // The sequence without a kill callback is stopped by KillAll and adds nothing. The other runs
    // on, completes and then reports its end; had KillAll stopped it, "killed" would come before
    // "free".
    for (const bool hasKillCallback : {false, true}) {
        const Shared<engine::Sequence> sequence = TweenTools::NewSequence();
        sequence->AppendInterval(1);
        TweenTools::OnCompleteSequence(*sequence, Note("sequence "));
        if (hasKillCallback) TweenTools::OnKillSequenceCallback(*sequence, Note("killed"));
    }
    TweenTools::KillAll();
    app.Frames(70);
    EXPECT_EQ(calls, "free sequence killed");
}

TEST_F(TweenToolsTest, KillTweenCompletesAndKillDoesNot) {
    // KillTween jumps to the target, so x becomes 10 at once. The second move starts there, and
    // Kill must leave it short of 20.
    TweenTools::KillTween(TweenTools::DOLocalMove(place, 10, 0, 0, 1), {});
    const Ref<engine::Tween> recorded = TweenTools::DOLocalMove(place, 20, 0, 0, 1, true).Get();
    TweenTools::Kill(place);
    // Two frames would already carry x past 10 if the second move were still running.
    app.Frames(2);
    EXPECT_EQ(place.LocalPosition().x, 10);
    EXPECT_FALSE(recorded) << "an ended tween must not stay recorded";
}

}  // namespace
}  // namespace rail::ui
