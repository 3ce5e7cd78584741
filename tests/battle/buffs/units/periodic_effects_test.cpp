/*
 * Checks buffs that act again and again: damage over time, the buffs that alter its rhythm or
 * strength, and halos. HitSteps runs the fight and lists the steps, counted from its call, in
 * which the unit was hit, so earlier steps shift the numbers.
 */
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class PeriodicEffects : public BuffDuel {
protected:
    std::int32_t Dot(const std::string& columns) { return Row("BuffDot", "dotEffectList=[{0}] {1}", damage, columns); }
};

TEST_F(PeriodicEffects, TicksComeAtTheRecordsRhythmAlsoInAPooledBuff) {
    // A first frame of -1 waits one full interval, 0 ticks in the next step, and an interval of 0
    // ticks in every step. A duration of 89 still allows the tick at 90.
    const std::pair<const char*, Ids> cases[] = {
        {"firstFrame=-1 intervalFrame=30 durationFrame=89", {30, 60, 90}},
        {"firstFrame=0 intervalFrame=30 durationFrame=70", {1, 31, 61}},
        {"firstFrame=5 intervalFrame=0 durationFrame=6", {5, 6, 7}},
    };
    for (const auto& [columns, ticks] : cases) {
        const int dot = Dot(columns);
        // The second round gets a used object, whose counters must start anew.
        for (int use = 0; use < 2; ++use) {
            Give(dot);
            EXPECT_EQ(HitSteps(*foe, 100), ticks) << columns;
        }
    }
}

TEST_F(PeriodicEffects, ANewcomerRestartsTheWaitAndAnAdjusterChangesOneWait) {
    const int dot = Dot("intervalFrame=10 bForever=true");
    Give(dot), Step(7), Give(dot);
    // Without the restart the tick would come after 3 steps. Two more steps pass, so the next is
    // due in 8; the adjuster brings it to 3, and the one after it waits the full 10 again.
    EXPECT_EQ(HitSteps(*foe, 12), Ids{10});
    Give(Row("BuffAdjustDotFrame", "buff={0} tag=A frameSN=5", dot), NewSnapshot("A", 0));
    EXPECT_EQ(HitSteps(*foe, 15), (Ids{3, 13}));
}

TEST_F(PeriodicEffects, TheSnapshotIsTheCastersAtTheStartUnlessItIsRefreshed) {
    // Fixed at the start, the attack is 10 plus the adjuster's 5. Refreshed, it is the caster's
    // current 40 without that bonus.
    for (const auto& [isRefreshed, points] : {std::pair(false, 10 + 5), {true, 40}}) {
        const int dot = Dot(Format("isRefreshSnapshot={0}", isRefreshed));
        Take(Lasting("BuffSetDotAttribute", "dotBuffId={0} attributeType=Atk number_SN=5", dot));
        SetValue(*hero, Attribute::Atk, 100000);
        Give(dot);
        SetValue(*hero, Attribute::Atk, 400000);
        EXPECT_EQ(Lost([&] { Step(); }), points);
        buffs().Clear();
    }
}

TEST_F(PeriodicEffects, ASpeedUpPlaysTheRemainingTicksAtOnce) {
    const int dot = Dot(Format("intervalFrame=30 durationFrame=98 dispelEffectList=[{0}]", Points(100)));
    Give(dot), Step(3);
    const int speedUp = Lasting("BuffSpeedUpDot", "buffFO={0} intarval=2", dot);
    // The original ends at once, so its dispel effect lands before the hastened ticks.
    EXPECT_EQ(Lost([&] { EXPECT_EQ(Give(speedUp), branch::yes); }), 100);
    EXPECT_EQ(HitSteps(*foe, 40), (Ids{2, 4, 6, 8}));
    EXPECT_EQ(Held(speedUp), nullptr);
}

TEST_F(PeriodicEffects, OneThatMultipliesItselfFillsItsCarrierAndIsReported) {
    const int dot = Row("BuffDot", "bForever=true buffTypeFO={0}", Row("BuffTypeCoexist"));
    // The row must exist before it can name itself. Coexisting copies do not merge, so their
    // number climbs until the limit of 500 stops it.
    Set(dot, "dotEffectList=[{0}]", dot);
    Give(dot), Step(12);
    EXPECT_EQ(buffs().GetBuffLink().WithEnded().size(), 500u);
    EXPECT_NE(errors.find(std::to_string(dot)), std::string::npos);
}

TEST_F(PeriodicEffects, AHaloReachesTheUnitsOfItsSideInItsRadius) {
    Unit &near = AddUnit(2, 7), &far = AddUnit(2, 12);
    Step();
    // The carrier is at 5, the others at 0, 7 and 12. Sides are seen from the caster. A count of 2
    // takes the caster before the nearer ally, so distance does not rank the targets, and Self
    // reaches the caster even outside the radius.
    const std::pair<const char*, Ids> cases[] = {
        // Points lost by the caster, the carrier, and the carrier's near and far ally
        {"targetType=Enemy radius_SN=3", {0, 1, 1, 0}},
        {"targetType=EnemyExceptSelf radius_SN=9", {0, 0, 1, 1}},
        {"targetType=Every radius_SN=6 targetCount=2", {1, 1, 0, 0}},
        {"targetType=Self radius_SN=1", {1, 0, 0, 0}},
        {"targetType=Every radius_SN=0", {0, 0, 0, 0}},
        {"targetType=Leader radius_SN=9", {0, 0, 0, 0}},
    };
    for (const auto& [columns, expected] : cases) {
        Give(Lasting("BuffHalo", "buffId={0} {1}", Points(1), columns));
        Step();
        Ids lost;
        for (Unit* unit : {hero, foe, &near, &far}) {
            lost.push_back(static_cast<int>(1000 - Hp(*unit)));
            SetValue(*unit, Attribute::CurrentHp, 10000000);
        }
        EXPECT_EQ(lost, expected) << columns;
        buffs().Clear();
    }
    Give(Lasting("BuffHalo", "buffId={0} targetType=Enemy radius_SN=1 firstFrame=2 intervalFrame=5", damage));
    // A halo waits one step more than its record says: 2 + 1 = 3, then every 5 + 1 = 6.
    EXPECT_EQ(HitSteps(*foe, 16), (Ids{3, 9, 15}));
}

}  // namespace
}  // namespace rail::battle
