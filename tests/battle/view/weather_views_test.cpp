/*
 * Puts snow, rain and dust views into a simulated duel and checks what reaches their particle
 * systems. The fixture packs small prefabs into a temporary game folder, and Row adds the table
 * entry that points to one of them. Show creates the weather and remembers its view; Layer looks
 * up particle systems below that view, so a test has to call Show first. Stops go through the
 * weather manager and pauses through the battle control, with Step advancing the battle between
 * checks.
 */
#include <gmock/gmock.h>

#include "battle/view/weather/weather_particle.h"
#include "battle/weather/weather_manager.h"
#include "engine/scene/transform.h"
#include "tests/battle/duel.h"
#include "tests/resources/packed_game.h"

namespace rail::battle {
namespace {

using engine::ParticleSystem;

// A node without children is a leaf with a particle system and its renderer. A node with children
// gets no components and is just a step in Layer's paths, like Storms in Storms/ParticleBack.
std::string WeatherNode(std::string_view name, const std::string& children = "") {
    const char* parts = R"([{"class": "Engine.ParticleSystem"}, {"class": "Engine.ParticleSystemRenderer"}])";
    return Format(R"({{"name": "{0}", "components": {1}, "children": [{2}]}})", name, children.empty() ? parts : "[]",
                  children);
}

std::string WeatherNodes(std::initializer_list<const char*> names) {
    std::string nodes;
    for (const char* name : names) nodes += (nodes.empty() ? "" : ",") + WeatherNode(name);
    return nodes;
}

class WeatherViews : public testing::Test, public Duel {
protected:
    WeatherViews() {
        const std::string snow = WeatherNode("Flakes", WeatherNodes({"Back", "Side"})) + ',' +
                                 WeatherNode("Fog", WeatherNodes({"FogBack", "FogFront"}));
        const std::string both = WeatherNodes({"ParticleFront", "ParticleBack"});
        PackedGame::Install(_folder, "Sky/*",
                            {{"Sky/Snow.prefab", WeatherNode("Snow", snow)},
                             {"Sky/Rain.prefab", WeatherNode("Rain", both + ',' + WeatherNode("ParticleSplash"))},
                             {"Sky/Dust.prefab", WeatherNode("Dust", WeatherNode("Storms", both))}});
    }
    // The Duel base outlives the members, so End() is called here, while _folder still exists.
    ~WeatherViews() override { End(); }

    WeatherParticle& Show(std::int32_t id, std::int32_t level) {
        Peers().weather->CreateWeather(id, level, true);
        // The cast gives null if the slot holds something other than a particle view, and the next
        // line dereferences it, so the id must be that of a particle weather.
        _shown = dynamic_cast<WeatherParticle*>(Peers().weather->Current(WeatherManager::Slot::Primary));
        return *_shown;
    }
    ParticleSystem& Layer(std::string_view path) {
        return *_shown->sceneObject()->GetTransform().Find(path)->GetComponent<ParticleSystem>();
    }
    static void StopWeather() { Peers().weather->Stop(WeatherManager::Slot::Primary); }

private:
    engine::TempFolder _folder;
    WeatherParticle* _shown = nullptr;
};

TEST_F(WeatherViews, RainBlowsWithItsLevelFadesOutAndIsShownAgainWhenReused) {
    const std::int32_t id = Row("WeatherRain",
                                "resUrl=Sky/Rain rainLevel=[windForce=-5 rateOverTimeFront=1; "
                                "windForce=5 rateOverTimeFront=30 rateOverTimeBack=20 rateOverTimeSplash=9]");
    // Level 5 is past the two rainLevel entries and takes the last one, with rate 30 and wind 5.
    // Level 0 further down takes the first.
    WeatherParticle& rain = Show(id, 5);
    ParticleSystem &front = Layer("ParticleFront"), &back = Layer("ParticleBack"), &splash = Layer("ParticleSplash");
    EXPECT_EQ(std::tuple(front.rateOverTime, front.forceX.min, back.rateOverTime), std::tuple(30, 5, 20));
    // The layer is shifted against the wind: -2 for windForce 5 here, 2 for windForce -5 at the
    // end.
    EXPECT_EQ(front.Owner().GetTransform().LocalPosition().x, -2);
    EXPECT_GT(front.ParticleCount(), 100);

    StopWeather();
    // The view is kept until the front and back layers have no particles left. Clearing them one
    // after the other shows that the back alone holds it up, while the splash keeps its rate of 9
    // and isn't waited for.
    front.Clear();
    Step(5);
    EXPECT_EQ(std::tuple(back.rateOverTime, splash.rateOverTime, rain.isRecycled), std::tuple(0, 9, false));
    back.Clear();
    Step(2);
    EXPECT_TRUE(rain.isRecycled);
    EXPECT_FALSE(rain.sceneObject()->IsActiveSelf());

    EXPECT_EQ(&Show(id, 0), &rain);
    EXPECT_TRUE(rain.sceneObject()->IsActiveSelf() && front.IsPlaying());
    EXPECT_EQ(std::tuple(front.rateOverTime, front.Owner().GetTransform().LocalPosition().x), std::tuple(1, 2));
}

TEST_F(WeatherViews, SnowThatWasSlowedFallsAtItsOwnPaceWhenItReturns) {
    const std::int32_t id = Row("WeatherSnow", "resUrl=Sky/Snow snowLevel=[rate=10]");
    WeatherParticle& snow = Show(id, 1);
    snow.SetSpeed(0.5f);
    EXPECT_EQ(Layer("Flakes/Back").simulationSpeed, 0.5f);
    snow.Recycle();
    Step();
    // The same object has to come back, or the speed check below would look at a fresh view and
    // prove nothing.
    ASSERT_EQ(&Show(id, 1), &snow);
    EXPECT_EQ(Layer("Flakes/Back").simulationSpeed, 1);
}

TEST_F(WeatherViews, SnowPassesSmoothlyThroughEachLevelUntilItIsStopped) {
    WeatherParticle& snow = Show(Row("WeatherSnow",
                                     "resUrl=Sky/Snow snowLevel=[rate=10; rate=20 mainVelocityMax=8 alpha=204 "
                                     "fogSpeedMax=3; rate=30 invalidParticle=Side; rate=40]"),
                                 1);
    ParticleSystem &back = Layer("Flakes/Back"), &fog = Layer("Fog/FogFront");
    // Twelve frames for three level changes make four steps each. After 2 steps the velocity is
    // half of 8 and the alpha half of 204 / 255, which is 0.4, while the rate is still that of
    // level 1. Step 5 is past level 2, step 10 past level 3.
    Peers().weather->Setlevel(4, 12);
    Step(2);
    EXPECT_EQ(std::tuple(back.rateOverTime, back.velocityX.max), std::tuple(10, 4));
    EXPECT_FLOAT_EQ(fog.GetComponent<engine::Renderer>()->GetPropertyBlock().GetColor("_TintColor").a, 0.4f);
    Step(3);
    EXPECT_EQ(std::tuple(back.rateOverTime, back.velocityX.max, fog.startSpeed.max), std::tuple(20, 8, 6));
    Step(5);
    EXPECT_EQ(std::tuple(back.rateOverTime, Layer("Flakes/Side").rateOverTime), std::tuple(30, 0));

    snow.Deflection(2);
    EXPECT_EQ(back.velocityX.max, 8);
    snow.CloseDeflection();
    EXPECT_EQ(back.velocityX.max, 0);

    // Ten of the twelve steps are done, so the change to level 4 is still under way. It must end
    // with the stop, or the rate would reach 40.
    StopWeather();
    Step(10);
    EXPECT_EQ(back.rateOverTime, 0);
}

TEST_F(WeatherViews, ADustStormPausesWithTheBattleAndStopsItsBursts) {
    Show(Row("WeatherDustStorm", "resUrl=Sky/Dust dustStormLevel=[7]"), 1);
    ParticleSystem& dust = Layer("Storms/ParticleBack");
    dust.bursts.emplace_back();
    control().Pause(true);
    EXPECT_TRUE(dust.IsPaused());
    control().Pause(false);
    EXPECT_EQ(std::tuple(dust.IsPlaying(), dust.rateOverTime), std::tuple(true, 7));
    // Resuming may restart just the systems that the pause itself has halted.
    dust.Stop(engine::WithChildren::No, engine::ParticleStop::Clear);
    for (const bool isPause : {true, false}) control().Pause(isPause);
    EXPECT_TRUE(dust.IsStopped()) << "it had settled before the pause";
    StopWeather();
    EXPECT_EQ(dust.bursts[0].probability, 0);
}

TEST_F(WeatherViews, AMissingTemplateOrLayerIsNamedAndTheWeatherStillEnds) {
    // The first path has no prefab; the second has one, but without the rain's layers at its top.
    // Either way a single step after the stop must be enough to recycle the weather.
    for (const char* path : {"Sky/Gone", "Sky/Dust"}) {
        const WeatherParticle& rain = Show(Row("WeatherRain", "resUrl={0} rainLevel=[1]", path), 1);
        StopWeather();
        Step();
        EXPECT_TRUE(rain.isRecycled);
    }
    EXPECT_THAT(errors, testing::AllOf(testing::HasSubstr("Sky/Gone"), testing::HasSubstr("ParticleSplash")));
}

TEST_F(WeatherViews, AnEffectWeatherAddsItsOffsetToWhereTheCameraPutsIt) {
    const std::int32_t id = Row("WeatherWithEffect", "offsetXSN=2 endEffectId={0}", Effect("gust"));
    Peers().weather->CreateWeather(id, 1, false);
    // The end effect appears at the camera's 1.5 plus the row's offset of 2, so at 3.5.
    Peers().weather->Follow({1.5f, 0, 0});
    StopWeather();
    EXPECT_EQ(TakeShown(), "gust at 3.5 0 0\n");
}

}  // namespace
}  // namespace rail::battle
