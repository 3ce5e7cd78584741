/*
 * Checks a joystick that a finger drags, a queue that closes its gaps and a slow rotation. Each
 * test starts a HeadlessApp, creates its objects and then lets frames run or a scripted finger act
 * before it reads positions.
 */
#include <gtest/gtest.h>

#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"
#include "ui/behaviours/auto_motion.h"
#include "ui/behaviours/fixed_joystick.h"

namespace rail::ui {
namespace {

using engine::GameObject;
using engine::Vector2;

TEST(FixedJoystick, JumpsToATouchOnTheLeftAndFollowsItUntilRelease) {
    engine::HeadlessApp app;
    GameObject& stick = GameObject::Create("Stick");
    auto& place = stick.AddComponent<engine::RectTransform>();  // 100 pixels wide
    place.SetPosition({100, 100, 0});
    auto& joystick = stick.AddComponent<FixedJoystick>();
    joystick.handle = GameObject::Create("Handle", place).AddComponent<engine::RectTransform>();
    joystick.deadZone = 0.2f;
    engine::PointerScript finger;

    // The left half ends between 959 and 960, so this press is ignored.
    finger.Press({960, 300});
    EXPECT_EQ(place.Position().x, 100);
    finger.Release().Press({959, 300});
    EXPECT_EQ(place.Position().x, 959);
    // Half the stick's width, 50, is full tilt: 5 pixels give 0.1, inside the dead zone of 0.2; 25
    // give 0.5; 541 are cut to 1.
    const std::pair<Vector2, Vector2> cases[] = {{{964, 300}, {0, 0}}, {{959, 275}, {0, -0.5f}}, {{1500, 300}, {1, 0}}};
    for (const auto& [pointer, direction] : cases) {
        finger.Move(pointer);
        EXPECT_EQ(joystick.Direction(), direction);
        EXPECT_EQ(joystick.handle->AnchoredPosition(), direction * 50.0f);
    }
    joystick.snaps = true;
    // (-20, 15) / 50 is (-0.4, 0.3), which snapping turns into full tilt on both axes.
    finger.Move({939, 315});
    EXPECT_EQ(joystick.Direction(), (Vector2{-1, 1}));
    finger.Release();
    EXPECT_EQ(place.Position().x, 100);
    EXPECT_EQ(joystick.Direction(), Vector2());

    engine::Input& input = engine::Input::Get();
    finger.Press({400, 300});
    // Finger 1 arrives while the first one holds the stick, and stays after that one is lifted.
    input.MoveFinger(1, {1500, 300});
    finger.Release();
    input.MoveFinger(1, {1600, 300});
    app.Frame();
    EXPECT_EQ(place.Position().x, 100) << "the other finger doesn't steer";
    input.LiftFinger(1);
    app.Frame();

    finger.Press({400, 300}).Move({500, 300});
    // The finger is lifted while the stick is inactive, so the stick must drop the touch by itself
    // or it would stay at full tilt.
    stick.SetActive(false);
    finger.Release();
    stick.SetActive(true);
    app.Frame();
    EXPECT_EQ(joystick.Direction(), Vector2());
}

TEST(AutoCandidate, ThoseBehindADisabledOneCloseTheGap) {
    engine::HeadlessApp app;
    std::vector<AutoCandidate*> queue;
    for (int i = 0; i < 4; ++i) {
        auto& candidate = GameObject::Create("Passenger").AddComponent<AutoCandidate>();
        candidate.Index = i;
        candidate.GetTransform().SetLocalPosition({static_cast<float>(10 * i), 0, 0});
        if (i > 0) (candidate.per = queue.back())->next = candidate;
        queue.push_back(&candidate);
    }
    const auto x = [&](std::size_t index) { return queue[index]->GetTransform().LocalPosition().x; };
    app.Frame();
    queue[1]->Owner().SetActive(false);
    app.Frames(40);
    EXPECT_EQ((std::vector{x(0), x(2), x(3)}), (std::vector<float>{0, 10, 20}));
    // Candidate 2 must now move up again, from 10 to 0, although the neighbour it was first linked
    // to is gone.
    queue[0]->Owner().SetActive(false);
    app.Frames(40);
    EXPECT_EQ((std::vector{x(2), x(3)}), (std::vector<float>{0, 10}));
}

TEST(AutoRotation, TurnsByAboutHalfItsSpeed) {
    engine::HeadlessApp app;
    auto& wheel = GameObject::Create("Wheel").AddComponent<AutoRotation>();
    wheel.rot = {0, 9, 0};
    app.Frames(600);
    // 600 frames are 10 s, which at 9 degrees a second would give 90. 40.5 is 0.45 of that, and
    // the tolerance admits 0.36 to 0.54.
    EXPECT_NEAR(wheel.GetTransform().LocalEulerAngles().y, 40.5, 8);
}

}  // namespace
}  // namespace rail::ui
