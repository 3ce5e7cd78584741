/*
 * Checks easing curves, single tweens, tweens of transforms and sequences by running frames of
 * known length. A tween reads its start through a getter, writes each new value through a setter
 * and reports through callbacks; Tweens finds it again by its target. The fixture animates one
 * float with linear easing, so the expected values are plain fractions, and gathers the callbacks
 * in a story that the Frame helper empties. Sequences take over the tweens appended to them and
 * play them in turn.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/error/exception.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/loop.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"

namespace rail::engine {
namespace {

using Story = std::vector<std::string>;

TEST(Ease, EachCurveHasTheExpectedValues) {
    struct Case {
        Ease ease;
        int quarter, half, threeQuarters;  // in thousandths
    };
    // Unset gives the values of a quadratic ease-out: 1 - 0.75 * 0.75 = 0.4375, rounded to 438.
    // The Back curves leave the range from 0 to 1, as 1088 and -88 show.
    constexpr Case cases[] = {
        {Ease::Unset, 438, 750, 938},
        {Ease::Linear, 250, 500, 750},
        {Ease::InSine, 76, 293, 617},
        {Ease::InOutCubic, 63, 500, 938},
        {Ease::OutQuint, 763, 969, 999},
        {Ease::InExpo, 6, 31, 177},
        {Ease::OutCirc, 661, 866, 968},
        {Ease::OutBack, 817, 1088, 1064},
        {Ease::InBack, -64, -88, 183},
        {Ease::OutBounce, 473, 766, 973},
        {Ease::OutElastic, 912, 1016, 1006},
        {Ease::InFlash, 63, 250, 563},
        {Ease::INTERNAL_Zero, 1000, 1000, 1000},
    };
    const auto thousandths = [](float value) { return static_cast<int>(std::lround(value * 1000)); };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.ease));
        EXPECT_EQ(thousandths(Eased(c.ease, 0.25f)), c.quarter);
        EXPECT_EQ(thousandths(Eased(c.ease, 0.5f)), c.half);
        EXPECT_EQ(thousandths(Eased(c.ease, 0.75f)), c.threeQuarters);
    }
    for (int ease = 0; ease <= 37; ++ease) {
        // Number 36 is at its end from the beginning; the others start at 0.
        EXPECT_EQ(Eased(static_cast<Ease>(ease), 0), ease == 36 ? 1 : 0) << ease;
        EXPECT_EQ(Eased(static_cast<Ease>(ease), 1), 1) << ease;
    }
}

class Tweening : public testing::Test {
protected:
    // Animates value from what it is when the tween starts to end. With a name, the tween also
    // reports its start, completion and removal; without one it stays silent.
    Shared<Tween> To(float end, float seconds, std::string name = {}) {
        const Shared<Tween> tween = TweenTo(
            &target, [this] { return value; }, [this](float now) { value = now; }, end, seconds);
        tween->ease = Ease::Linear;
        if (name.empty()) return tween;
        // Copies the name into the callbacks, since they run long after this function has
        // returned.
        const auto tell = [this, name](const char* what) {
            return [this, name, what] { story.push_back(name + what); };
        };
        tween->onPlay = tell(" plays");
        tween->onComplete = tell(" completes");
        tween->onKill = tell(" goes");
        return tween;
    }
    Story Frame(double seconds) {
        app.Frame(seconds);
        return std::exchange(story, {});
    }

    Story story;
    HeadlessApp app;
    float value = 0;
    Object target;
};

TEST_F(Tweening, EndsWithTheLastValueThenTheCallbacksInOrder) {
    const Shared<Tween> tween = To(10, 0.5f, "it");
    tween->onUpdate = [&] { story.push_back(std::to_string(std::lround(value))); };
    tween->onComplete = [&] {
        // The tween counts as finished by the time onComplete runs, so the callback can start a
        // new one on the same target.
        story.emplace_back(tween->IsActive() ? "still active" : "over");
        To(0, 1, "next");
    };
    // The first frame updates twice, once with the start value 0 and once with the 5 reached after
    // half the time.
    EXPECT_EQ(Frame(0.25), (Story{"it plays", "0", "5"}));
    EXPECT_EQ(Frame(0.25), (Story{"10", "over", "it goes"}));
    // The tween made in the callback did not move in that frame. It starts here and gets from 10
    // to 7.5 in a quarter of its second.
    EXPECT_EQ(Frame(0.25), (Story{"next plays"}));
    EXPECT_FLOAT_EQ(value, 7.5f);
}

TEST_F(Tweening, KillAndCompleteActOnceAndOnlyOnTheirTarget) {
    Object other;
    const Shared<Tween> stopped = To(10, 1, "a");
    Frame(0.1);
    EXPECT_EQ(Tweens::Get().Kill(other), 0);
    EXPECT_TRUE(Tweens::Get().IsPlaying(target));
    EXPECT_EQ(Tweens::Get().Kill(target), 1);
    stopped->Kill();
    stopped->Complete();
    // Kill leaves the value at the 1 reached after 0.1 seconds and skips onComplete. The second
    // Kill and the late Complete add nothing to the story.
    EXPECT_EQ(Frame(1), (Story{"a goes"}));
    EXPECT_FLOAT_EQ(value, 1);

    // Completing before any frame still gives the full order of callbacks and sets the end value
    // at once.
    To(10, 1, "b")->Complete();
    EXPECT_EQ(story, (Story{"b plays", "b completes", "b goes"}));
    EXPECT_EQ(value, 10);
}

TEST_F(Tweening, LoopsDelayAndSpeedAffectTiming) {
    struct Case {
        const char* name;
        int loops;
        LoopKind kind;
        float delay, speed;
        float after[4];  // after each quarter second; it moves 8 per second
    };
    // At triple speed, "for ever" has covered 0.75, 1.5, 2.25 and 3 rounds, so it stands at 6, 4,
    // 2 and 0, a full round counting as the start of the next. Incremental rounds each begin where
    // the last one ended: 8, 16, 24.
    constexpr Case cases[] = {
        {"once", 1, LoopKind::Restart, 0, 1, {2, 4, 6, 8}},
        {"fast there and back", 2, LoopKind::Yoyo, 0, 2, {4, 8, 4, 0}},
        {"going on", 3, LoopKind::Incremental, 0, 4, {8, 16, 24, 24}},
        {"for ever", -1, LoopKind::Restart, 0, 3, {6, 4, 2, 0}},
        {"late", 1, LoopKind::Restart, 0.5f, 1, {0, 0, 2, 4}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // A tween starts from the current value, so what the last case left behind has to go.
        value = 0;
        const Shared<Tween> tween = To(8, 1);
        tween->loops = c.loops;
        tween->loopKind = c.kind;
        tween->delay = c.delay;
        tween->speed = c.speed;
        for (const float expected : c.after) {
            Frame(0.25);
            EXPECT_NEAR(value, expected, 1e-4);
        }
        // The endless and the delayed tween are still running and would write into the next case.
        tween->Kill();
    }
}

TEST_F(Tweening, RunPerFrameOrPerFixedStep) {
    const Shared<Tween> tween = To(60, 1);
    tween->inFixedSteps = true;
    Frame(0.01);
    EXPECT_EQ(value, 0);
    // The two frames add up to 0.02 seconds, enough for one fixed step of 1/60, which moves the
    // value by 1. Moving by frames would have given 1.2.
    Frame(0.01);
    EXPECT_NEAR(value, 1, 1e-4);
    tween->Pause();
    Frame(0.1);
    EXPECT_NEAR(value, 1, 1e-4);
}

TEST_F(Tweening, ADestroyedTargetEndsThemSilently) {
    GameObject& object = GameObject::Create("card");
    const Shared<Tween> tween = Move(object.GetTransform(), {1, 1, 1}, 1);
    tween->onComplete = tween->onUpdate = tween->onKill = [&] { story.emplace_back("told"); };
    // Ends the tween at once without calling any of the three callbacks, and later calls find
    // nothing left to complete.
    GameObject::DestroyImmediate(&object);
    EXPECT_FALSE(tween->IsActive());
    tween->Complete();
    EXPECT_EQ(Tweens::Get().KillAll(TweenEnd::Complete), 0);
    EXPECT_EQ(Frame(0.1), Story{});
}

TEST_F(Tweening, ComponentsOfOneObjectAreSeparateTargets) {
    GameObject& object = GameObject::Create("camera");
    auto& camera = object.AddComponent<Camera>();
    Move(object.GetTransform(), {8, 0, 0}, 1)->ease = Ease::Linear;
    TweenTo<float>(
        &camera, [&] { return camera.fieldOfView; }, [&](float angle) { camera.fieldOfView = angle; }, 20, 1);
    // Finds the tween of the camera alone; the move belongs to the transform of the same object
    // and goes on to 8 * 0.25 = 2.
    EXPECT_EQ(Tweens::Get().Complete(camera), 1);
    EXPECT_EQ(camera.fieldOfView, 20);
    Frame(0.25);
    EXPECT_EQ(object.GetTransform().Position().x, 2);
}

TEST_F(Tweening, AnErrorEndsOnlyTheTweenThatThrewIt) {
    // The setter throws on its first use. That ends this tween, while the other one still gets its
    // share of the same frame.
    const Shared<Tween> bad = TweenTo<float>(
        nullptr, [] { return 0.0f; }, [](float) { throw ArgumentException("no such value"); }, 1, 1);
    To(10, 1);
    Frame(0.25);
    EXPECT_FALSE(bad->IsActive());
    EXPECT_FLOAT_EQ(value, 2.5f);
}

TEST_F(Tweening, TransformsRotateTheShortWayAndShakeAroundTheirPosition) {
    Transform& transform = GameObject::Create("card").GetTransform();
    transform.SetLocalEulerAngles({0, 0, 350});
    RotateLocal(transform, {0, 0, 20}, 1)->ease = Ease::Linear;
    Move(transform, Axis::Y, 4, 1)->ease = Ease::Linear;
    Frame(0.25);
    // From 350 to 20 the short way is 30 degrees up through 360, so a quarter of it gives 357.5
    // and not a turn back.
    EXPECT_NEAR(transform.LocalEulerAngles().z, 357.5f, 1e-2);
    EXPECT_EQ(transform.Position(), (Vector3{0, 1, 0}));
    Tweens::Get().Complete(transform);
    EXPECT_NEAR(transform.LocalEulerAngles().z, 20, 1e-2);

    // Shakes along x alone, around the position at the start, and has to come back to exactly that
    // position.
    const Shared<Tween> shake = ShakePosition(transform, {.strength = {2, 0, 0}}, 0.5f);
    float farthest = 0;
    // The shake lasts half a second, so this ends after about 30 frames.
    while (shake->IsActive()) {
        Frame(1.0 / 60);
        farthest = std::max(farthest, std::abs(transform.Position().x));
        EXPECT_EQ(transform.Position().y, 4);
    }
    EXPECT_GT(farthest, 0.1f);
    EXPECT_LE(farthest, 2);
    EXPECT_EQ(transform.Position(), (Vector3{0, 4, 0}));
}

TEST_F(Tweening, ASequenceRunsItsStepsAndStartsAgainWhenExtended) {
    const Shared<Sequence> sequence = Sequence::Create();
    Frame(1);
    EXPECT_TRUE(sequence->IsActive()) << "an empty one waits";
    float second = 0;
    sequence->Append(To(10, 0.5f, "first"));
    // Join starts this beside the step before it, at 0, so it is through after 0.25 seconds while
    // the first has half its way left.
    sequence->Join(TweenTo(
        nullptr, [&] { return second; }, [&](float now) { second = now; }, 4.0f, 0.25f));
    // On the time line the pause runs from 0.5 to 0.75, the callback comes at 0.75 and the last
    // step ends at 1.
    sequence->AppendInterval(0.25f).AppendCallback([&] { story.emplace_back("called"); });
    sequence->Append(To(0, 0.25f, "back"));
    sequence->onComplete = [&] { story.emplace_back("all done"); };
    EXPECT_EQ(Frame(0.25), (Story{"first plays"}));
    EXPECT_FLOAT_EQ(value, 5);
    EXPECT_EQ(second, 4);
    EXPECT_EQ(Frame(0.25), (Story{"first completes", "first goes"}));
    EXPECT_EQ(Frame(0.25), (Story{"called", "back plays"}));
    EXPECT_EQ(Frame(0.25), (Story{"back completes", "back goes", "all done"}));

    // The sequence had finished; appending sets it going again with the new step, from 0 towards
    // 8.
    sequence->Append(To(8, 1));
    Frame(0.25);
    EXPECT_FLOAT_EQ(value, 2);
    sequence->Kill();
    // Even a killed sequence takes new steps. The value starts from the 2 it was left at, so a
    // quarter of the way to 0 is 1.5.
    sequence->Append(To(0, 1));
    Frame(0.25);
    EXPECT_FLOAT_EQ(value, 1.5f);
    EXPECT_EQ(Tweens::Get().Kill(target), 1) << "a target's tweens are found within sequences too";
}

TEST_F(Tweening, ASequenceMayLoop) {
    const Shared<Sequence> sequence = Sequence::Create();
    sequence->Append(To(1, 0.5f)).Append(To(5, 0.5f)).AppendCallback([&] { story.emplace_back("round"); });
    sequence->loops = 2;
    // Looks just before the end of each half second, at 0.4999 and so on, because at the exact end
    // of a round the next one would already have begun.
    const float expected[] = {1, 5, 1, 5};
    for (const float end : expected) {
        Frame(0.25);
        Frame(0.2499);
        EXPECT_NEAR(value, end, 0.01);
    }
    // The frames above threw away the story of the first round, so this is the callback of the
    // second and last.
    EXPECT_EQ(Frame(0.1), (Story{"round"}));
    EXPECT_FALSE(sequence->IsActive());
}

}  // namespace
}  // namespace rail::engine
