// The sample battle in the whole game, with everything that shows it.

#include <gmock/gmock.h>

#include <optional>

#include "base/text/split.h"
#include "battle/flow/battle_data.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "battle/scene/battle_main.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_sound.h"
#include "battle/view/effect_base.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/scenery/backgrounds.h"
#include "battle/view/scenery/camera_manager.h"
#include "battle/view/units/unit_view.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/media/audio.h"
#include "engine/particles/particle_system.h"
#include "engine/render/camera.h"
#include "engine/render/sprite_renderer.h"
#include "engine/tween/tweens.h"
#include "records/level_ca.h"
#include "resources/effects/color_blend.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/res_manager.h"
#include "tests/battle/battle_tables.h"
#include "tests/battle/determinism/battle_digest.h"
#include "tests/battle/sample_battle.h"
#include "tests/battle/view/staged_test.h"
#include "tests/core/started_game.h"
#include "ui/audio/sound_manager.h"

namespace rail::battle {
namespace {

// Each test shows the same recorded battle and holds it against a run without views. The
// constructor plays the battle by itself for the replay and the result, plays that replay back for
// the digest, and then starts the whole game.
class ShownBattles : public testing::Test {
protected:
    ShownBattles() {
        {
            // The block ends the sample battle before the whole game starts, as both work on the
            // global CBus.
            SampleBattle battle;
            battle.StartAutomatic();
            result = battle.RunToEnd().GetJson();
            replayInfo = battle.replays().replay.Serialize();
            // The digest comes from the playback rather than from the automatic run, because the
            // shown battles are playbacks as well.
            battle.beforeLoading = [this] { withoutViews.Start(); };
            battle.StartPlayback(replayInfo);
            battle.RunToEnd();
        }
        game.emplace().Start("require('BattleFormula') require('CommonTips') require('PlayerData') return '1'");
    }

    // Also restarts a running battle.
    void Enter(const std::function<void()>& beforeLoading = {}) {
        // Held at -1 while the scene comes up and then put back. The hook thus runs when the
        // scene's managers exist, but before Preload and GameStart, which are called by hand
        // below.
        const std::int32_t strategy = std::exchange(BattleMain::WIP_PRELOAD_STRATEGY, -1);
        CBus::Instance().Get<ReplayManager>().SetReplay(replayInfo, nullptr);
        CBus::Instance().ChangeScene("Battle");
        game->app.Frames(5);
        EXPECT_TRUE(game->Reach("Battle"));
        BattleMain::WIP_PRELOAD_STRATEGY = strategy;
        if (beforeLoading) beforeLoading();
        auto& scene = *engine::GameObject::Find("/Battle")->GetComponent<BattleMain>();
        scene.Preload();
        scene.GameStart();
    }
    void Leave() {
        CBus::Instance().ChangeScene("Login");
        EXPECT_TRUE(game->Reach("Login"));
        game->app.Frames(40);  // its panel fades in
    }
    void RunToTheFight() {
        // Gives up after 2000 frames, so a battle that gets stuck fails in the test's own checks
        // instead of hanging. The 90 frames after it let the opening movements of the fight play
        // out.
        for (int i = 0; i < 2000 && Peers().control->currentState != BattleControlManager::State::Fight; ++i)
            game->app.Frames(1);
        game->app.Frames(90);
    }
    static std::size_t ProductsOf(const char* factory) { return CBus::Instance().GetFactory(factory)->ProductCount(); }

    // Sounds and their sources are pooled for the whole session, so only those in use count.
    static std::size_t SoundsInUse() {
        CBus& bus = CBus::Instance();
        const auto& sounds = bus.GetFactory("SoundFactory")->productList();
        std::size_t count = bus.Get<ui::SoundManager>().BusySourceCount();
        // A pooled sound stays in the product list after use, and its isRecycled flag tells it
        // from one that is still playing.
        for (const Product* sound : sounds) count += sound->isRecycled ? 0 : 1;
        return count;
    }

    // What a battle could leave behind. Materials and render textures are reference-counted, and so go with these.
    static std::string Census() {
        // Writes one line for each kind of leftover, so that two censuses compare as text and a
        // failure shows the line that differs. Taking one also changes the game, as it ends tweens
        // and collects assets, so it belongs after Leave.
        CBus& bus = CBus::Instance();
        const auto objectsWith = [](const Class& type) {
            return engine::GameObject::FindAll(type, engine::Inactive::Include).size();
        };
        // Each pooled audio source sits on an object with a transform. Taking these off keeps the
        // number from growing with the sounds a battle happened to play.
        std::string lines = Format("objects {0}\n", objectsWith(ClassIn(slotOf<engine::Transform>)) -
                                                        objectsWith(ClassIn(slotOf<engine::AudioSource>)));
        // KillAll returns how many tweens it ended, so a second census right after the first would
        // find none of them.
        lines += Format("sounds {0}\ntweens {1}\n", SoundsInUse(), engine::Tweens::Get().KillAll());
        for (int event = 0; event <= static_cast<int>(Enum_Event::FurnitureFurGroupChange); ++event) {
            if (bus.Get<EventManager>().HasListener(static_cast<Enum_Event>(event)))
                lines += Format("listeners of event {0}\n", event);
        }
        for (const std::string& name : bus.factoryNameList()) {
            // Pooled sounds would differ from battle to battle, and those in use are already in
            // the line above.
            const std::size_t count = name == "SoundFactory" ? 0 : bus.GetFactory(name)->ProductCount();
            if (count > 0) lines += Format("{0} {1}\n", name, count);
        }
        auto& loader = dynamic_cast<ResLoaderBundle&>(*bus.Get<ResManager>().resloader());
        // Collects first, so that the dump doesn't list assets that were just waiting to be
        // unloaded.
        loader.CollectNow();
        return lines + loader.dump(true);
    }

    std::string replayInfo, result;
    BattleDigest withoutViews;
    std::optional<StartedGame> game;
};

TEST_F(ShownBattles, AreTheSameAsWithoutViewsAtEveryFrameRate) {
    for (const int framesPerSecond : {20, 60, 144}) {
        BattleDigest shown;
        Enter([&] { shown.Start(); });
        // Allows 200 seconds of game time at each rate, which is 4000 frames at 20 and 28800 at
        // 144. A battle that doesn't end shows up as a difference below.
        for (int frame = 0; frame < 200 * framesPerSecond && !SampleBattle::IsOver(); ++frame) {
            game->app.Frame(1.0 / framesPerSecond);
        }
        EXPECT_EQ(shown.Difference(withoutViews), "") << framesPerSecond;
        EXPECT_EQ(BattleFixture::team().battleData().result().GetJson(), result);
        // Without this the comparison would also pass if nothing had been shown at all.
        for (const char* views : {"UnitViewFactory", "BattleInfoFactory", "BattleTextFactory", "BackgroundFactory"}) {
            EXPECT_GT(ProductsOf(views), 0u) << views;
        }
        // Three seconds of game time for the last sounds to run out.
        game->app.Frames(60, 1.0 / 20);
        EXPECT_GT(ProductsOf("SoundFactory"), 0u);
        EXPECT_EQ(SoundsInUse(), 0u) << "sounds must end by themselves, before the scene change stops them";
        Leave();
    }
    EXPECT_EQ(game->faults, "");
}

TEST_F(ShownBattles, TenOfThemLeaveNothingOverWhereverTheyAreLeft) {
    std::string afterTheFirst;
    for (int battle = 0; battle < 10; ++battle) {
        Enter();
        // The first battle is left after one frame, while it is still starting. The others run for
        // 15 times the square of their number: 60 frames for the third, and 1215, about a minute
        // of game time, for the last.
        game->app.Frames(battle == 0 ? 1 : 15 * battle * battle, 1.0 / 20);
        // Battles 1, 4 and 7 are not left, so the next Enter meets a running battle. Their
        // leftovers would show in the census after that one.
        if (battle % 3 == 1) continue;  // the next restarts in place
        Leave();
        const std::string census = Census();
        // Later battles are measured against the first, since the game itself keeps some objects
        // and assets once a battle has been shown.
        if (battle == 0) afterTheFirst = census;
        EXPECT_EQ(census, afterTheFirst) << battle;
        // Fixed numbers, because a sound or tween left by the first battle would otherwise become
        // part of the measure.
        EXPECT_THAT(census, testing::HasSubstr("sounds 0\ntweens 0\n")) << battle;
    }
    EXPECT_EQ(game->faults, "");
}

TEST_F(ShownBattles, AreTheSameAndLeaveNothingOverWhenEveryProductIsSetUpAgain) {
    // One battle with the pools still open gives the census to compare with.
    Enter();
    Leave();
    const std::string census = Census();
    SampleBattle::ClosePools();
    BattleDigest shown;
    Enter([&] { shown.Start(); });
    for (int frame = 0; frame < 4000 && !SampleBattle::IsOver(); ++frame) game->app.Frame(1.0 / 20);
    EXPECT_EQ(shown.Difference(withoutViews), "");
    // Bounds the texts that exist when the battle ends, so finished ones must not pile up while
    // the pools are closed.
    EXPECT_LT(ProductsOf("BattleTextFactory"), 300u);
    Leave();
    EXPECT_EQ(Census(), census);
    EXPECT_EQ(game->faults, "");
}

TEST_F(ShownBattles, MissingAssetsAreNamedOnceEachAndChangeNothing) {
    // Each pair is a bundle, whose file is deleted below, and an asset the battle wants from it.
    const std::pair<const char*, const char*> missing[] = {
        {"figures/fighters", "Figures/Fighters/Guard"},  {"commoneffect/hit", "CommonEffect/Hit/Spark"},
        {"commoneffect/card", "CommonEffect/Card/Glow"}, {"ui/battle/hpbar", "UI/Battle/Hpbar/HpBar"},
        {"ui/battle/glyphs", "UI/Battle/Glyphs/1"},      {"sound/battle", "Sound/Battle/Draw"}};
    for (const auto& [bundle, asset] : missing)
        ASSERT_TRUE(std::filesystem::remove(game->packaged / Format("Asset/{0}.asset", bundle))) << bundle;
    BattleDigest shown;
    Enter([&] { shown.Start(); });
    // An id without a row yields null rather than an exception, and the id has to appear in the
    // log.
    EXPECT_EQ(CreateSound(30099999), nullptr);
    for (int frame = 0; frame < 4000 && !SampleBattle::IsOver(); ++frame) game->app.Frame(1.0 / 20);
    EXPECT_EQ(shown.Difference(withoutViews), "");

    EXPECT_TRUE(game->Said("30099999"));
    for (const auto& [bundle, asset] : missing) {
        // Splitting at the text gives one piece more than there are mentions: two pieces mean one
        // mention.
        const auto mentionsOf = [&](const std::string& text) { return Split(game->faults, text).size() - 1; };
        // The quoted name comes from the code that wanted the asset. The loader's own lines end
        // with the bare name and are counted separately below.
        EXPECT_EQ(mentionsOf(Format("\"{0}\"", asset)), 1u) << asset;
        EXPECT_LE(mentionsOf(Format("{0}\n", asset)), 2u) << asset << ": the loader reports every attempt";
    }
}

TEST_F(ShownBattles, TheCameraGlidesAndIsAtRestAgainAfterARestart) {
    Enter();
    RunToTheFight();
    const engine::Transform& eye = Peers().camera->mainCamera()->GetTransform();
    const engine::Vector3 rest = Peers().camera->mainCameraOriginPosition;
    const float from = eye.Position().x, angle = eye.LocalEulerAngles().x;
    Peers().camera->SetPosition({from + 8, rest.y, rest.z}, 1);
    // Set by hand, so that the end of the turn has something to reset.
    Peers().camera->isSystemRotating = true;
    engine::Vector3 turned;
    Peers().camera->SetRotation(
        {angle + 10, 0, 0}, 0.5f, [&](engine::Vector3 by) { turned = by; }, true);
    game->app.Frames(16);
    // The numbers fit an ease-out of 1 - (1 - t) squared after a quarter of a second. The move
    // lasts 1 second, so t is 0.25 and 0.4375 of 8 is 3.5. The turn lasts half a second, so t is
    // 0.5 and 0.75 of 10 is 7.5. The tolerances leave room for a frame more or less.
    EXPECT_NEAR(eye.Position().x - from, 3.5, 0.3);
    EXPECT_NEAR(eye.LocalEulerAngles().x, angle + 7.5, 0.5);
    EXPECT_NEAR(turned.x, 7.5, 0.5);
    // Makes 36 frames in all, past the 30 that the turn takes.
    game->app.Frames(20);
    EXPECT_FALSE(Peers().camera->isSystemRotating);
    EXPECT_NEAR(eye.LocalEulerAngles().x, angle, 0.01) << "without a scripted move it returns to its own angle";

    // The hook looks before the new battle begins. An origin taken from the camera where the last
    // battle left it would be off by the 8 units it was moved.
    Enter([&] { EXPECT_EQ(Peers().camera->mainCameraOriginPosition, rest); });
    EXPECT_EQ(game->faults, "");
}

TEST_F(ShownBattles, AFocusBringsTheCameraBackToTheWaveThatIsFought) {
    BattleTables tables;
    std::int32_t focus = 0;
    Enter([&] { focus = tables.Row("EffectCameraFocus", "moveFrame=2 backFrame=2 focusPercent=50"); });
    while (Peers().levels->currentEnemyWave() < 2) game->app.Frames(10);
    RunToTheFight();
    game->app.Frames(60);  // until the camera has arrived
    const engine::Vector3 rest = Peers().camera->cameraPosition;
    // Makes sure that the camera has left the first wave. Otherwise a focus that returned to the
    // start of the level would pass too.
    ASSERT_GT(rest.x, 10);
    CreateEffect(focus)->Excute();
    // Two frames cover moveFrame, and the five after them are more than backFrame needs.
    game->app.Frames(2);
    EXPECT_NE(Peers().camera->cameraPosition, rest);
    game->app.Frames(5);
    EXPECT_THAT(Peers().camera->cameraPosition, IsAt(rest.x, rest.y, rest.z));
}

TEST_F(ShownBattles, TheForegroundFadesWhileTheyFightBehindIt) {
    Enter();
    auto& pillar = *engine::GameObject::Find("FRONT/Pillar")->GetComponent<engine::SpriteRenderer>();
    EXPECT_EQ(pillar.color.a, 1);
    RunToTheFight();
    EXPECT_EQ(pillar.color.a, 0);

    const auto& other = *engine::GameObject::Find("FRONT/Far pillar")->GetComponent<engine::SpriteRenderer>();
    // The far pillar has already faded to 0, so the gap is 0.5. Halfway through the second the
    // eased share is 0.75, which leaves 0.5 * 0.25 = 0.125. A common starting value would leave no
    // gap.
    pillar.color.a = 0.5f;
    Peers().levels->bg->FrontFade(1);
    game->app.Frames(30);
    EXPECT_NEAR(pillar.color.a - other.color.a, 0.125, 0.02) << "each starts from its own opacity";
}

TEST_F(ShownBattles, ABackgroundsColoursLieOverThePictureUntilItGoes) {
    BattleTables tables;
    Enter([&] { Peers().replays->bgId = tables.Row("Background", "blendList=[type=multiply hexadecimalRGB=FF0000]"); });
    // Tests false once the component is destroyed, so it can be asked again after the restart.
    const Ref<ColorBlend> blend(Peers().camera->mainCamera()->GetComponent<ColorBlend>());
    ASSERT_TRUE(blend);
    EXPECT_TRUE(blend->IsEnabled());
    // Restarts in place with a background that has no blendList. The old component has to go, and
    // no new one may take its place.
    Enter([&] { Peers().replays->bgId = tables.Row("Background"); });
    EXPECT_FALSE(blend);
    EXPECT_EQ(Peers().camera->mainCamera()->GetComponent<ColorBlend>(), nullptr);
}

TEST_F(ShownBattles, AShadowStaysOnTheGroundBelowTheFeet) {
    Enter([] { GameSetting::Instance().isUseShadowEffect = true; });
    // The setting outlives the test, so it is put back at once. The view made during Enter keeps
    // its shadow.
    GameSetting::Instance().isUseShadowEffect = false;
    auto& view = dynamic_cast<UnitView&>(*BattleFixture::Ally().view);
    // The shadow hangs beside the view under a common parent, not below it, so it doesn't rise
    // with the view.
    const engine::Transform* shadow = view.GetTransform().Parent()->Find("Own ring/View");
    ASSERT_NE(shadow, nullptr);
    for (const float height : {0.0f, 2.0f}) {
        view.SetPosition(4, height, -3);
        EXPECT_THAT(shadow->Position(), IsAt(4, 0, -3)) << height;
    }
}

TEST_F(ShownBattles, ASceneAsBackgroundBringsItsCameraAndLoopsAndIsLoadedAnewForARestart) {
    Enter();
    // A battle with the ordinary background is the measure for what the loaded scene may leave
    // behind.
    Leave();
    const std::string withoutIt = Census();
    for (int start = 0; start < 2; ++start) {
        Enter([] { Peers().replays->bgId = SampleBattle::IdOf("BackgroundFactory", "Viaduct"); });
        // The scene loads over several frames. On the second round this also shows that the
        // restart doesn't take over the scene of the first.
        EXPECT_FALSE(Peers().levels->bg->isLoaded());
        for (int frame = 0; frame < 600 && !Peers().levels->bg->isLoaded(); ++frame) game->app.Frames(1);
        ASSERT_EQ(Peers().camera->mainCamera()->Owner().name, "EnvCamera");

        const auto& mist = *engine::GameObject::Find("EnvCamera/Mist")->GetComponent<engine::ParticleSystem>();
        EXPECT_TRUE(mist.IsPlaying());
        // Long enough for the mist, which doesn't loop, to run out.
        game->app.Frames(600);
        ASSERT_TRUE(mist.IsStopped());
        // Pausing and resuming must not start a system that had already stopped.
        for (const bool isPause : {true, false}) Peers().control->Pause(isPause);
        EXPECT_TRUE(mist.IsStopped()) << "it had cleared before the pause";
        const engine::Transform& scenery = engine::GameObject::Find("/Environment")->GetTransform();
        ASSERT_EQ(scenery.ChildCount(), 3);
        const float one = scenery.GetChild(1).Position().x, other = scenery.GetChild(2).Position().x;
        // The two pieces of scenery lie one length of 40 apart and take turns in front. The camera
        // has to stay between them, or it would look past the end.
        EXPECT_EQ(std::abs(one - other), 40);
        EXPECT_THAT(Peers().camera->cameraPosition.x,
                    testing::AllOf(testing::Ge(std::min(one, other)), testing::Le(std::max(one, other))));
    }
    Leave();
    EXPECT_EQ(Census(), withoutIt);
    EXPECT_EQ(game->faults, "");
}

}  // namespace
}  // namespace rail::battle
