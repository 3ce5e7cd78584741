/*
 * Drives a camera rig through simulated frames and checks where it ends up. A view point or a
 * target gives the place to look at; the rig stands at its view distance from there, in the
 * direction of its view angle, and eases towards that place. Overrides, limits, shakes and the
 * drag of a finger are laid on top. Frames have to run before a change shows in the position,
 * except after a repeated SyncParameters, which moves the rig within the call.
 */
#include "resources/lod/free_camera_2.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "engine/input/input.h"
#include "engine/lua/environment.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/pointer_script.h"

namespace rail {
namespace {

using engine::GameObject;
using engine::Vector3;

class FreeCamera2Test : public testing::Test {
protected:
    FreeCamera2Test() {
        rig.ViewAngle = 90;  // from above
        rig.SetCustomViewAngle(90);
    }

    engine::HeadlessApp app;
    FreeCamera2& rig = GameObject::Create("Rig").AddComponent<FreeCamera2>();
};

TEST_F(FreeCamera2Test, EasesToAPointOfTheGround) {
    app.Frames(60);
    EXPECT_EQ(rig.GetTransform().Position(), Vector3::zero) << "it has nothing to look at";
    rig.SyncParameters({5, 0, 5});
    app.Frames(120);
    const Vector3 above = rig.GetTransform().Position();
    EXPECT_TRUE(Approximately(above, {5, 8, 5}));

    rig.SetViewPos(Vector3{15, 0, 5});
    app.Frame();
    const float first = rig.GetTransform().Position().x;
    // One frame covers less than 1 of the 10 units to go, which tells easing from a jump.
    EXPECT_TRUE(first > 5 && first < 6) << first;
    app.Frames(180);
    EXPECT_NEAR(rig.GetTransform().Position().x, 15, 0.05);

    // No frame runs before the next check: the jump from 15 to -20 takes effect within the call
    // and leaves no smoothing override behind.
    rig.SyncParameters({-20, 0, 5});
    EXPECT_TRUE(Approximately(rig.GetTransform().Position(), {-20, 8, 5}));
    EXPECT_FALSE(rig.Custom_MoveSmoothTime);
}

TEST_F(FreeCamera2Test, ChangesAreRelativeToTheOverrides) {
    // An empty override counts as the base distance of 8: 8 + 2 = 10, then 10 + 2 = 12. Once it is
    // cleared, the sum starts from 8 again and 1 more gives 9.
    rig.AddCustomViewDistance(2);
    EXPECT_EQ(rig.Custom_ViewDistance, 10);
    rig.AddCustomViewDistance(2);
    EXPECT_EQ(rig.Custom_ViewDistance, 12);
    rig.SetCustomViewDistance({});
    rig.AddCustomViewDistance(1);
    EXPECT_EQ(rig.Custom_ViewDistance, 9);
}

TEST_F(FreeCamera2Test, ScriptsClearOverridesWithNil) {
    const auto answers = engine::LuaEnvironment().DoString(R"(
        local rig = Game.Engine.GameObject.Find("Rig"):GetComponent(Game.FreeCamera2)
        rig.Custom_ViewFov = 30
        rig:SetCustomViewAngle(nil)
        return rig.Custom_ViewFov, rig.Custom_ViewAngle, rig.ViewPos)");
    // Lua's nil arrives as nullptr; ViewPos is nil too, because no view point has been set yet.
    EXPECT_EQ(answers, (std::vector<Value>{30.0, nullptr, nullptr}));
    EXPECT_EQ(rig.Custom_ViewFov, 30);
    EXPECT_FALSE(rig.Custom_ViewAngle);
}

TEST_F(FreeCamera2Test, LooksAtItsTargetFromBehind) {
    GameObject& player = GameObject::Create("Player");
    player.GetTransform().SetPosition({100, 0, 0});
    player.GetTransform().SetForward(Vector3::right);
    // Without easing one frame is enough. 8 units behind a player at x = 100 who faces +x is x =
    // 92, raised by the offset of 1.
    rig.SoftMove = false;
    rig.SetCustomViewAngle(0);
    rig.FollowTargetDir = true;
    rig.ViewOffsetHight = 1;
    rig.SetViewTarget(&player.GetTransform());
    app.Frame();
    EXPECT_TRUE(Approximately(rig.GetTransform().Position(), {92, 1, 0}));
    EXPECT_TRUE(Approximately(rig.GetTransform().Forward(), Vector3::right));

    rig.LimitMove = true;
    // The limits hold x and z, not the height: x = 92 is cut to 50, z = 0 is lifted to 3, and y
    // stays at 1.
    rig.MinLimitPos = {0, 3};
    rig.MaxLimitPos = {50, 9};
    app.Frame();
    EXPECT_TRUE(Approximately(rig.GetTransform().Position(), {50, 1, 3}));

    EXPECT_THROW(rig.SetViewTarget(nullptr), Exception);
    app.Frame();
    EXPECT_TRUE(Approximately(rig.GetTransform().Position(), {50, 1, 3})) << "it stands still";
}

TEST_F(FreeCamera2Test, ShakesLeaveTheCameraInItsPlace) {
    GameObject& object = GameObject::Create("Seeing rig");
    const engine::Camera& lens = GameObject::Create("Camera", object.GetTransform()).AddComponent<engine::Camera>();
    auto& seeing = object.AddComponent<FreeCamera2>();
    for (int ball = 0; ball < 5; ++ball) {  // the rig follows it, and each is hit during the last one's shake
        seeing.SetViewPos(Vector3{10.0f * static_cast<float>(ball), 0, 0});
        seeing.Shake(0.5f, {1, 1, 0}, 10, 90);
        app.Frames(10);
    }
    // Lets the last shake run out. A shake that took the displaced lens for its rest position
    // would leave an offset here.
    app.Frames(60);
    EXPECT_LT(Length(lens.GetTransform().LocalPosition()), 1e-4);
}

// As in the minigames: the player drags the look-at point, and the camera leans towards the finger.
TEST_F(FreeCamera2Test, FollowsTheFinger) {
    class Player : public engine::Behaviour {
    public:
        FreeCamera2* rig = nullptr;

    private:
        void Update() override {
            const engine::Input& input = engine::Input::Get();
            if (!input.IsButtonHeld()) return;
            const Vector3 drag{input.Axis("Mouse X"), 0, input.Axis("Mouse Y")};
            // Dereferences the optional view point, so SyncParameters must have set one before the
            // button goes down.
            rig->SetViewPos(*rig->ViewPos() + drag);
            rig->MouseViewExtend(drag * 10);
        }
    };
    GameObject& object = GameObject::Create("Seeing rig");
    const engine::Camera& lens = GameObject::Create("Camera", object.GetTransform()).AddComponent<engine::Camera>();
    auto& seeing = object.AddComponent<FreeCamera2>();
    seeing.SyncParameters({});
    GameObject::Create("Player").AddComponent<Player>().rig = &seeing;
    engine::PointerScript().Press({100, 100}).Move({200, 100}).Release();
    EXPECT_NEAR(lens.GetTransform().LocalPosition().x, 10, 0.001);
    app.Frames(180);
    EXPECT_NEAR(object.GetTransform().Position().x, 10, 0.05);
}

}  // namespace
}  // namespace rail
