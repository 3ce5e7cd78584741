/*
 * Checks a recorder that turns the motion of an object's children into an animation clip. In the
 * first test Rolling moves a ball by fixed time while PhyAnim2Anim records; the clip is saved,
 * loaded again and compared with the formula in Rolling::Place. The second test feeds positions by
 * hand through InsertFrameCurveData to see which keys are kept. Children are recorded under their
 * path below the recorder's object, such as ball/mark.
 */
#include "resources/tools/phy_anim_2_anim.h"

#include <gtest/gtest.h>

#include "engine/animation/animator.h"
#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/clock.h"

namespace rail {
namespace {

using namespace engine;

// Rolls forward like a ball on a slope.
class Rolling : public Behaviour {
public:
    void Place(float seconds) const {
        GetTransform().SetLocalPosition({0, -seconds, 3 * seconds});
        GetTransform().SetLocalEulerAngles({120 * seconds, 0, 0});
    }

private:
    void FixedUpdate() override { Place(static_cast<float>(Clock::Get().FixedTime())); }
};

class MotionBaking : public testing::Test {
protected:
    MotionBaking() { Application::Get().dataPath = folder / ""; }

    HeadlessApp app;
    TempFolder folder;
    GameObject& slope = GameObject::Create("slope");
    GameObject& ball = GameObject::Create("ball", slope.GetTransform());
};

TEST_F(MotionBaking, ARecordedMotionPlaysAgainFromItsFile) {
    GameObject::Create("stone", slope.GetTransform());
    auto& rolling = ball.AddComponent<Rolling>();
    auto& recorder = slope.AddComponent<PhyAnim2Anim>();
    recorder.resultAnimPath = folder / "resources";
    recorder.StartRecord("", 1);
    app.Frames(90);
    recorder.Save();
    // The stone never moves, and two keys are enough to hold a constant value over the recording.
    EXPECT_EQ(recorder.frameData.Get("stone").GetCurve().at(5).second.Keys().size(), 2u);
    rolling.SetEnabled(false);

    auto* clip = Resources::Load<AnimationClip>("HomeCapsuleBallRoll");
    ASSERT_NE(clip, nullptr);
    EXPECT_NEAR(clip->Length(), 1, 0.02);
    auto& player = slope.AddComponent<Animation>();
    player.clips = {Shared<AnimationClip>(clip)};
    ASSERT_TRUE(player.Play());
    for (const float seconds : {0.25f, 0.75f, 0.95f}) {
        const ClipPlayback playback(slope, Shared<AnimationClip>(clip));
        playback.Show(seconds);
        const Vector3 position = ball.GetTransform().LocalPosition();
        const Quaternion rotation = ball.GetTransform().LocalRotation();
        rolling.Place(seconds + Clock::Get().fixedDeltaTime);  // the first sample was taken after the first step
        // The ball moves sqrt(1 + 9) = 3.16 units and turns 120 degrees a second, so the two
        // limits allow a time error of about 0.019 and 0.0175 seconds.
        EXPECT_LT(Distance(position, ball.GetTransform().LocalPosition()), 0.06f) << seconds;
        EXPECT_LT(Angle(rotation, ball.GetTransform().LocalRotation()), 2.1f) << seconds;
    }
}

TEST_F(MotionBaking, KeepsOnlyWhatChangesAtThePrecision) {
    std::string said;
    const LogSubscription heard = Log::Subscribe([&](const LogLine& line) { said += line.text + '\n'; });
    GameObject::Create("mark", GameObject::Create("ball", slope.GetTransform()).GetTransform());
    auto& recorder = slope.AddComponent<PhyAnim2Anim>();
    EXPECT_EQ(said, "存在同名路径ball\n");
    EXPECT_TRUE(recorder.frameData.Contains("ball/mark"));

    // Of the two children named ball, the fixture's, created first, is the one recorded: the moves
    // below are made on it.
    const PhyAnim2Anim::FrameData& data = recorder.frameData.Get("ball");
    recorder.StartRecord("", 0);
    app.Step();
    EXPECT_TRUE(data.GetCurve().empty());

    recorder.SetPrecision(10, 10);
    recorder.StartRecord("", 10);
    const float places[] = {0.5f, 0.55f, 0.58f, 0.61f, 0.59f, 0.69f};
    for (const float place : places) {
        ball.GetTransform().SetLocalPosition({place, 0, 0});
        recorder.InsertFrameCurveData();
    }
    std::vector<float> kept;
    const PhyAnim2Anim::Curves curves = data.GetCurve();
    for (const auto& key : curves.front().second.Keys()) kept.push_back(key.value);
    // Scaled by 10 and cut, the places are 5, 5, 5, 6, 5, 6. A run of equal values keeps two keys,
    // so 0.58, the third of its run, is dropped, while 0.61, 0.59 and 0.69 each differ from the
    // one before.
    EXPECT_EQ(kept, (std::vector<float>{0.5f, 0.55f, 0.61f, 0.59f, 0.69f}));
}

}  // namespace
}  // namespace rail
