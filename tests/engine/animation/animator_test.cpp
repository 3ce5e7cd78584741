/*
 * Plays small hand-made clips on a door with a wing and checks the poses, states and events that
 * come out. The fixture builds a two-layer controller afresh for each test, so a test may alter
 * its clips. A test asks for a state with Play, moves time on through app frames or Advance, then
 * reads the wing's transform and the texts that Ear has gathered. The quarter-second steps are
 * exact in floats, so such times add up without error.
 */
#include "engine/animation/animator.h"

#include <gtest/gtest.h>

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

class Ear : public Behaviour {
public:
    void Hear(std::string_view text) { heard += text; }
    std::string heard;
};

// Both tangents equal the slope, which makes the cubic between the two keys a straight line.
// Line(0, 4, 1) has slope 4 and gives 1 at 0.25 s. The seconds must not be zero, as the slope
// divides by them.
AnimationCurve Line(float from, float to, float seconds) {
    const float slope = (to - from) / seconds;
    return AnimationCurve(
        {{.time = 0, .value = from, .outTangent = slope}, {.time = seconds, .value = to, .inTangent = slope}});
}

class Animators : public testing::Test {
protected:
    static void SetUpTestSuite() {
        ClassRegistry::Get().Include(DescribeEngine);
        ClassRegistry::Get().Include(
            [](ClassRegistry& all) { all.Add<Ear, Behaviour>("Test.Ear").Method("Hear", &Ear::Hear); });
    }

    Animators() {
        const Class& transform = ClassIn(slotOf<Transform>);
        const auto stand = MakeShared<AnimationClip>();
        const auto open = MakeShared<AnimationClip>();
        open->SetCurve("wing", &transform, "localPosition.x", Line(0, 4, 1));
        open->events = {{.time = 0.5f, .method = "Hear", .text = "creak "}};
        const auto blink = MakeShared<AnimationClip>();
        blink->SetCurve("wing", &transform, "localScale.y", Line(1, 2, 0.5f));
        blink->events = {{.time = 0, .method = "Hear", .text = "tick "},
                         {.time = 0.5f, .method = "Hear", .text = "tock "}};
        // The clip is 0.5 s long and its state runs at speed 0.5, so one loop takes a full second.
        blink->loop = true;
        const auto controller = MakeShared<AnimatorController>();
        controller->layers = {
            {.name = "base", .states = {{.name = "stand", .clip = stand}, {.name = "open", .clip = open}}},
            {.name = "light", .states = {{.name = "off"}, {.name = "blink", .clip = blink, .speed = 0.5f}}}};
        animator.controller = controller;
        // The animator was added before it had a controller, so it is bound again now that one is
        // set.
        animator.Rebind();
    }

    HeadlessApp app;
    GameObject& door = GameObject::Create("door");
    Transform& wing = GameObject::Create("wing", door.GetTransform()).GetTransform();
    Ear& ear = door.AddComponent<Ear>();
    Animator& animator = door.AddComponent<Animator>();
};

TEST_F(Animators, AStateIsCurrentFromTheNextUpdateAndItsTimeGrowsPastOne) {
    app.Frame(0.1);
    EXPECT_TRUE(animator.CurrentState().IsName("stand"));
    animator.Play("open");
    EXPECT_TRUE(animator.CurrentState().IsName("stand"));
    app.Frame(0.25);
    EXPECT_TRUE(animator.CurrentState().IsName("open"));
    EXPECT_FLOAT_EQ(wing.LocalPosition().x, 1);
    EXPECT_EQ(ear.heard, "");
    // 1.25 s more make 1.5 s of a one-second clip: the time runs on while the position stays at
    // the last key and the event fires once.
    app.Frames(5, 0.25);
    EXPECT_FLOAT_EQ(animator.CurrentState().normalizedTime, 1.5f);
    EXPECT_FLOAT_EQ(wing.LocalPosition().x, 4);
    EXPECT_EQ(ear.heard, "creak ");
    animator.Play("open", 0, 0);
    animator.Advance(0);
    EXPECT_EQ(wing.LocalPosition().x, 0);

    animator.Play("stand");
    animator.Play("open");
    app.Frame(0.25);
    EXPECT_TRUE(animator.CurrentState().IsName("open")) << "the last call of a frame counts";
}

TEST_F(Animators, LayersLoopAndFireTheirEventsEachLoop) {
    animator.Play("blink");
    // 11 frames are 2.75 s and so 2.75 loops: three ticks, two tocks, and a scale of 1 + 0.75.
    app.Frames(11, 0.25);
    EXPECT_EQ(ear.heard, "tick tock tick tock tick ");
    EXPECT_TRUE(animator.CurrentState(0).IsName("stand"));
    EXPECT_FLOAT_EQ(wing.LocalScale().y, 1.75f);
    animator.Play("unknown");
    EXPECT_TRUE(animator.CurrentState(1).IsName("blink"));
}

TEST_F(Animators, LoopsForDays) {
    // Near 1,000,000 floats are 0.0625 apart, so a loop time kept in one float would lose steps of
    // 1/60. Sixty steps make one whole loop, and 0.25 s more leave the scale at 1.25.
    animator.Play("blink", 1, 1'000'000);
    for (int i = 0; i < 60; ++i) animator.Advance(1 / 60.0f);
    animator.Advance(0.25f);
    EXPECT_NEAR(wing.LocalScale().y, 1.25f, 1e-4);
}

TEST_F(Animators, DisablingForgetsTheStateUnlessItIsKept) {
    for (const bool keep : {false, true}) {
        animator.keepStateOnDisable = keep;
        animator.Play("open");
        app.Frame(0.25);
        door.SetActive(false);
        door.SetActive(true);
        app.Frame(0.25);
        EXPECT_TRUE(animator.CurrentState().IsName(keep ? "open" : "stand"));
    }
}

TEST_F(Animators, AClipMaySwitchItsOwnAnimatorOff) {
    AnimationClip& open = *animator.controller->layers[0].states[1].clip;
    // Constant 1 up to 0.5 s, then down to 0 at 0.6 s, so the frame at 0.75 s is the first to read
    // 0. The empty path means the animator's own object.
    open.SetCurve("", &ClassIn(slotOf<Animator>), "enabled",
                  AnimationCurve({{.time = 0, .value = 1}, {.time = 0.5f, .value = 1}, {.time = 0.6f, .value = 0}}));
    open.SetCurve("", &ClassIn(slotOf<GameObject>), "activeSelf", Line(1, 0, 1));  // not animatable
    animator.Play("open");
    app.Frames(2, 0.25);
    EXPECT_TRUE(animator.IsEnabled());
    app.Frame(0.25);
    EXPECT_FALSE(animator.IsEnabled());
    EXPECT_EQ(ear.heard, "creak ") << "the event of that moment still comes";
    EXPECT_FLOAT_EQ(wing.LocalPosition().x, 3);
}

TEST_F(Animators, ClipsPlayByNameToo) {
    auto& animation = door.AddComponent<Animation>();
    EXPECT_FALSE(animation.Play("slam"));
    animation.clips = {animator.controller->layers[0].states[1].clip};
    animation.clips[0]->name = "slam";
    // Lies exactly at the end of the clip, so the frame that stops playback must still fire it.
    animation.clips[0]->events.push_back({.time = 1, .method = "Hear", .text = "bang "});
    EXPECT_TRUE(animation.Play("slam"));
    app.Frames(3, 0.25);
    EXPECT_TRUE(animation.IsPlaying());
    app.Frame(0.25);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_FLOAT_EQ(wing.LocalPosition().x, 4);
    EXPECT_EQ(ear.heard, "creak bang ");
}

}  // namespace
}  // namespace rail::engine
