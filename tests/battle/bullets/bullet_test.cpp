/*
 * Fires bullets of several kinds in a duel and checks where they fly, whom they hit and when, and
 * how many random draws they take. Fire launches one from the hero's side, Follow steps the battle
 * and turns the flight into a Flight that can be compared, and TakeShown gives the effects and
 * sounds. Bullets are pooled: after Recycle and one Step the next shot of the same row gets the
 * same object, and several tests depend on this to find state left over from an earlier flight.
 */
#include <gmock/gmock.h>

#include "base/registry/class_builder.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_kind.h"
#include "battle/bullets/bullet_base.h"
#include "battle/levels/level_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "battle/units/snapshot.h"
#include "records/buff_adjust_bullet_ca.h"
#include "records/skill_base_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// Stands in for the product of the adjusting buff, which the speed test connects through the
// factory's mod.
class SpeedingTestBuff final : public LastingBuff<BuffAdjustBulletCA, SpecialEffect::AdjustBullet> {
public:
    void CountSkillParam() override { adjustSpeedSN = ca().speedSkillParamSN; }
    // An id below 1 in the record fits every bullet, any other just the bullet with that id.
    bool Compare(std::int32_t bulletId) const override { return ca().bulletId.id < 1 || ca().bulletId.id == bulletId; }
};

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Flight {
    std::vector<PointSN> path;  // after each step, the last included
    std::vector<int> hits;      // the steps in which the foe lost 10 points; negative for the hero

    bool operator==(const Flight&) const = default;
};

// Steps the battle until the bullet is recycled or maxSteps points are recorded; the limit ends
// flights that never arrive.
Flight Follow(Duel& duel, BulletBase& bullet, std::size_t maxSteps = 200) {
    Flight flight;
    while (!bullet.isRecycled && flight.path.size() < maxSteps) {
        // Has to be read before HitSteps, which is the call that moves the battle on by one step.
        const std::int64_t heroHp = duel.Hp(*duel.hero);
        const std::size_t onFoe = duel.HitSteps(*duel.foe, 1).size();
        flight.path.push_back(bullet.position);
        const int step = static_cast<int>(flight.path.size());
        // A step with two hits is entered twice, so double hits show in the comparison.
        flight.hits.insert(flight.hits.end(), onFoe, step);
        if (duel.Hp(*duel.hero) < heroHp) flight.hits.push_back(-step);
    }
    return flight;
}

// The foe's hit point is at (5, 1), its rectangle 1 by 2 metres around it.
TEST(Bullets, EachKindFliesAndHitsAsItsRecordSays) {
    // A straight bullet lives one step longer than its durationFrame, so 2 gives 3 steps and 0
    // gives 1, and at its end its buff goes to the hero, written as a negative step.
    struct Case {
        const char* kind;
        const char* columns;
        PointSN from;
        // Only these leading points are compared, so an empty list leaves the path open. A homing
        // bullet divides the longer of its x and y ways by its speed: from (6, 5) to (5, 1) that
        // is 4 metres down, so 4 steps of -0.25 and -1.
        std::vector<PointSN> firstPoints;
        // A wave at x reaches from x - 1 to x + 1 and the foe from 4.5 to 5.5. They first meet at
        // x = 4, and a repeating wave hits again at 5 and 6. A returning wave may hit once on each
        // way. A laser's frame 2 falls in step 3, its duplicate moves on to step 4, and frame 6
        // lies beyond the 5 frames.
        std::vector<int> hits;
        std::size_t steps;
        // Random draws of the launch and the flight together, taken with a buff that adds none of
        // its own.
        int draws;
    };
    // The turning kind rotates before it moves: from 90 degrees, 30 a step, the first move goes at
    // 60 degrees, (0.5, 0.866). The grenade takes 5 steps for 5 metres and loses 2 / 5 = 0.4 of
    // its rise each step, so it climbs by 0.6 and 0.2, sinks by 0.2 and 0.6, and is held at the
    // ground in the last step.
    const Case cases[] = {
        {"BulletStraight",
         "speedX_SN=1 speedY_SN=0.5 durationFrame=2",
         Metres(4, 0),
         {Metres(5, 0.5), Metres(6, 1)},
         {-3},
         3,
         1},
        {"BulletStraight", "speedX_SN=1 durationFrame=0", Metres(0, 0), {Metres(0, 0)}, {-1}, 1, 1},

        {"BulletWithTarget", "speedX_SN=1", Metres(0, 3, -2), {Metres(1, 2.6, -2.2), Metres(2, 2.2, -2.4)}, {5}, 5, 5},
        {"BulletWithTarget", "speedX_SN=1", Metres(6, 5), {Metres(5.75, 4), Metres(5.5, 3)}, {4}, 4, 4},
        {"BulletWithTarget", "speedX_SN=2", Metres(2, 4), {Metres(4, 2), Metres(6, 1)}, {2}, 2, 2},
        {"BulletWithTarget", "speedX_SN=1", Metres(5, 9), {Metres(5, 8)}, {1}, 1, 1},  // arrival is judged on x alone
        {"BulletEffectTrail", "frame_SN=3", Metres(2, 7), {Metres(3, 5), Metres(4, 3), Metres(5, 1)}, {}, 3, 0},

        {"BulletWithTargetRandom",
         "minAngle=90 maxAngle=90 frameRotation_SN=30 speedVector_SN=1",
         Metres(0, 1),
         {Metres(0.5, 1.866), Metres(1.366, 2.366), Metres(2.366, 2.366)},
         {4},
         4,
         1},
        {"BulletWithTargetRandom",
         "minAngle=-90 maxAngle=-90 frameRotation_SN=30 speedVector_SN=1",
         Metres(0, 1),
         {Metres(0.5, 0.134), Metres(1.366, -0.366)},
         {4},
         4,
         1},
        {"BulletWithTargetRandom", "speedVector_SN=0.19", Metres(4, 1), {Metres(4.19, 1)}, {}, 200, 1},  // no probes

        {"BulletToGround",
         "speedX_SN=1 hitTimes=3 intervalFrame=5",
         Metres(0, 1),
         {Metres(1, 0.8), Metres(2, 0.6)},
         {5, 10, 15},
         15,
         4},
        {"BulletToGround",
         "speedX_SN=9 durationMin=2 zOffSetStart_SN=9",
         Metres(0, 0),
         {Metres(2.5, 0, -2.5), Metres(5, 0, -2)},
         {2},
         2,
         4},
        {"BulletToGround", "speedX_SN=9 durationMin=0 damageRadius_SN=2", Metres(3, 0), {Metres(3, 0)}, {1}, 1, 4},
        {"BulletToGround",
         "speedX_SN=3 xOffSetStart_SN=1 damageRadius_SN=0.5",
         Metres(0, 0),
         {Metres(3, 0), Metres(6, 0)},
         {},
         2,
         4},
        {"BulletToGround", "speedX_SN=5 isDoBuffOnly=true hitTimes=3", Metres(0, 0), {Metres(5, 0)}, {-1}, 1, 4},
        {"BulletToGround", "speedX_SN=0 durationMin=0", Metres(0, 0), {Metres(0, 0)}, {}, 1, 4},
        {"BulletGrenade",
         "speedX_SN=1 ySpeedStart_SN=1",
         Metres(0, 0),
         {Metres(1, 0.6), Metres(2, 0.8), Metres(3, 0.6), Metres(4, 0), Metres(5, 0)},
         {5},
         5,
         5},
        {"BulletGrenade",
         "speedX_SN=1 ySpeedStart_SN=1 isAddSpeedZ=true",
         Metres(0, 0, -2),
         {Metres(1, 0.6, -1.4)},
         {5},
         5,
         5},
        {"BulletGrenade", "speedX_SN=9 durationMin=0", Metres(0, 0), {Metres(5, 0)}, {1}, 1, 5},

        {"BulletWave", "speedX_SN=1 xlSN=-1 xrSN=1 durationFrame=9", Metres(0, 0), {Metres(1, 0)}, {4}, 10, 1},
        {"BulletWave", "speedX_SN=1 xlSN=-1 xrSN=1 durationFrame=9 bRepeated=true", Metres(0, 0), {}, {4, 5, 6}, 10, 1},
        {"BulletWave",
         "speedX_SN=1 xlSN=9 xrSN=-9 durationFrame=7 bRepeated=true intervalFrame=3",
         Metres(0, 0),
         {},
         {3, 6},
         8,
         1},
        {"BulletWave",
         "speedX_SN=1 durationFrame=3 reentrantCount=1",
         Metres(3, 0),
         {Metres(4, 0), Metres(5, 0), Metres(6, 0), Metres(5, 0), Metres(4, 0), Metres(3, 0), Metres(2, 0)},
         {2, 4},
         8,
         1},
        {"BulletWave", "durationFrame=3 rangeSpeedY_SN=1", Metres(0, 0), {}, {}, 4, 6},

        {"BulletLaser", "totalFrame=5 hitFrameList=[5; 2; 2; 6]", Metres(0, 1), {Metres(0, 1)}, {3, 4, 6}, 6, 0},
        {"BulletLaser", "totalFrame=1", Metres(0, 1), {}, {}, 2, 0},

        // To (4, 2, 0).
        {"BulletUI",
         "duration=4 delayFrame=3",
         Metres(0, 0),
         {Metres(1, 0.25), Metres(2, 0.75), Metres(3, 1.5), Metres(4, 2)},
         {-5},
         8,
         0},
        {"BulletUI",
         "duration=2 xSpeedSetStart_SN=1 xSpeedOffset_SN=1",
         Metres(4, 6),
         {Metres(4, 4), Metres(2, 2)},
         {-3},
         3,
         0},
        {"BulletUI", "duration=2 useRandomSN=true", Metres(0, 0), {}, {-3}, 3, 2},
        {"BulletUI", "duration=2 useRangeRandomSN=true", Metres(0, 0), {}, {-3}, 3, 4},
    };
    Duel duel;
    const std::int32_t rest = duel.Row("BuffSustain");  // what a hit costs in draws depends on its buff
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.kind, c.columns));
        const std::int32_t id = duel.Row(c.kind, "{0}", c.columns);
        // The last point is where the UI kind flies to; the foe is the target of the others.
        const auto fire = [&](PointSN from) -> BulletBase& { return duel.Fire(id, from, duel.foe, Metres(4, 2, 0)); };
        // The same seed is set again before the last flight of the case, so that the two flights
        // can be compared point by point.
        SRandom::Init(5);
        BulletBase& fresh = fire(c.from);
        const Flight flight = Follow(duel, fresh);
        EXPECT_EQ(flight.hits, c.hits);
        // Has to stop the test on failure, because the next line copies as many points as the case
        // lists.
        ASSERT_EQ(flight.path.size(), c.steps);
        EXPECT_EQ(std::vector(flight.path.begin(), flight.path.begin() + std::ssize(c.firstPoints)), c.firstPoints);
        // Needed for flights that Follow cut off at its limit; the step after it lets the pool
        // have the bullet back before the next shot.
        fresh.Recycle();
        duel.Step();

        const int draws = duel.DrawsIn([&] {
            // The shot comes out of the pool as the same object, which is why fresh can be
            // followed again.
            fire(c.from).SetBuffId(rest);
            Follow(duel, fresh);
        });
        EXPECT_EQ(draws, c.draws);
        fresh.Recycle();
        duel.Step();

        // A flight from the other side that is cut short must leave nothing behind.
        Follow(duel, fire(Metres(5.4, 4, -6)), 1);
        fresh.Recycle();
        duel.Step();
        SRandom::Init(5);
        // Only if the pool hands out the very same object does the comparison below prove that
        // every field was reset.
        ASSERT_EQ(&fire(c.from), &fresh);
        EXPECT_EQ(Follow(duel, fresh), flight);
        fresh.Recycle();
        // Brings both back to 1000 health, so that the hits of many cases do not add up to a
        // death.
        for (Unit* unit : {duel.hero, duel.foe})
            unit->property().SetAttributeBase(10000000, Attribute::CurrentHp, NumType::Number);
    }
}

TEST(Bullets, FlyTheWayTheirOwnerFaces) {
    Duel duel;
    duel.Place(*duel.hero, 9, Direction::left);
    const auto launch = [&](std::string_view kind, Unit* target) {
        SRandom::Init(0);  // 2345, then 5758
        return duel.Fire(duel.Row(kind, "speedX_SN=1 xSpeedOffSet_SN=1"), Metres(9, 0), target).speed.x_SN;
    };
    // The hero faces left, so the speed is negative. The straight bullet turns its random part
    // along with it, -(10000 + 5758), while the wave adds it unturned, -10000 + 2345, and needs no
    // target for that.
    EXPECT_EQ(launch("BulletStraight", duel.foe), -15758);
    EXPECT_EQ(launch("BulletWave", duel.foe), -7655);
    EXPECT_EQ(launch("BulletWave", nullptr), -7655);
}

TEST(Bullets, ATurningOneDrawsItsAngleThrough180Degrees) {
    Duel duel;
    SRandom::Init(0);
    BulletBase& bullet = duel.Fire(duel.Row("BulletWithTargetRandom", "minAngle=150 maxAngle=-1 speedVector_SN=1"),
                                   Metres(0, 1), duel.foe);
    duel.Step();
    // 23.45 % of the 209 degrees from 150 on give 199.
    EXPECT_NEAR(static_cast<double>(bullet.speed.x_SN), -9455, 2);
    EXPECT_NEAR(static_cast<double>(bullet.speed.y_SN), -3255, 2);
    // The facing follows the drawn angle and not the side on which the target stands.
    EXPECT_EQ(bullet.direction, Direction::left);
}

TEST(Bullets, AreSpedUpByTheOwnersMatchingBuffs) {
    Duel duel;
    ClassRegistry::Get().Include(
        [](ClassRegistry& classes) { classes.Add<SpeedingTestBuff, BuffSustain>("SpeedingTestBuff"); });
    // From here on the factory builds the test class for rows of this kind, so its registration
    // has to come first.
    Peers().buffFactory->GetMod("调整子弹")->productName = "SpeedingTestBuff";
    const std::int32_t homing = duel.Row("BulletWithTarget", "speedX_SN=0.5");
    const std::int32_t wave = duel.Row("BulletWave", "speedX_SN=0.5 durationFrame=9");
    duel.Cast(duel.Row("调整子弹", "bForever=true speedSkillParamSN=0.25"), *duel.hero, *duel.hero);
    duel.Cast(duel.Row("调整子弹", "bForever=true speedSkillParamSN=1 bulletId={0}", homing), *duel.hero, *duel.hero);
    const BulletBase& first = duel.Fire(homing, Metres(0, 1), duel.foe);
    const BulletBase& second = duel.Fire(wave, Metres(0, 1), duel.foe);
    duel.Step();
    // Both buffs fit the homing bullet and their values are added, not multiplied: 0.5 + 0.25 + 1
    // = 1.75. The wave fits the general one alone, 0.5 + 0.25 = 0.75.
    EXPECT_EQ(first.position.x_SN, 17500);
    EXPECT_EQ(second.position.x_SN, 7500);
}

TEST(Bullets, MoveOnlyInTheLogicalStepsOfBulletTime) {
    Duel duel;
    const BulletBase& bullet =
        duel.Fire(duel.Row("BulletWave", "speedX_SN=0.6 durationFrame=99"), Metres(0, 0), nullptr);
    duel.control().SetBulletTimeActive(true);
    duel.Step(6);
    const std::int64_t before_SN = bullet.position.x_SN;
    duel.Step(12);
    // Twelve steps contain two logical ones of 0.6 metres each, 1.2 in all. Spread over six steps,
    // one logical move is 0.1 a step, which is the value of btSpeed.
    EXPECT_EQ(bullet.position.x_SN - before_SN, 12000);
    EXPECT_EQ(bullet.btSpeed.x_SN, 1000);
}

TEST(Bullets, AHomingOneNeverHitsTheNextLifeOfItsTarget) {
    Duel duel;
    Unit& victim = duel.AddUnit(2, 4);
    const std::int32_t id =
        duel.Row("BulletWithTarget", "speedX_SN=0.1 hitSoundId=3 disappearEffectList=[{0}]", duel.Effect("puff"));
    BulletBase& bullet = duel.Fire(id, Metres(0, 1), &victim);
    duel.Kill(victim);
    // The dead unit must have gone back to its pool before the next spawn, otherwise the new one
    // could not take over its object.
    duel.RunUntil([&] { return victim.isRecycled; });
    duel.Step();
    Unit& successor = duel.Spawn(victim.ca().id, 2, 3);
    // The new unit stands at 3, in the bullet's way to the old target at 4. The bullet flies on to
    // the old place and vanishes there with its effect, without a hit and without the hit sound.
    EXPECT_THAT(duel.HitSteps(successor, 40), IsEmpty());
    EXPECT_TRUE(bullet.isRecycled);
    EXPECT_EQ(duel.TakeShown(), "puff at 4 1 -3\n");

    duel.Fire(id, Metres(0, 1), duel.foe);
    duel.End();
    // A bullet still in the air when the battle ends goes without its closing effect.
    EXPECT_EQ(duel.TakeShown(), "");
}

TEST(Bullets, HitNobodyOnceTheBattleIsOver) {
    Duel duel;
    duel.Fire(duel.Row("BulletWithTarget", "speedX_SN=1"), Metres(0, 1), duel.foe);
    // Comes after the shot, so a bullet already under way loses its hit too; 20 steps would have
    // been ample to arrive.
    Peers().levels->GameOver(true);
    EXPECT_THAT(duel.HitSteps(*duel.foe, 20), IsEmpty());
}

TEST(BulletToGround, LandsWithEffectsAndHitsAllAroundWithOneSound) {
    Duel duel;
    Unit& left = duel.AddUnit(2, 4);
    const std::int32_t fire = duel.Row("BuffSustain", "bForever=true");
    const std::string columns = Format(
        "speedX_SN=5 damageRadius_SN=1 hitTimes=2 hitSoundId=1 groundSoundId=2 groundEffectList=[{0}] envBuffId={1}",
        duel.Effect("dust"), fire);
    // The 5 metres take one step at this speed, so both hits fall within the three steps below.
    BulletBase& bullet =
        duel.Fire(duel.Row("BulletToGround", "{0} isGroundSoundUseHitTimes=true", columns), Metres(0, 0), duel.foe);
    const std::int32_t push = duel.Row("BuffSustain", "bForever=true");
    bullet.SetBuffId(push);
    duel.Step(3);
    // Two units are struck each time but the hit sound plays once per hit. The ground sound
    // repeats with it because the record asks for that, while the dust rises only at the landing.
    EXPECT_EQ(duel.TakeShown(), "dust at 5 0 -3.2\nsound 2\nsound 1\nsound 2\nsound 1\n");
    // The unit left of the landing point is pushed to the left, while the one on the point itself
    // gets the bullet's own direction.
    EXPECT_EQ(left.buffSystem().GetSpecifiedBuff(push)->snapshot().direction, Direction::left);
    EXPECT_EQ(duel.foe->buffSystem().GetSpecifiedBuff(push)->snapshot().direction, Direction::right);
    EXPECT_EQ(duel.team().buffSystem().GetBuffLevel(fire), 1);

    duel.Fire(duel.Row("BulletToGround", "{0} isHitTargetOnly=true", columns), Metres(0, 0), duel.foe);
    EXPECT_THAT(duel.HitSteps(left, 3), IsEmpty());
    // The first bullet carried a buff that does no damage, so the 20 points are the two hits of
    // the second one alone.
    EXPECT_EQ(duel.Hp(*duel.foe), 980);

    const BulletBase& fixed =
        duel.Fire(duel.Row("BulletToGround", "isFixedPosition=true hitTimes=9"), Metres(0, 4), duel.foe);
    duel.Step();
    // A fixed position replaces both the start and the target: the bullet is on the ground in the
    // middle of the fight area after one step.
    EXPECT_EQ(fixed.position, (PointSN{Peers().levels->GetFightAreaCenterX_SN(), 0, -30000}));
}

TEST(BulletToGround, KeepsItsSkillsRadiusAndHitCountAfterTheActionHasEnded) {
    Duel duel;
    const auto& skill =
        Peers().skillFactory->GetCA<SkillBaseCA>(duel.Row("SkillActive", "skillParamList=[skillRateA_SN=3]"));
    // The action is over after a frame, long before the grenade lands, so radius and hit count
    // have to be taken from it at the launch.
    UnitAction& action = duel.Play(duel.Skill("totalFrame=1"));
    action.SetSkillLv(&skill, 1);
    action.actionData->SetValueSN(20000, "B", NumType::Number, true);
    duel.Fire(
        duel.Row("BulletGrenade", "speedX_SN=0.5 isCustomRadius=true customRadiusTag=A hitTimesCustomTag=B hitTimes=7"),
        Metres(0, 0), nullptr, Metres(3, 0));
    // The 3 metres at 0.5 a step take 6 steps. The foe at 5 is 2 metres from the landing point at
    // 3, within the radius of 3 found under A. The 2 under B wins over hitTimes=7, hence two hits.
    EXPECT_THAT(duel.HitSteps(*duel.foe, 20), ElementsAre(6, 7));
}

TEST(BulletLaser, EndsWithItsOwnersActionUnlessItIsFree) {
    Duel duel;
    const std::int32_t bound = duel.Row("BulletLaser", "totalFrame=3 hitEffect={0}", duel.Effect("glow"));
    BulletBase& first = duel.Fire(bound, Metres(0, 1), duel.foe);
    const BulletBase& free =
        duel.Fire(duel.Row("BulletLaser", "totalFrame=99 dontBindOwner=true"), Metres(0, 1), duel.foe);
    // Starting another action is what ends the bound laser; the free one flies on.
    duel.Play(duel.Skill("totalFrame=99"));
    EXPECT_TRUE(first.isRecycled);
    EXPECT_FALSE(free.isRecycled);
    EXPECT_EQ(duel.TakeShown(), "glow at 5 1 -3 owned\nglow ends\n");

    // One that has ended by itself and now serves another unit is not the hero's to end.
    duel.Step();
    Follow(duel, duel.Fire(bound, Metres(0, 1), duel.foe));
    // From here Fire launches for the former foe, while the local pointer keeps the old hero,
    // whose change of action must not touch the bullet.
    Unit* const hero = std::exchange(duel.hero, duel.foe);
    // Without the same pooled object the last check would prove nothing about an outdated tie to
    // the hero.
    ASSERT_EQ(&duel.Fire(bound, Metres(5, 1), hero), &first);
    hero->ChangeAction(BaseAction::Stand, true);
    EXPECT_FALSE(first.isRecycled);
}

TEST(BulletUI, GrowsAndAnnouncesItsArrivalAtTheTarget) {
    Duel duel;
    const std::string columns =
        Format("duration=4 delayFrame=2 finalScale=2 disappearEffectList=[{0}]", duel.Effect("ring"));
    BulletBase& bullet =
        duel.Fire(duel.Row("BulletUI",
                           "{0} disappearFrame=1 useSpecifiedPos=true specifiedPosX_SN=-8 specifiedPosY_SN=1", columns),
                  Metres(0, 0), nullptr, Metres(9, 9));
    // After 2 of 4 frames the scale is halfway from 1 to 2. The specified position wins over the
    // target point passed to Fire.
    duel.Step(2);
    EXPECT_EQ(bullet.curScale, 1.5f);
    EXPECT_EQ(duel.TakeShown(), "");
    duel.Step();
    // The effect comes one frame before the arrival, in step 3 of 4, yet at the place of arrival.
    // Later steps must not repeat it.
    EXPECT_EQ(duel.TakeShown(), "ring at -8 1 0 left\n");
    duel.Step(4);
    EXPECT_EQ(bullet.curScale, 2);
    EXPECT_EQ(duel.TakeShown(), "");

    // With -1 there is no early announcement, and the effect appears once during the flight and
    // the delay after it.
    Follow(duel,
           duel.Fire(duel.Row("BulletUI", "{0} disappearFrame=-1", columns), Metres(0, 0), nullptr, Metres(4, 0, 0)));
    EXPECT_EQ(duel.TakeShown(), "ring at 4 0 -3\n");

    // A duration of 0 cannot be divided by, so it is reported and the bullet arrives in its first
    // step.
    EXPECT_THAT(Follow(duel, duel.Fire(duel.Row("BulletUI", "duration=0 finalScale=2"), Metres(0, 0), nullptr)).hits,
                ElementsAre(-1));
    EXPECT_THAT(duel.errors, HasSubstr("duration: 0"));
}

TEST(BulletUI, ACardTrailOfTheScreenLeavesTheBattleStreamAlone) {
    Duel duel;
    BulletBase& trail =
        *Peers().bulletFactory->Produce<BulletBase>(duel.Row("BulletUI", "duration=3 useRangeRandomSN=true"));
    // Without an owner the trail belongs to no unit of the battle. The same column costs four
    // draws in the table of kinds above, here it has to cost none, or the battle would depend on
    // what the screen shows.
    trail.SetOwner(nullptr);
    EXPECT_EQ(duel.DrawsIn([&] { trail.SetTarget(nullptr, 10000, 0, 0, 0); }), 0);
    // Three frames of flight and the closing step.
    EXPECT_EQ(Follow(duel, trail).path.size(), 4);
}

}  // namespace
}  // namespace rail::battle
