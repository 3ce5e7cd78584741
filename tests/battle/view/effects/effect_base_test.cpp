// What all effects share, and the kinds that play other effects.

#include <gmock/gmock.h>

#include <random>
#include <set>

#include "battle/view/battle_screen.h"
#include "battle/view/effects/effect_view_base.h"
#include "core/frame/oef.h"
#include "core/settings/game_setting.h"
#include "engine/particles/particle_system.h"
#include "records/effect_ca.h"
#include "tests/battle/effect_stage.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;

// Joins the stage to a test fixture. The stage is a separate class, so the fuzz test can also
// create one without the fixture.
class Effects : public testing::Test, public EffectStage {
protected:
    // Rounds to hundredths so that computed positions can be compared with ==, and adds 0.0f so
    // that a negative zero prints as 0.
    static Vector3 Rounded(Vector3 v) {
        const auto round = [](float value) { return std::round(value * 100) / 100 + 0.0f; };
        return {round(v.x), round(v.y), round(v.z)};
    }
    static bool IsShown(const EffectBase& effect) { return effect.container()->IsActiveSelf(); }
};

struct KindRow {
    const char* kind;
    const char* columns;     // {0} is a skeletal effect
    bool endsItself = true;  // or lasts until it is recycled
};

// Holds one row for each kind that the effect factory knows, and a test compares the two counts,
// so a new kind needs a row here. The times are short because a kind that ends itself must do so
// within 40 steps.
constexpr KindRow everyEffectKind[] = {
    {"Spine特效",
     "resUrl=Fx/Slash aniName=cut totalFrame=4 isPositionTween=true endFramePositionTween=4 startSpeedX=1"},
    {"角色选择效果", "resUrl=Fx/Slash aniName=cut"},
    {"SpineUI特效", "resUrl=Fx/Slash aniName=cut totalFrame=4"},
    {"粒子特效", "prefabUrl=Fx/Sparks duration=3"},
    {"攻击区域", "resUrl=Fx/Disc", false},
    {"EffectSound", ""},
    {"基础震动", "amplitude=1 time=1 duration=1"},
    {"角色受击震动", "duration=2"},
    {"阴影", "resUrl=Fx/Disc", false},
    {"拖尾", "prefabUrl=Fx/Sparks", false},
    {"残影", "duration=3 shaderPath=Fx/Ghost"},
    {"闪屏", ""},
    {"特效组", "effectList=[{0}; {0} delayFrame=2] playTime=2"},
    {"轰炸组", "effectId={0} playTime=2"},
    {"冲击波", "duration=4"},
    {"冲击波2", "duration=4"},
    {"冲击波倒放", "duration=4"},
    {"径向模糊", "duration=2 fadeOutFrame=2 strength=1"},
    {"反色", ""},
    {"吸入", "strength=60"},
    {"帧序列", "", false},
    {"相机聚焦", "moveFrame=2 backFrame=2 focusPercent=50"},
    {"视频", "resUrl=Fx/Movie videoUrl=Fx/Clip duration=3"},
    {"预制件", "resUrl=Fx/Banner duration=3"},
    {"CutIn", "resUrl=Fx/Banner duration=3 skillNameNodeName=Name headNodeName=Head"},
    {"暂停游戏", "frame=3"},
    {"Spine隐形", "", false},
    {"Spine冰冻", "", false},
    {"逐帧震动", "shakeList=[1; 2]"},
};

// Plays each kind twice and writes down visibility, position, scale and angles at each step. Both
// courses must be identical and come from the same object, so anything that reuse fails to reset
// shows up as a difference.
TEST_F(Effects, EveryKindPlaysEndsReturnsToItsPoolAndPlaysAgainAsNew) {
    GiveFigure(*hero);
    ASSERT_EQ(std::size(everyEffectKind), Peers().effectFactory->ModNames().size());
    // Counted after the hero got its figure and with inactive objects included, so that hidden
    // effects left in a pool would be noticed at the end.
    const std::size_t objects =
        engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include).size();
    for (const KindRow& row : everyEffectKind) {
        SCOPED_TRACE(row.kind);
        const std::int32_t id = Row(row.kind, row.columns, Slash());
        std::string courses[2];
        std::set<const EffectBase*> used;
        for (std::string& course : courses) {
            EffectBase& effect = Show(id);
            used.insert(&effect);
            // Kinds that last until they are recycled leave this loop through the limit of 40
            // steps.
            for (int step = 0; step < 40 && !effect.isRecycled; ++step) {
                course += Format("{0} {1} {2} {3}\n", IsShown(effect), Pose(effect).Position(),
                                 Pose(effect).LocalScale(), Pose(effect).EulerAngles());
                Step();
            }
            EXPECT_EQ(effect.isRecycled, row.endsItself);
            // Spoils the scale, direction, offset and rotation on purpose, so that the second
            // course differs if any of them survives the pool.
            effect.SetScale(7, 7, 7), effect.SetDirection(Direction::left), effect.AddOffsetY(3), effect.SetRotation(9);
            // Many kinds have already ended by themselves here, so a second Recycle must do no
            // harm.
            effect.Recycle();
            EXPECT_FALSE(IsShown(effect));
            // Effects that a group started can outlive it. Waiting until none is live gives the
            // next course the same starting point.
            RunUntil([] { return Live().empty(); }, 40), Step();
        }
        // Also rules out that two empty courses count as equal.
        EXPECT_THAT(courses[0], testing::StartsWith("True"));
        EXPECT_EQ(courses[1], courses[0]);
        EXPECT_EQ(used.size(), 1u);
    }
    EXPECT_EQ(errors, "");
    End();
    EXPECT_EQ(engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include).size(),
              objects);
}

TEST_F(Effects, AMissingAssetOrEffectIsNamedOnceAndTheEffectStillEnds) {
    // The row is made first and filled afterwards, because its list has to name its own id.
    const std::int32_t loop = Row("特效组");
    Set(loop, "effectList=[{0}; 11199999]", loop);
    const std::pair<std::int32_t, const char*> cases[] = {
        {Slash("resUrl=Fx/NoSkeleton"), "Fx/NoSkeleton"},
        {Slash("aniName=jump"), "jump"},
        {Row("粒子特效", "prefabUrl=Fx/NoSparks"), "Fx/NoSparks"},
        {Row("CutIn", "resUrl=Fx/NoBanner duration=2"), "Fx/NoBanner"},
        {Row("视频", "resUrl=Fx/NoMovie"), "Fx/NoMovie"},
        {loop, "contains itself"},
    };
    for (const auto& [id, name] : cases) {
        errors.clear();
        // The effect is shown twice in a row, so the message must not be repeated for the second
        // one. The first and last place of the name in the log are then the same.
        Show(id);
        StepsToEnd(Show(id));
        EXPECT_THAT(errors, HasSubstr(name));
        EXPECT_EQ(errors.find(name), errors.rfind(name)) << errors;
    }
    EXPECT_EQ(CreateEffect(11199998), nullptr);
    EXPECT_THAT(errors, HasSubstr("11199998"));
}

TEST_F(Effects, TheRecordAddsToThePlacementAndTheViewLeansWithTheWorld) {
    // The tilt of 90 degrees turns height fully into depth. The setting is shared, so it is put
    // back as soon as the effect has been placed.
    const engine::Quaternion upright =
        std::exchange(GameSetting::Instance().viewRotation, engine::Quaternion::Euler(90, 0, 0));
    EffectBase& effect = Make(Slash("offsetX=1 offsetY=2 posOffsetZ=3 scaleX=2 isTurn=true sortOrder=Front"));
    effect.SetLocalPosition(10, 1, 20);
    effect.SetScale(3, 3, 1);
    GameSetting::Instance().viewRotation = upright;
    // The record's offsets give (10 + 1, 1 + 2, 20 + 3), and the tilt moves the height of 3 into
    // depth, 23 + 3 = 26.
    EXPECT_EQ(Rounded(Pose(effect).Position()), (Vector3{11, 0, 26}));
    // The scales multiply, 3 * 2 = 6, and isTurn=true makes x negative.
    EXPECT_EQ(Pose(effect).LocalScale(), (Vector3{-6, 3, 1}));
    // The sorting depth leaves the height out: 23, less 0.5 for sortOrder=Front.
    EXPECT_EQ(dynamic_cast<EffectViewBase&>(effect).GetPositionZ(), 22.5f);

    EffectBase& fixed = Make(Slash("isFixDirection=true isRight=false"));
    fixed.SetDirection(Direction::right);
    // The record fixes the direction to the left, so the call that asks for the right changes
    // nothing.
    EXPECT_EQ(Rounded(fixed.container()->GetTransform().Right()), (Vector3{-1, 0, 0}));
}

TEST_F(Effects, AFollowerTurnsBothWaysAndEndsWithItsOwnerAndABoundOneWithTheAction) {
    const EffectBase& aura = Show(Slash("isLoop=true isFollowByFootPoint=true offsetY=1"));
    for (const Direction facing : {Direction::left, Direction::right}) {
        Place(*hero, 2 * Sign(facing), facing);
        // The hero is at -2 facing left, then at 2 facing right. The aura takes over the place and
        // adds its own offsetY of 1.
        EXPECT_EQ(Rounded(Pose(aura).Position()), (Vector3{2.0f * static_cast<float>(Sign(facing)), 1, -3}));
        EXPECT_EQ(Rounded(Pose(aura).Right()).x, Sign(facing));
    }
    const EffectBase& glint = Show(Slash("isLoop=true isBindAction=true"));
    // Starting another action ends the effect that was bound to the current one.
    Play(Skill("totalFrame=9"));
    EXPECT_TRUE(glint.isRecycled);
    AddUnit(1, 0);
    Kill(*hero);
    EXPECT_EQ(StepsToEnd(aura), 1);
}

TEST_F(Effects, ADelayHidesItAndAThrottleDropsItsTwins) {
    EffectBase& late = Make(Slash());
    late.SetDelayFrame(2);
    late.Excute();
    EXPECT_FALSE(IsShown(late));
    // The two frames of delay pass first, so the effect appears on the third step.
    EXPECT_EQ(RunUntil([&] { return IsShown(late); }), 3);

    // An effect that is held back by its throttle is already recycled when Excute returns.
    const auto starts = [](std::int32_t id, Unit* owner) {
        EffectBase& effect = Make(id);
        effect.SetOwner(owner);
        effect.Excute();
        return !effect.isRecycled;
    };
    const std::int32_t perUnit = Slash("excuteDurationFrame=5 isUnitDuration=true");
    const std::int32_t global = Slash("excuteDurationFrame=5 isGlobalDuration=true");
    // Five steps pass between the rounds, as many as excuteDurationFrame, so the second round must
    // give the same answers as the first.
    for (int round = 0; round < 2; ++round, Step(5)) {
        // The order of the calls decides which twin is dropped, and braces guarantee evaluation
        // from left to right. The foe may start its own per-unit effect, but not the global one
        // that the hero has just started.
        EXPECT_THAT((std::array{starts(perUnit, hero), starts(perUnit, hero), starts(perUnit, foe),
                                starts(global, hero), starts(global, foe)}),
                    ElementsAre(true, false, true, true, false));
    }
}

TEST_F(Effects, APauseHoldsTheBattleAndOrdinaryEffectsWhateverTheSpeed) {
    const EffectBase &ordinary = Show(Slash()), &exempt = Show(Slash("isCantPauseByEffectPause=true"));
    const std::int32_t frame = control().GetBattleFrame();
    GameSetting::Instance().processSpeed = 2;
    const EffectBase& pause = Show("暂停游戏", "frame=30");
    // The doubled speed does not shorten the pause: its 30 frames still take 31 steps.
    EXPECT_EQ(StepsToEnd(pause), 31);
    GameSetting::Instance().processSpeed = 1;
    // The battle frame has not moved and the ordinary effect is still there, while the exempt one
    // ran to its end during the pause.
    EXPECT_EQ(std::tuple(control().GetBattleFrame(), ordinary.isRecycled, exempt.isRecycled),
              std::tuple(frame, false, true));
    EXPECT_EQ(StepsToEnd(ordinary), 11);
}

TEST_F(Effects, APauseThatEndsDuringASkillVideoLeavesTheBattleHeld) {
    struct : BattleScreen {
        // Keeps the callback instead of calling it, so the test decides when the video is over.
        bool PlaySkillVideo(const String&, bool, std::function<void()> onComplete) override {
            finishVideo = std::move(onComplete);
            return true;
        }
        std::function<void()> finishVideo = [] {};
    } screen;
    const_cast<BattlePeers&>(Peers()).screen = &screen;
    const std::int32_t frame = control().GetBattleFrame();
    const EffectBase& pause = Show("暂停游戏", "frame=3");
    Cast(Row("BuffSkillVideo", "bForever=true videoPath=cut"), *hero, *hero);
    Step(10);
    // Two things hold the battle here. The pause of 3 frames is long over after 10 steps, yet the
    // frame stands still until the video finishes.
    EXPECT_TRUE(pause.isRecycled);
    EXPECT_EQ(control().GetBattleFrame(), frame);
    screen.finishVideo();
    Step(2);
    EXPECT_EQ(control().GetBattleFrame(), frame + 2);
    // Ends the battle while the local screen, which Peers() still points to, is alive.
    End();
}

TEST_F(Effects, AnEffectThatWentDownWithItsParentIsRebuilt) {
    const std::int32_t id = Row("粒子特效", "prefabUrl=Fx/Sparks");
    engine::GameObject& widget = engine::GameObject::Create("Card");
    EffectBase& first = Show(id);
    first.SetParent(&widget.GetTransform());
    // Destroying the parent takes the effect's game object with it, but the effect itself is a
    // separate object and may still be used.
    engine::GameObject::DestroyImmediate(&widget);
    EXPECT_EQ(StepsToEnd(first), 1);
    const EffectBase& second = Show(id);
    Step();
    // The pool hands out the very effect that lost its object, so the playing particles below
    // prove that it was built anew.
    EXPECT_EQ(&second, &first);
    EXPECT_TRUE(Part<engine::ParticleSystem>(second).IsPlaying());
}

TEST_F(Effects, AGroupPlaysItsCyclesCarriesItsChildrenAndWaitsForTheLast) {
    const std::int32_t child = Slash("totalFrame=100"), flash = Row("闪屏", "duration=99");
    EffectBase& group = Show(
        "特效组", "delayFrame=4 playTime=2 effectList=[{0} offsetX=2 scaleFrame=20; {1} delayFrame=10]", child, flash);
    // The group comes first in this list, followed by its two children in the order of effectList.
    const std::vector<EffectBase*> first = Live();
    group.SetLocalPosition(5, 0, 0);
    // The child is carried along with the group: 5 plus its own offsetX of 2. The screen flash has
    // no parent and stays out of it.
    EXPECT_EQ(Pose(*first.at(1)).Position().x, 7);
    EXPECT_EQ(first.at(2)->container()->GetTransform().Parent(), nullptr);
    // Five live effects are the group and two cycles of two children.
    EXPECT_EQ(RunUntil([] { return Live().size() == 5; }), 15);
    // The entry's scaleFrame=20 replaces the child's 100 frames, so it takes 21 steps in all, and
    // 15 of them have passed.
    EXPECT_EQ(StepsToEnd(*first[1]), 21 - 15);
    Step(90);
    // 15 + 6 + 90 = 111 steps have passed, more than the first flash's 10 + 99, so it is the
    // second cycle that the group still waits for.
    EXPECT_FALSE(group.isRecycled);
    EXPECT_LT(StepsToEnd(group), 20);

    Show(group.ca().id).Recycle();
    EXPECT_THAT(Live(), testing::IsEmpty());
}

TEST_F(Effects, ABombardmentDropsAtItsIntervalWithinItsRadii) {
    const std::int32_t drop = Slash("totalFrame=400 isNeedRotate=false");
    const EffectBase& few = Show("轰炸组", "effectId={0} playTime=3 intervalFrame=1 scaleX=2", drop);
    // Subtracts the bombardment itself while it is live, which leaves the number of drops. An
    // interval of 1 means one step without a drop between two drops.
    EXPECT_THAT(Course(few, [&] { return static_cast<float>(Live().size() - !few.isRecycled); }),
                ElementsAre(1, 1, 2, 2, 3));
    EXPECT_EQ(Pose(*Live().back()).LocalScale().x, 8);
    // The drops last 400 frames and would otherwise be counted among those of the next
    // bombardment.
    for (EffectBase* effect : Live()) effect->Recycle();

    StepsToEnd(Show("轰炸组",
                    "effectId={0} playTime=60 intervalFrame=0 isHorizontal=true isOnlyX=true radiusHorizontal=4 "
                    "radiusVertical=1",
                    drop));
    // The drops scatter over both halves of the radius, so with 60 of them both sides have to turn
    // up.
    std::set<bool> sides;
    for (const EffectBase* effect : Live()) {
        const Vector3 at = Pose(*effect).Position();
        EXPECT_TRUE(std::abs(at.x) < 4 && std::abs(at.y) < 1 && at.z == 0) << Format("{0}", at);
        sides.insert(at.x > 0);
    }
    EXPECT_EQ(sides.size(), 2u);
}

// Every count of every kind at 0, below it, or far too large.
TEST(EffectTableFuzz, OddNumbersNeitherCrashNorHang) {
    // The seed fixes the whole sequence of choices, so a run with the same seed tests the same
    // numbers.
    std::mt19937 random(Damage::Seed());
    EffectStage stage;
    stage.GiveFigure(*stage.hero);
    const char* const numbers[] = {"0", "-1", "1", "2", "2147483647", "-2147483648"};
    for (const KindRow& row : everyEffectKind) {
        for (int round = 0; round < 4; ++round) {
            const std::int32_t id = stage.Row(row.kind, row.columns, stage.Slash());
            std::string columns;
            bool isInList = false;
            for (const ModPropertyVO* column : Peers().effectFactory->GetCA(id)->modVO->propertyList) {
                // Columns from an array column up to the one named "end" describe the entries of a
                // list, so they are not set as columns of the row itself.
                isInList = column->type == PropertyType::Array || (isInList && column->name != "end");
                const bool isNumber = !isInList && column->name != "id" &&
                                      (column->type == PropertyType::Int || column->type == PropertyType::Double);
                if (isNumber && random() % 2 == 0) columns += Format(" {0}={1}", column->name, numbers[random() % 6]);
            }
            // The columns are passed as an argument, so they are not read as a format string.
            stage.Set(id, "{0}", columns);
            EffectBase& effect = stage.Show(id);
            stage.Step(6);
            // A huge count would not end within six steps, so each effect is stopped by hand.
            effect.Recycle();
        }
    }
    // The pause flag belongs to a shared instance. A pause of 2147483647 frames must release it
    // when it is recycled, or later battles would stand still.
    EXPECT_FALSE(OEF::Instance().isEffectPause);
}

}  // namespace
}  // namespace rail::battle
