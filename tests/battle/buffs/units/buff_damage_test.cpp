/*
 * Checks how a damage buff turns its record, the attacker and the target into lost health, and
 * what it reports and sets off on the way. The tests build records from column text, apply them
 * between a hero and a foe, and compare the points lost, the random draws or the log of events
 * heard. Fractions are fixed point with 10000 to one, while the expected losses are whole points.
 * Many figures rest on an attack of 10 and a health of 1000. Buffs and health carry over within a
 * test, so the order of its hits matters.
 */
#include "battle/buffs/units/buff_damage.h"

#include <gmock/gmock.h>

#include "battle/actions/action_data.h"
#include "battle/flow/battle_data.h"
#include "battle/teams/team_data.h"
#include "battle/units/summon.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class DamagePipeline : public BuffDuel {
protected:
    // Labels the stages of a hit so that one string shows how far it got and in what order.
    // TakeHeard returns the labels gathered since its last call and starts afresh.
    void HearHits() {
        Hear(Events::BeforeDamageCalculate, "calculate");
        Hear(Events::BeforeDamage, "before");
        Hear(Events::AfterDamage, "after");
        Hear(Events::Kill, "kill");
        Hear(Events::Record_Damage, "record");
        Hear(Events::GuildanceCondition_HP, "hp");
    }
};

TEST_F(DamagePipeline, TheSourceAndTheRateMakeTheValue) {
    // With an attack of 10, factor 2 gives 20. The snapshot holds 3.0 under tag A, which replaces
    // the factor (10 * 3 = 30) unless skillMultTag multiplies both (10 * 2 * 3 = 60). A tag that
    // the snapshot lacks falls back to the factor. Custom data takes the tagged value itself as
    // the base, 3 * 4 = 12.
    const std::pair<const char*, int> cases[] = {
        {"skillRateFactorSN=2", 20},
        {"skillRateFactorSN=2 skillRateTag=A", 30},
        {"skillRateFactorSN=2 skillRateTag=A skillMultTag=true", 60},
        {"skillRateFactorSN=2 skillRateTag=Unset", 20},
        {"source=FixedValue skillRateFactorSN=7", 7},
        {"source=CustomData customDataTag=A skillRateFactorSN=4", 12},
        {"skillRateFactorSN=2 skillRateTag=A skillSelect=Skill3", 30},  // the hero has no such skill
    };
    for (const auto& [columns, points] : cases) {
        EXPECT_EQ(Lost([&, row = columns] { Give(Damage(row), NewSnapshot("A", 30000)); }), points) << columns;
    }
    // The hit inherits the level of the buff that sets it off: 5 points at level 3 make 15.
    const int stacked = Lasting("BuffSustain",
                                "level=3 levelMax=3 bDamageWithLevel=true durationFrame=0 "
                                "timeUpEffectList=[{0}]",
                                Points(5));
    EXPECT_EQ(Lost([&] { Give(stacked), Step(); }), 15);
}

TEST_F(DamagePipeline, ASelectedSkillAddsItsParameterToTheGeneralOne) {
    const int skill = CardSkill(damage);
    // A new fight replaces the units, so the fixture's pointers must be taken again. The skill
    // under test stands second in the list because the hit selects Skill2.
    StartFight({Hero("skillList=[{0}; {1}]", CardSkill(damage), skill)}, {Enemy()});
    hero = &Ally(), foe = &Foe();
    hero->property().SetSkillParamSN(-1, "A", 10000);
    hero->property().SetSkillParamSN(skill, "A", 25000);
    // The parameter under -1 is the general one, and it is added to that of the skill: (1.0 + 2.5)
    // * 10 = 35. The factor 9 plays no part once the tag is found.
    EXPECT_EQ(Lost(Damage("skillRateFactorSN=9 skillRateTag=A skillSelect=Skill2")), 35);
}

TEST_F(DamagePipeline, BlockAndCriticalHitAreRolledOnlyWhereTheyCanHappen) {
    // Block halves a hit, its rate of 1.0 makes every roll succeed, and a critical hit doubles.
    // The parry buff adds 100 points whenever a block happens.
    SetValue(*foe, Attribute::Block, 5000);
    SetValue(*foe, Attribute::BlockRate, 10000);
    SetValue(*hero, Attribute::Cri, 10000);
    SetValue(*hero, Attribute::CriDamage, 10000);
    Give(Lasting("BuffSelfTriggerParry", "buffId={0}", Points(100)));
    struct Case {
        std::string columns;
        int points, draws;
    };
    // A physical hit rolls for both: 10 * 2 * 0.5 = 10, plus 100 for the parry. banCrit wins over
    // isMustCrit and saves its draw. Real damage and healing cannot be blocked, so only the
    // critical roll is left, and a forced critical hit needs none.
    const Case cases[] = {
        {"type=Physic", 10 + 100, 2}, {"type=Physic banCrit=true isMustCrit=true", 5 + 100, 1},
        {"type=Real", 20, 1},         {Format("type=Real isMustCrit=true critAddBuff={0}", Points(3)), 23, 0},
        {"type=Heal", -20, 1},
    };
    for (const Case& c : cases) {
        std::int64_t lost = 0;
        EXPECT_EQ(DrawsIn([&] { lost = Lost(Damage(c.columns)); }), c.draws) << c.columns;
        EXPECT_EQ(lost, c.points) << c.columns;
    }
    // The block rate is still full here; a block value of zero alone must skip the roll.
    SetValue(*foe, Attribute::Block, 0);
    EXPECT_EQ(DrawsIn([&] { Give(Damage("type=Physic banCrit=true")); }), 0);
}

TEST_F(DamagePipeline, TheLevelConstantIsTheEntryOfTheTargetsLevel) {
    Set(damageConfigId, "constantList=[1; 1; 1; 3]");
    StartFight({Hero()}, {Enemy("def_SN=1000")});
    hero = &Ally(), foe = &Foe();
    const int hit = Points(100, "type=Physic");
    for (const auto& [level, points] : {std::pair(3, 75), std::pair(4, 50)}) {
        // The level changes on a unit already in the fight, so the constant has to be looked up
        // for each hit and not kept from the start.
        foe->lv = level;
        EXPECT_EQ(Lost(hit), points) << level;
    }
}

TEST_F(DamagePipeline, OffsetsCorrectionsAndCapsFollowTheFormula) {
    // Plain offsets add up and the extra one multiplies: 100 * (1 + 0.2 + 0.3) * 1.5 = 225.
    for (const char* offset : {"valueSN=0.2", "valueSN=0.3", "valueSN=1.5 extraMutiple=true"}) {
        Take(Lasting("BuffNAOffset", "{0}", offset));
    }
    EXPECT_EQ(Lost(Points(100)), 225);
    EXPECT_EQ(Lost(Points(100, "isSkillAttack=true isNormalAttack=true")), 100);
    // Marks the hit as a skill's through its context instead of its record. A record that says
    // isNormalAttack overrides this, 20 * 2.25 = 45, but one that also says isSkillAttack does not
    // get the offsets.
    const auto asSkill = [&](int id) { Peers().buffFactory->Apply(id, {.owner = hero, .isSkill = true}, foe); };
    EXPECT_EQ(Lost([&] { asSkill(Points(20)); }), 20);
    EXPECT_EQ(Lost([&] { asSkill(Points(20, "isNormalAttack=true")); }), 45);
    hero->buffSystem().Clear();

    const auto correction = [&](int points, bool isSelf) {
        return Lasting("BuffDamageCorrection", "source=FixedValue factor={0} isSelf={1}", points, isSelf);
    };
    // Only the attacker's isSelf correction and the target's other kind count: 10 + 5 - 2 = 13.
    // The 100 and the 200 sit on the wrong side and would show at once.
    Take(correction(5, true)), Take(correction(100, false));
    Give(correction(-2, false)), Give(correction(200, true));
    EXPECT_EQ(Lost(Points(10)), 13);
    // The corrections still hold, so the hit of 40 arrives as 43 and is cut to 30; the cap of 50
    // does not loosen the tighter one.
    for (const int cap : {30, 50}) Give(Lasting("BuffTSetMaxDamage", "source=FixedValue skillRateFactorSN={0}", cap));
    EXPECT_EQ(Lost(Points(40)), 30);
}

TEST_F(DamagePipeline, AdjustersChangeASnapshotOnceAndOnlyForTheHitsThatTheyPick) {
    const int fire = Damage("type=Fire banCrit=true"), mark = Lasting("BuffSustain");
    Give(mark);
    // The mark is on the foe alone, so it is found by target but not by owner. The units stand 5
    // metres apart, which passes Greater 4.9 and fails Less 5, as the comparison is strict.
    const std::tuple<const char*, std::string, bool> cases[] = {
        {"ByDamageId", Format("buffList=[{0}]", fire), true},
        {"ByDamageId", Format("buff={0} targetTagList=[{1}]", fire, Row("TagCA")), false},
        {"ByTarget", Format("buff={0}", mark), true},
        {"ByOwner", Format("buff={0}", mark), false},
        {"ByDamageType", "damageType=Fire", true},
        {"ByDamageType", "damageType=Fire isAimSelfMakeDammage=false", false},
        {"ByDistance", "judgeType=Greater distance_SN=4.9", true},
        {"ByDistance", "judgeType=Less distance_SN=5", false},
        {"CombineJudgeBuff", Format("judgeBuff={0}", mark), false},
    };
    for (const auto& [kind, columns, isPicked] : cases) {
        Take(Lasting(std::string("BuffAdjustDamageAttribute") + kind,
                     "attributeList=[attributeType=Atk value_SN=5] {0}", columns));
        // Both hits use one snapshot. A picked hit has an attack of 10 + 5, so two make 30; adding
        // the 5 again for the second would give 35.
        Snapshot& shared = NewSnapshot();
        EXPECT_EQ(Lost([&] { Give(fire, shared), Give(fire, shared); }), isPicked ? 30 : 20) << kind << columns;
        hero->buffSystem().Clear();
    }
}

TEST_F(DamagePipeline, GuardiansTakeSharesOfTheWholeHit) {
    Unit &first = AddUnit(2, 7), &second = AddUnit(2, 8);
    // The guardian is the caster and the foe the carrier. Each share is 60% of the whole 10,
    // limited to what is left: 6 for the first, then 4 for the second, and nothing for the foe.
    for (Unit* guardian : {&first, &second})
        Cast(Lasting("BuffTakeDamage", "takeDamagePercent_SN=0.6"), *guardian, *foe);
    Give(Points(10));
    EXPECT_EQ((std::vector{Hp(first), Hp(second), Hp(*foe)}), (std::vector<std::int64_t>{994, 996, 1000}));
    EXPECT_EQ(Lost(Points(1)), 1) << "a single point is not split";
}

TEST_F(DamagePipeline, AlliesThatShareEachTakeTheirPart) {
    Unit &sharer = AddUnit(2, 7), &bystander = AddUnit(2, 8);
    const int share = Lasting("BuffInjureToShare");
    for (Unit* unit : {foe, &sharer, hero}) Cast(share, *unit, *unit);
    Hear(Events::BeforeDamageCalculate, "calculate");
    Hear(Events::BeforeDamage, "before");
    EXPECT_EQ(Give(Points(30)), branch::all);
    // The first label is the undivided hit; then each of the two sharers on the foe's side gets 30
    // / 2 = 15 as a hit of its own. The hero's share buff does not draw him in.
    EXPECT_EQ(TakeHeard(), "calculate calculate before(150000) calculate before(150000) ");
    Give(Points(10, "type=Heal"));
    EXPECT_EQ((std::vector{Hp(*foe), Hp(sharer), Hp(bystander), Hp(*hero)}),
              (std::vector<std::int64_t>{995, 985, 1000, 1000}));
}

TEST_F(DamagePipeline, EvasionEndsItEarlyAndImmunityOnlyStopsTheReflection) {
    Cast(Lasting("BuffAntiInjure", "customTag=Taken buff={0}", Points(1, "isNotRecord=true")), *foe, *foe);
    HearHits();
    const int hit = Points(7);
    const std::string start = "calculate before(70000) after(70000,0) ";
    EXPECT_EQ(Give(hit), branch::all);
    // The tail is the reflected point that strikes the hero. It is not recorded, which keeps the
    // two hits apart in the log.
    EXPECT_EQ(TakeHeard(), start + "record(7,-1) hp calculate before(10000) after(10000,0) ");

    Give(Lasting("BuffImmuneDamage"));
    EXPECT_EQ(Give(hit), branch::stop);
    EXPECT_EQ(TakeHeard(), start + "record(7,-1) hp ");
    // The immunity is still held, so the shorter log also shows that evasion is decided before it.
    Give(Lasting("BuffEvasion"));
    EXPECT_EQ(Give(hit), branch::stop);
    EXPECT_EQ(TakeHeard(), start);
    EXPECT_EQ(Hp(*foe), 993);
    EXPECT_EQ(Hp(*hero), 999);
}

TEST_F(DamagePipeline, TwoUnitsThatReflectEachOtherStopAtTheNestingLimit) {
    const int back = Damage("source=CustomData customDataTag=Taken banCrit=true");
    const int thorns = Lasting("BuffAntiInjure", "customTag=Taken buff={0}", back);
    for (Unit* unit : {hero, foe}) Cast(thorns, *unit, *unit);
    Give(Points(2));
    // The 2 points bounce back unchanged, so 64 lost on each side means 32 hits apiece before the
    // chain is cut and the buff's id reported.
    EXPECT_EQ(Hp(*foe), 1000 - 64);
    EXPECT_EQ(Hp(*hero), 1000 - 64);
    EXPECT_THAT(errors, testing::HasSubstr(std::to_string(back)));
}

TEST_F(DamagePipeline, AHitLeavesItsSumsInTheSnapshot) {
    using Source = Enum_Buff::DamageSource;
    HearHits();
    Snapshot& snapshot = NewSnapshot();
    Give(Points(40, "type=Heal"), snapshot);
    Give(Points(100, "isNotRecord=true setCustomValue=Last"), snapshot);
    Give(Points(300, "type=Thunder"), snapshot);
    TakeHeard();
    // The foe has 1000 - 100 - 300 = 600 left, so 100 of these 700 points spill over. The custom
    // value keeps the full 700 and replaces the earlier 100.
    Give(Points(700, "setCustomValue=Last"), snapshot);
    EXPECT_EQ(TakeHeard(), "calculate before(7000000) after(7000000,1000000) kill(0) record(700,-1) hp ");
    const std::pair<Source, int> sums[] = {
        {Source::MakeDamage, 1000},        {Source::MakeDamageTotal, 1000},    {Source::MakeSingleDamage, 1000},
        {Source::MakeDamageElectric, 300}, {Source::ElectricDamageTotal, 300}, {Source::DamageSpillover, 100},
        {Source::HealSpillover, 40},       {Source::ExtraAttackActive, 1},
    };
    for (const auto& [name, points] : sums) {
        EXPECT_EQ(snapshot.GetValueSN(name), points * 10000) << AttributeName(name).Text();
    }
    EXPECT_EQ(snapshot.GetSkillParamSN("Last"), 7000000);
    EXPECT_EQ(Give(Points(1)), branch::stop) << "the dead take nothing";
}

TEST_F(DamagePipeline, ASummonsHitsCountForItsSummoner) {
    Summon& wolf = *Spawn(Figure("Summon", "AIController", ""), 1, -3).AsSummon();
    wolf.SetOwner(*hero);
    Step();  // takes its first snapshot
    Give(Points(20));
    Cast(Points(5), wolf, *foe);
    Cast(Points(8, "type=Heal"), wolf, *foe);
    const RoleInfo& info = team().battleData().result().roleInfoList.Get(hero->ca().id);
    EXPECT_EQ(info.damage, 25);
    EXPECT_EQ(info.heal, 8);
}

TEST_F(DamagePipeline, AnActionsHitBuffsFollowItsHitsButNotTheirOwn) {
    const int extra = Row("BuffTree", "treeRoot=[{0}; end]", Points(100));
    // The hit of 10 sets off the listed buff and the added one, 10 + 100 + 100 = 210. If their own
    // hits counted too, the sum would grow further, and the healing list must stay silent for
    // damage.
    const int skill = Skill("totalFrame=9 frameEventList=[" + HitAt(1) + "]",
                            Format("damageHitBuffList=[{0}] healHitBuffList=[{1}]", extra, Points(500)));
    EXPECT_EQ(Lost([&] { Play(skill).AddHitBuffAfterDamage(extra), Step(5); }), 210);
}

TEST_F(DamagePipeline, WhatOutlivesItsActionTakesNoHitBuffsFromTheActionsNextUse) {
    const int late = Row("BuffSustain", "durationFrame=10 timeUpEffectList=[{0}]", Points(10));
    const int slow = Row("BulletWithTarget", "speedX_SN=0.5");
    const int events[] = {Row("FrameEventAddBuff", "buffId={0}", late),
                          Row("FrameEventCreateBullet", "bulletId={0} buffId={1}", slow, Points(10))};
    for (const int event : events) {
        const int skill =
            Skill(Format("totalFrame=27 frameEventList=[{0} triggerFrame=25]", event),
                  Format("isUseTargetFilter=true halfWidth_SN=20 condition=All damageHitBuffList=[{0}]", Points(100)));
        // Kept only to compare addresses: the pool has to hand out the same object again, or the
        // test would prove nothing.
        const UnitAction* first = &Play(skill);
        Step(32);
        ASSERT_TRUE(first->isRecycled);
        ASSERT_EQ(&Play(skill), first);
        // The second use fires its own event at frame 25, beyond these 20 steps, so the 10 points
        // are the first use's late hit. Taking the recycled action's hit buffs would make it 110.
        EXPECT_EQ(Lost([&] { Step(20); }), 10);
        Step(50);
    }
}

}  // namespace
}  // namespace rail::battle
