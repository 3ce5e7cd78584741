/*
 * Moves a particle system through time, mostly in frames of 0.1 seconds, and checks how many
 * particles live and whether it plays, is paused or stopped. Make gives 20 particles a second that
 * live half a second, so about ten are alive at once. No test has to start the system first: it
 * plays from the moment it is added.
 */
#include "engine/particles/particle_system.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

class Particles : public testing::Test {
protected:
    static ParticleSystem& Make(GameObject& owner) {
        auto& system = owner.AddComponent<ParticleSystem>();
        system.rateOverTime = 20;
        system.startLifetime = {0.5f, 0.5f};
        system.duration = 1;
        return system;
    }

    HeadlessApp app;
    GameObject& object = GameObject::Create("smoke");
    ParticleSystem& smoke = Make(object);
};

TEST_F(Particles, LiveForTheirLifetime) {
    app.Frames(10, 0.1);
    const int alive = smoke.ParticleCount();
    EXPECT_NEAR(alive, 10, 1);
    smoke.Pause();
    app.Frames(10, 0.1);
    EXPECT_EQ(smoke.ParticleCount(), alive);
    smoke.Play();
    // Ends the emission only. The youngest particle has 0.5 seconds left, so the six frames below
    // outlast it.
    smoke.Stop();
    EXPECT_TRUE(smoke.IsPlaying()) << "the last ones fly on";
    app.Frames(6, 0.1);
    EXPECT_TRUE(smoke.IsStopped());
    EXPECT_EQ(smoke.ParticleCount(), 0);
}

TEST_F(Particles, EndAfterOneCycleUnlessTheyLoop) {
    smoke.loop = false;
    smoke.rateOverTime = 0;
    // The second burst has no chance to come; if it did, the count would be 107. The seven die at
    // 1.0 seconds, when the cycle ends too.
    smoke.bursts = {{.time = 0.5f, .count = 7}, {.time = 0.5f, .count = 100, .probability = 0}};
    app.Frames(4, 0.1);
    EXPECT_FALSE(smoke.IsStopped()) << "nothing was emitted yet, but it plays";
    app.Frames(3, 0.1);
    EXPECT_EQ(smoke.ParticleCount(), 7);
    app.Frames(6, 0.1);
    EXPECT_TRUE(smoke.IsStopped());

    smoke.loop = true;
    smoke.bursts.clear();
    smoke.Play();
    app.Frames(50, 0.1);
    EXPECT_TRUE(smoke.IsPlaying()) << "a loop without particles goes on until it is stopped";
}

TEST_F(Particles, ChildrenFollowOnRequest) {
    ParticleSystem& spark = Make(GameObject::Create("spark", object.GetTransform()));
    // Makes 20 * 0.4 = 8 particles in the child as well, and leaves both systems paused.
    smoke.Simulate(0.4f);
    EXPECT_EQ(spark.ParticleCount(), 8);
    EXPECT_TRUE(spark.IsPaused());
    smoke.Play(WithChildren::No);
    EXPECT_TRUE(spark.IsPaused());
    smoke.Stop(WithChildren::Yes, ParticleStop::Clear);
    EXPECT_TRUE(spark.IsStopped());
}

}  // namespace
}  // namespace rail::engine
