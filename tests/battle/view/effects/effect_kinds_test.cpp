/*
 * Plays battle effects one step at a time and compares what they do to skeletons, particles,
 * materials, units and the camera with values worked out by hand. A test describes an effect as a
 * row of columns, shows it through the stage helpers, then counts the steps to its end or samples
 * one property along its course. Ended effects go back to a pool, so references to them are still
 * read afterwards, and two tests rely on getting the same object again. Pause, bullet time,
 * shakes, filters and weather are state that effects share, so the order of calls within a test
 * matters.
 */
#include <gmock/gmock.h>

#include "battle/events.h"
#include "battle/view/cut_in.h"
#include "battle/view/effects/effect_particle_base.h"
#include "battle/view/effects/particle_manager.h"
#include "battle/view/effects/shake_manager.h"
#include "battle/view/unit_view_base.h"
#include "battle/weather/weather_manager.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "engine/platform/player_prefs.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/recorder.h"
#include "engine/render/sprite_renderer.h"
#include "engine/skeleton/skeleton_animation.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "records/effect_ca.h"
#include "resources/effects/shader_filters.h"
#include "tests/battle/effect_stage.h"

namespace rail::battle {
namespace {

using engine::MeshRenderer;
using engine::ParticleSystem;
using engine::Vector3;
using Enum_Common::Axis;

// Pointwise also demands equal lengths, so the number of values listed fixes how many samples a
// course must give, not just what they are.
auto RunsThrough(std::vector<float> values) { return testing::Pointwise(testing::FloatNear(1e-3f), std::move(values)); }

class EffectKinds : public testing::Test, public EffectStage {
protected:
    // Values set here belong to one renderer, so they can be read per effect even where several
    // effects draw with the same material.
    static const engine::PropertyBlock& Block(const EffectBase& effect) {
        return Part<engine::Renderer>(effect).GetPropertyBlock();
    }
    static engine::TrackEntry& Track(const EffectBase& effect) {
        return *Part<engine::SkeletonAnimation>(effect).player.Tracks().Current(0);
    }
    static ShakeManager& shakes() { return CBus::Instance().Get<ShakeManager>(); }
    // The material that the filter draws with.
    template <class Filter>
    static const engine::Material& MaterialOf() {
        // The filter component must already sit on the lens, because the pointer is used
        // unchecked.
        return *Lens().GetComponent<Filter>()->material();
    }
};

// Skeletons

TEST_F(EffectKinds, ASkeletonLastsItsFramesStretchedOrLooped) {
    struct Case {
        const char* columns;
        int steps;
        float framesPlayed;
    };
    // An effect takes one step more than the frames it plays: 10 frames end at step 11. A
    // scaleFrame of 20 spreads the same 10 frames over 20, and a negative one is ignored. A
    // startFrame past totalFrame still gives one step, and a loop lasts its loopFrame instead of
    // the animation's own length.
    const Case cases[] = {
        {"", 11, 10},
        {"scaleFrame=20", 21, 10},
        {"scaleFrame=-3", 11, 10},
        {"totalFrame=3 startFrame=5", 1, 4},
        {"isLoop=true loopFrame=30", 31, 30},
    };
    for (const Case& c : cases) {
        const EffectBase& effect = Show(Slash(c.columns));
        EXPECT_EQ(StepsToEnd(effect), c.steps) << c.columns;
        // Track time is in seconds, so 60 turns it into frames.
        EXPECT_NEAR(Track(effect).time * 60, c.framesPlayed, 0.1) << c.columns;
    }
    const EffectBase& onCanvas = Show("SpineUI特效", "resUrl=Fx/Slash aniName=cut totalFrame=5");
    // The pause comes before the count, so reaching the end in 5 steps shows that the canvas kind
    // runs on while the battle is paused.
    control().Pause(true);
    EXPECT_EQ(RunUntil([&] { return onCanvas.isEnd(); }), 5);
}

TEST_F(EffectKinds, ASkeletonsTweensAreStretchedWithIt) {
    // Stretching 3 frames to 6 doubles the tween's frames as well, so the fade from 1 to 3 runs
    // from 2 to 6. Alpha 255 to 51 is 1 to 0.2, which makes four steps of 0.2.
    const EffectBase& fading =
        Show(Slash("totalFrame=3 scaleFrame=6 isChangeAlpha=true startFrameAlpha=1 "
                   "endFrameAlpha=3 startAlpha=255 endAlpha=51"));
    EXPECT_THAT(Course(fading, [&] { return Block(fading).GetColor("_Color").a; }),
                RunsThrough({1, 1, 1, 0.8f, 0.6f, 0.4f, 0.2f}));

    // The tween multiplies the row's scaleX of 2. Its factors 1, 0.5, 0, -0.5 and -1 give 2, 1 and
    // 0, and from there the scale stays at zero instead of turning negative and mirroring the
    // figure.
    const EffectBase& shrinking =
        Show(Slash("totalFrame=4 scaleX=2 isChangeScale=true endFrameScale=4 startScaleX=1 endScaleX=-1"));
    EXPECT_THAT(Course(shrinking, [&] { return Pose(shrinking).LocalScale().x; }), RunsThrough({2, 1, 0, 0, 0}));

    // Facing left turns the positive speed into a move towards negative x. The move stops when the
    // tween ends, while the effect itself lives on.
    EffectBase& drifting = Show(Slash("totalFrame=4 isPositionTween=true endFramePositionTween=3 startSpeedX=0.5"));
    drifting.SetDirection(Direction::left);
    EXPECT_THAT(Course(drifting, [&] { return Pose(drifting).Position().x; }), RunsThrough({0, -0.5f, -1, -1, -1}));

    // The tween's end lies beyond the effect's last frame, so the effect's end cuts it short after
    // two turns of 10 degrees.
    const EffectBase& spinning =
        Show(Slash("totalFrame=2 isRotationTween=true endFrameRotationTween=9 startRotationSpeed=10"));
    EXPECT_THAT(Course(spinning, [&] { return Pose(spinning).LocalEulerAngles().z; }), RunsThrough({0, 10, 20}));
}

TEST_F(EffectKinds, TheSelectionRingLiesFlatAndTakesTheCardsColour) {
    EffectBase& ring = Show("角色选择效果", "resUrl=Fx/Slash aniName=cut redAniName=red");
    EXPECT_NEAR(Pose(ring).Up().z, 1, 1e-4);
    ring.ChangeByCardColor(Enum_Cards::Color::Red);
    EXPECT_EQ(Track(ring).motion->name, "red");
    // Orange has no animation of its own in this row, so the ring must return from the red one to
    // aniName.
    ring.ChangeByCardColor(Enum_Cards::Color::Orange);
    EXPECT_EQ(Track(ring).motion->name, "cut");
}

// Particles and templates

TEST_F(EffectKinds, BulletTimeSlowsSkeletonsAndParticlesAndLeavesNothingInThePool) {
    const std::int32_t id = Row("粒子特效", "prefabUrl=Fx/Sparks simulationSpeed=2");
    EffectBase &sparks = Show(id), &slash = Show(Slash());
    Step();
    control().SetBulletTimeActive(true);
    Step(30);
    // Thirty steps play only 5 frames, a sixth of the normal rate. The animator slows by the same
    // sixth, but the particle system goes from 2 to 0.6, which is a factor of its own.
    EXPECT_NEAR(Track(slash).time * 60, 5, 0.1);
    EXPECT_FLOAT_EQ(Part<ParticleSystem>(sparks).simulationSpeed, 0.6f);
    EXPECT_FLOAT_EQ(Part<engine::Animator>(sparks).speed, 1.0f / 6);

    // The effect is recycled while time is slow, and normal time returns while it lies in the
    // pool, where it can't follow the change. Its next use must therefore start from the row's
    // speed of 2 and an animator speed of 1.
    sparks.Recycle();
    control().SetBulletTimeActive(false);
    Step(10);
    // Without the same object coming back, the speeds below would prove nothing about leftovers.
    ASSERT_EQ(&Show(id), &sparks);
    Step();
    EXPECT_EQ(std::tuple(Part<ParticleSystem>(sparks).simulationSpeed, Part<engine::Animator>(sparks).speed),
              std::tuple(2, 1));
}

TEST_F(EffectKinds, AnEffectThatHasEndedIsNoLongerBoundToItsUnit) {
    const std::int32_t id = Slash("isBindAction=true");
    hero->AddBindEffect(id);
    const EffectBase* ended = Live().back();
    // Twenty steps are well past the 11 that this skeleton needs to end.
    Step(20);
    ASSERT_TRUE(ended->isRecycled);
    EffectBase& next = Make(id);
    ASSERT_EQ(&next, ended) << "it comes from the pool";
    next.SetOwner(foe);
    // A change of action ends the effects bound to it. If the hero still held the old pointer,
    // this would recycle an effect that now belongs to the foe.
    hero->ChangeAction(Enum_Unit::BaseAction::Victory, true);
    EXPECT_FALSE(next.isRecycled);
}

TEST_F(EffectKinds, ParticlesStopOnTimeAndAPauseDoesNotRestartThem) {
    // Takes one step before it starts to look, so that an effect which isn't emitting yet doesn't
    // count as stopped; that step is added back as the 1. The limit of 50 keeps a system that
    // never stops from hanging the test.
    const auto stepsToStop = [&](EffectBase& effect) {
        Step();
        return 1 + RunUntil([&] { return !Part<ParticleSystem>(effect).IsEmitting(); }, 50);
    };
    EXPECT_EQ(stepsToStop(Show("粒子特效", "prefabUrl=Fx/Sparks duration=3")), 4);

    EffectBase& growing = Show("粒子特效", "prefabUrl=Fx/Sparks scaleX=2");
    growing.SetTotalFrame(3);
    // Factors 1, 2 and 3 over frames 0 to 2 multiply the row's scaleX of 2, giving 2, 4 and 6, and
    // the last size is held.
    growing.SetScaleTween(0, 2, 1, 3);
    EXPECT_THAT(Course(growing, [&] { return Pose(growing).LocalScale().x; }), RunsThrough({2, 4, 6, 6, 6}));

    EffectBase& trail = Show("拖尾", "prefabUrl=Fx/Sparks keepFrameAfterHit=5");
    Step();
    ParticleSystem& smoke = Part<ParticleSystem>(trail);
    // Simulating a second ahead gives the trail living particles, which keep it from ending once
    // the emission stops.
    smoke.Simulate(1), smoke.Play();
    trail.EndAsTrail();
    EXPECT_EQ(stepsToStop(trail), 6);
    control().Pause(true);
    EXPECT_TRUE(smoke.IsPaused());
    control().Pause(false);
    // Resuming must bring back the motion of the remaining particles but not the emission, which
    // had already ended before the pause.
    EXPECT_EQ(std::tuple(smoke.IsPlaying(), smoke.IsEmitting(), trail.isRecycled), std::tuple(true, false, false));
    // The trail was waiting only for its last particles, so once they are cleared it ends at the
    // next step.
    smoke.Clear();
    EXPECT_EQ(StepsToEnd(trail), 1);

    EffectBase& inFlight = Show("拖尾", "prefabUrl=Fx/Sparks");
    Step();
    // The system pause is set first and the event sent after it. No event announces the end of
    // this pause, so the particles must resume from the step alone.
    OEF::Instance().SetSysPause(true);  // as a tutorial pauses the game
    Peers().events->Broadcast(Events::BattleStatus_Pause);
    Step();
    EXPECT_TRUE(Part<ParticleSystem>(inFlight).IsPaused());
    OEF::Instance().SetSysPause(false);
    Step();
    EXPECT_TRUE(Part<ParticleSystem>(inFlight).IsPlaying());

    EffectBase& pointBlank = Show("拖尾", "prefabUrl=Fx/Sparks");
    // It hits before its first step, so there are no particles to wait for and it ends at once.
    pointBlank.EndAsTrail();
    EXPECT_EQ(StepsToEnd(pointBlank), 1);
}

TEST_F(EffectKinds, TheParticleManagerPausesTheEffectsThatItMadeAndThatAreShown) {
    CBus::Instance().RegManager(rail::Make<ParticleManager>(), CBus::OperationType::Destroy);
    auto& manager = CBus::Instance().Get<ParticleManager>();
    manager.InitParams();
    // A skeleton row isn't a particle effect, so the manager refuses it with null.
    EXPECT_EQ(manager.Create(Slash()), nullptr);
    const std::int32_t id = Row("粒子特效", "prefabUrl=Fx/Sparks");
    EffectParticleBase &shown = *manager.Create(id), &hidden = *manager.Create(id), &gone = *manager.Create(id);
    shown.PlayParticle(), hidden.PlayParticle();
    auto& flash = engine::GameObject::Create("flash", shown.GetMainParticle()->GetTransform())
                      .AddComponent<engine::ParticleSystem>();
    // The child system is stopped and emptied before the pause, so it stands for a part that has
    // already finished. Resuming must not replay it with its parent.
    flash.Stop(engine::WithChildren::No, engine::ParticleStop::Clear);
    hidden.SetActive(false);
    // The manager still lists this effect although its object is destroyed, and the pause below
    // has to get past it.
    engine::GameObject::DestroyImmediate(gone.container());
    manager.Pause(true);
    EXPECT_TRUE(shown.GetMainParticle()->IsPaused());
    // The effect was inactive when the pause came, which drops it from the manager's list. Showing
    // it again doesn't put it back, so the second pause leaves it running.
    hidden.SetActive(true);
    manager.Pause(false);
    EXPECT_TRUE(shown.IsPlaying());
    EXPECT_TRUE(flash.IsStopped()) << "it had finished before the pause";
    manager.Pause(true);
    EXPECT_FALSE(hidden.GetMainParticle()->IsPaused()) << "it was forgotten";
    manager.Clear();
    // After Clear the manager knows no effects, so the resume can't reach the one that it had
    // paused.
    manager.Pause(false);
    EXPECT_TRUE(shown.GetMainParticle()->IsPaused());
}

TEST_F(EffectKinds, ACutInShowsItsCardAndLetsGoOfThePortrait) {
    EffectBase& effect = Show("CutIn", "resUrl=Fx/Banner duration=2 skillNameNodeName=Name headNodeName=Head");
    auto& banner = dynamic_cast<CutIn&>(effect);
    banner.SetSkillName("Full steam");
    banner.SetHeadView("Fx/Disc");
    banner.SetBGType(Enum_Cards::Color::Black);  // it has no background
    banner.SetSlot(-80, false);
    EXPECT_EQ(Part<engine::Label>(effect).Text(), "Full steam");
    EXPECT_TRUE(Part<engine::Image>(effect).GetSprite());
    EXPECT_EQ(Pose(effect).Position().y, -80);
    EXPECT_EQ(StepsToEnd(effect), 2);
    // The ended effect stays in the pool, and a sprite left on it would keep the portrait in use.
    EXPECT_FALSE(Part<engine::Image>(effect).GetSprite());
}

// Figures

TEST_F(EffectKinds, AFadeOutRedrawsItsOwnerInEachStepAndAFreezeOnce) {
    EXPECT_TRUE(Show("Spine冰冻").isRecycled) << "without a skeleton";
    GiveFigure(*hero);
    const auto& figure = *hero->view->Figure()->GetComponent<MeshRenderer>();
    const auto drawsOf = [&](const char* kind, const char* texture) {
        engine::Recorder::Get().Start();
        const EffectBase& effect = Show(kind);
        Step(3);
        // The figure's own renderer is switched off while the effect draws in its place, so both
        // must hold at once or the unit would be drawn twice or not at all.
        EXPECT_TRUE(figure.forceOff && Block(effect).GetTexture(texture));
        EXPECT_NEAR(Part<MeshRenderer>(effect).GetBounds().extents.x, 1.5f, 0.01f);
        hero->RemoveAllBindUnitEffect();
        EXPECT_FALSE(figure.forceOff || Block(effect).GetTexture(texture));
        return std::ranges::count(engine::Recorder::Get().Take(), engine::DrawKind::Mesh, &engine::DrawCommand::kind);
    };
    // The fade-out draws the figure anew in each of the three steps, whereas the freeze takes one
    // picture at the start and keeps it.
    EXPECT_EQ(drawsOf("Spine隐形", "_MaskTex"), 3);
    EXPECT_EQ(drawsOf("Spine冰冻", "_MainTex"), 1);

    Show("Spine隐形");
    // Two effects hide the same figure here. The end of one may not show it again while the other
    // still needs it hidden.
    Show("Spine冰冻").Recycle();
    Step();
    EXPECT_TRUE(figure.forceOff) << "it thaws, but is still faded out";
    hero->RemoveAllBindUnitEffect();
    EXPECT_FALSE(figure.forceOff);
}

TEST_F(EffectKinds, AfterimagesFadeAndDoSoFasterInACrowd) {
    GiveFigure(*hero);
    const std::int32_t id = Row("残影", "duration=4 maskColorR=255 shaderPath=Fx/Ghost");
    const EffectBase& alone = Show(id);
    EXPECT_EQ(Part<MeshRenderer>(alone).SharedMaterial()->MainColor(), engine::Color::red);
    // The tint goes to a copy of the material; on the shared one it would turn the living figure
    // red as well.
    EXPECT_EQ(hero->view->Figure()->GetComponent<MeshRenderer>()->SharedMaterial()->MainColor(), engine::Color::white);
    EXPECT_THAT(Course(alone, [&] { return Block(alone).GetFloat("_Alpha"); }),
                RunsThrough({0.75f, 0.5f, 0.25f, 0, 0, 0}));
    EXPECT_FALSE(Part<MeshRenderer>(alone).SharedMaterial());

    // With 51 afterimages alive, the oldest has lost two quarters of its alpha after this step,
    // while the newest has lost one, as a lone image does.
    for (int i = 0; i < 51; ++i) Show(id);
    Step();
    EXPECT_EQ(Block(*Live().front()).GetFloat("_Alpha"), 0.5f);
    EXPECT_EQ(Block(*Live().back()).GetFloat("_Alpha"), 0.75f);
}

// Shakes

TEST_F(EffectKinds, AWaveDecaysAndAUnitIsPushedAndComesBack) {
    // A quarter of a wave takes two steps, so a whole one takes eight. The second wave has half
    // the amplitude of the first: 0.4 becomes 0.2.
    const EffectBase& wave = Show("基础震动", "axis=rz amplitude=0.4 time=2 duration=2");
    EXPECT_THAT(Course(wave, [] { return static_cast<float>(shakes().GetShake(Axis::rz, false)); }),
                RunsThrough({.2f, .4f, .2f, 0, -.2f, -.4f, -.2f, 0, .1f, .2f, .1f, 0, -.1f, -.2f, -.1f, 0}));

    auto& push = dynamic_cast<RoleShake&>(Make(Row("角色受击震动", "duration=2 xPerFrame=0.1")));
    // The direction is set before the push is handed to the unit and started. It moves out by 0.1
    // a step for two steps, then back by the same amounts, so the unit ends where it stood.
    push.SetDirection(Direction::left);
    foe->AddRoleShakeEffect(push);
    push.Excute();
    EXPECT_THAT(Course(push, [&] { return foe->GetRoleShakeOffSet(); }), RunsThrough({-.1f, -.2f, -.1f, 0}));
}

TEST_F(EffectKinds, ShakesDisplaceEachOtherByStrengthAndKind) {
    const auto wave = [&](const char* columns) -> EffectBase& {
        return Show("基础震动", "time=2 duration=3 {0}", columns);
    };
    const EffectBase &first = wave("axis=x amplitude=0.3"),
                     &beside = wave("axis=y amplitude=0.1 isEnvShake=false isUIShake=true");
    // An equally strong wave on the same axis is refused and ends at once, while the one on y is
    // left alone.
    EXPECT_TRUE(wave("axis=x amplitude=0.3").isEnd());
    EXPECT_EQ(std::tuple(shakes().IsEnvShake(Axis::y), shakes().IsUIShake(Axis::y)), std::tuple(false, true));
    // After 12 steps the first wave has decayed, so a new one of the same amplitude is now the
    // stronger and replaces it.
    Step(12);
    const EffectBase& fresh = wave("axis=x amplitude=0.3");
    EXPECT_EQ(std::tuple(first.isRecycled, fresh.isEnd(), beside.isEnd()), std::tuple(true, false, false));

    const EffectBase& listed = Show("逐帧震动", "shakeList=[shakeY=1; shakeY=2; shakeY=3]");
    // A shake listed frame by frame clears the waves on all axes, and in turn gives way to any
    // later wave, even a weak one on another axis.
    EXPECT_TRUE(fresh.isRecycled && beside.isRecycled);
    Step(2);
    EXPECT_EQ(std::tuple(shakes().GetShake(Axis::y, false), shakes().GetShake(Axis::y, true)), std::tuple(2, 0));
    wave("axis=z amplitude=0.1");
    EXPECT_TRUE(listed.isRecycled);

    // With this preference set, both kinds of shake end as soon as they are shown, whatever their
    // strength.
    engine::PlayerPrefs::Get().SetInt("shakeFigue", 1);
    EXPECT_TRUE(wave("axis=x amplitude=9").isEnd() && Show("逐帧震动", "shakeList=[1; 2]").isEnd());
}

// The whole picture

TEST_F(EffectKinds, AFlashRisesHoldsAndFallsInFrontOfTheCamera) {
    // Zero lengths are the edge cases: a phase of no frames is skipped without dividing by its
    // length. With 2, 1 and 4 frames the alpha rises by halves, holds for one step and falls by
    // quarters.
    const std::pair<const char*, std::vector<float>> cases[] = {
        {"fadeInFrame=2 duration=1 fadeOutFrame=4", {0.5f, 1, 1, 0.75f, 0.5f, 0.25f, 0, 0}},
        {"fadeInFrame=0 duration=0 fadeOutFrame=2", {0.5f, 0, 0}},
        {"fadeInFrame=2 duration=0 fadeOutFrame=0", {0.5f, 1, 0}},
        {"fadeInFrame=0 duration=1 fadeOutFrame=0", {1, 1}},
    };
    for (const auto& [columns, alphas] : cases) {
        const EffectBase& flash = Show("闪屏", columns);
        // The camera stands at (0, 2, -10), so the flash lies one unit in front of it.
        EXPECT_EQ(Pose(flash).Position(), (Vector3{0, 2, -9}));
        EXPECT_THAT(Course(flash, [&] { return Part<engine::SpriteRenderer>(flash).color.a; }), RunsThrough(alphas))
            << columns;
    }
    const EffectBase& movie = Show("视频", "resUrl=Fx/Movie videoUrl=Fx/Clip fadeInFrame=2 fadeOutFrame=2");
    EXPECT_THAT(Course(movie, [&] { return Part<engine::RawImage>(movie).GetColor().a; }),
                RunsThrough({0.5f, 1, 0.75f, 0.5f, 1}));
}

TEST_F(EffectKinds, AFocusTakesTheCameraToItsPointAndBack) {
    const auto depth = [] { return Peers().camera->cameraPosition.z; };
    // Sixty percent of the way from depth -10 to 0 is -4. Two steps of 3 lead there, one step
    // holds, and three steps of 2 lead back.
    const EffectBase& even = Show("相机聚焦", "moveFrame=2 duration=1 backFrame=3 focusPercent=60");
    EXPECT_THAT(Course(even, depth), RunsThrough({-7, -4, -4, -6, -8, -10, -10}));

    const EffectBase& jump = Show("相机聚焦", "offsetX=3 duration=99");
    EXPECT_EQ(Peers().camera->cameraPosition, (Vector3{3, 0, -10}));
    const EffectBase& damped = Show("相机聚焦", "useDamp=true smoothTime=0.05 maxSpeed=999 focusPercent=50");
    // Only one focus holds the camera, so a new one ends the jump, which would otherwise have
    // lasted 99 frames.
    EXPECT_TRUE(jump.isRecycled);
    EXPECT_NEAR(std::ranges::max(Course(damped, depth)), -5, 0.05);
    EXPECT_EQ(Peers().camera->cameraPosition, (Vector3{0, 2, -10}));
}

TEST_F(EffectKinds, FiltersFollowTheirCurvesAndAreSwitchedOffAfterwards) {
    struct Case {
        const char *kind, *columns, *property;
        std::vector<float> values;
    };
    const Case cases[] = {
        {"径向模糊", "strength=1 duration=4 fadeOutFrame=2", "_Strength", {0.25f, 0.5f, 0.75f, 1, 0.5f, 0, 0}},
        {"径向模糊", "strength=1 duration=0 fadeOutFrame=2", "_Strength", {0.5f, 0, 0}},
        {"冲击波", "duration=4", "_DeltaTime", {0, 0.25f, 0.5f, 0.75f, 1}},
        {"冲击波", "duration=2 atten=15", "_Force", {25, 10, 0}},
        {"冲击波倒放", "startTime=0.2 duration=2", "_DeltaTime", {0.95f, 0.55f, 0.15f, -0.25f}},
    };
    for (const Case& c : cases) {
        const EffectBase& effect = Show(c.kind, c.columns);
        const bool isBlur = std::string_view(c.property) == "_Strength";
        const engine::Material& material = isBlur ? MaterialOf<RadialBlur>() : MaterialOf<ShockWave>();
        EXPECT_THAT(Course(effect, [&] { return material.GetFloat(c.property); }), RunsThrough(c.values)) << c.columns;
    }
    // The reversed wave was the last to use this filter, and it draws with another pass of the
    // same material.
    EXPECT_EQ(Lens().GetComponent<ShockWave>()->passIndex, 1);
    EXPECT_FALSE(Lens().GetComponent<ShockWave>()->IsEnabled() || Lens().GetComponent<RadialBlur>()->IsEnabled());

    // The camera's height is 2, so an offsetY of 2 puts the centre in the middle of the screen.
    Show("冲击波", "offsetY=2 radius=2");
    EXPECT_EQ(MaterialOf<ShockWave>().GetVector("_Centre"), (engine::Vector4{0.5f, 0.5f, 0, 1}));

    const EffectBase& older = Show("反色", "duration=9");
    Show("反色", "r=0 fadeInFrame=0");
    // The older effect is ended by the newer one, and its clean-up must not switch off the filter
    // that the newer has just taken.
    EXPECT_TRUE(older.isRecycled && Lens().GetComponent<InvertColor>()->IsEnabled());
    EXPECT_EQ(MaterialOf<InvertColor>().GetColor("_Color"), engine::Color(0, 1, 1));

    // Strength changes by 20 a step, from 60 over 3 frames, and the final sample lies one step
    // past zero.
    const EffectBase& twirl = Show("吸入", "strength=60 fadeInFrame=3 duration=2 fadeOutFrame=3");
    EXPECT_THAT(Course(twirl, [&] { return Block(twirl).GetFloat("_TwrilStrength"); }),
                RunsThrough({20, 40, 60, 60, 60, 40, 20, 0, -20}));
}

TEST_F(EffectKinds, ASharedFilterStaysOnUntilItsLastUserHasEnded) {
    const auto isOn = [](const engine::Behaviour* filter) { return filter->IsEnabled(); };
    const EffectBase& brief = Show("冲击波", "duration=2");
    const EffectBase& lasting = Show("冲击波", "duration=20");
    StepsToEnd(brief);
    EXPECT_TRUE(isOn(Lens().GetComponent<ShockWave>()));
    StepsToEnd(lasting);
    EXPECT_FALSE(isOn(Lens().GetComponent<ShockWave>()));

    WeatherManager& weather = *Peers().weather;
    for (const char* slot : {"false", "true"})
        weather.CreateWeather(Row("WeatherPostEffect", "postEffectName=RadialBlur isSecond={0}", slot), 1, false);
    // Both weather slots use the blur. Stopping one, or ending a blur effect shown on top, must
    // leave it on until the first weather stops too.
    weather.StopSecondWeather();
    EXPECT_TRUE(isOn(Lens().GetComponent<RadialBlur>()));
    StepsToEnd(Show("径向模糊", "strength=1 duration=4 fadeOutFrame=2"));
    EXPECT_TRUE(isOn(Lens().GetComponent<RadialBlur>()));
    weather.StopWeather();
    EXPECT_FALSE(isOn(Lens().GetComponent<RadialBlur>()));
}

TEST_F(EffectKinds, BuffsAndWeatherReachTheCameraAndGrowEffects) {
    Cast(Row("BuffChangeFOV", "changeValue=-7.5"), *hero, *hero);
    // The change is added to a field of view of 60.
    EXPECT_EQ(Lens().fieldOfView, 52.5f);

    const std::int32_t haze =
        Row("WeatherPostEffect", "postEffectName=RadialBlur floatValueList=[key=_Strength value=3]");
    Cast(Row("BuffChangeWeather", "weatherId={0} durationFrame=1", haze), *hero, *hero);
    EXPECT_EQ(
        std::tuple(Lens().GetComponent<RadialBlur>()->IsEnabled(), MaterialOf<RadialBlur>().GetFloat("_Strength")),
        std::tuple(true, 3));
    Step(2);
    EXPECT_FALSE(Lens().GetComponent<RadialBlur>()->IsEnabled());
    // The second weather takes over the slot while the first lets go of the same filter, which
    // must still be on at the end.
    for (int i = 0; i < 2; ++i) Peers().weather->CreateWeather(haze, 1, false);
    EXPECT_TRUE(Lens().GetComponent<RadialBlur>()->IsEnabled()) << "the second replaced the first";

    const std::int32_t swell = Slash();
    // The scale starts at 1, grows by 0.5 a step for two steps and then stays at 2.
    Cast(Row("BuffScaleEffect", "durationFrame=2 afterScaleFrame=1 initScale=1 scalePreFrame=0.5 effectId={0}", swell),
         *hero, *foe);
    const EffectBase& effect = *Live().back();
    EXPECT_THAT(Course(effect, [&] { return Pose(effect).LocalScale().y; }), RunsThrough({1, 1.5f, 2, 2}));
}

}  // namespace
}  // namespace rail::battle
