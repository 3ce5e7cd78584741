/*
 * Checks what lasting buffs give to their carrier, for how long, and that their end takes back
 * exactly what they gave. A typical test writes records with Row or Lasting, lets `hero` give them
 * to `foe`, moves time on with Step and then compares levels, frames left and attribute values.
 * Attribute values are in _SN form, where 10000 is 1, so most expectations multiply a small whole
 * number by 10000. Tests that need limits set them with Config and start a new fight before they
 * fetch the ally they work on. Loops over cases clear or dispel the buffs at the end of each
 * round, because anything left would change the next sum.
 */
#include "battle/buffs/buff_sustain.h"

#include "battle/buffs/units/shields.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using LastingBuffs = BuffDuel;

// With isSameAttribute the one entry counts for each level held, so level 3 gives 3 Def, or 30000.
// Without it an entry belongs to the level it names, or to level 1 if it names none, and replaces
// the entry of the level before.
constexpr const char* oneDefALevel = "isSameAttribute=true attributeChangeList=[attributeType=Def value_SN=1]";

// A buff of n frames runs out in update n + 1: 0 frames in the first, 3 frames in the fourth. The
// two effects do different damage so that the loss tells which of them ran: 10 for the end of the
// time, 500 for a dispel.
TEST_F(LastingBuffs, TimeRunsOutInTheUpdateAfterTheLastFrame) {
    const std::string lists =
        Format("{0} timeUpEffectList=[{1}] dispelEffectList=[{2}]", oneDefALevel, Points(10), Points(500));
    EXPECT_EQ((Give(Row("BuffSustain", "durationFrame=0 {0}", lists)), HitSteps(*foe, 5)), Ids{1});
    EXPECT_EQ((Give(Row("BuffSustain", "durationFrame=3 {0}", lists)), HitSteps(*foe, 9)), Ids{4});
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
    // With bForever no time-up effect comes in nine steps, and the buff is still there for the
    // dispel below.
    EXPECT_EQ((Give(Row("BuffSustain", "bForever=true {0}", lists)), HitSteps(*foe, 9)), Ids{});
    EXPECT_EQ(Lost([&] { foe->Dispel(); }), 500);
}

// The time of 1 frame runs out in update 2, and the delay of 3 frames then keeps the buff from
// ending until update 6. In between it gives no Def any more but is still held, so a second buff
// of the record must start afresh, although NotChange would otherwise merge the two.
TEST_F(LastingBuffs, ABuffInItsRecycleDelayAbsorbsNoNewcomer) {
    const int id = Row("BuffSustain", "durationFrame=1 recycleDelayFrame=3 overlayType=NotChange {0}", oneDefALevel);
    Give(id);
    BuffSustain* waiting = Held(id);
    Step(5);
    EXPECT_FALSE(waiting->IsEnd());
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
    Give(id);
    EXPECT_NE(Held(id), waiting);
    // This is update 6 for the waiting buff and only the first for the newcomer, which goes
    // through the same stages during the nine steps that follow.
    Step();
    EXPECT_TRUE(waiting->IsEnd());
    Step(9);
    EXPECT_EQ(Held(id), nullptr);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
}

// During the delay the time-up effect has already run, so a dispel must find no level to remove
// and must not add the 500 of the dispel effect.
TEST_F(LastingBuffs, ABuffInItsRecycleDelayIsNeitherDispelledNorRaised) {
    const int id =
        Row("BuffSustain",
            "durationFrame=0 recycleDelayFrame=5 levelMax=3 timeUpEffectList=[{0}] dispelEffectList=[{1}] {2}",
            Points(10), Points(500), oneDefALevel);
    Give(id);
    EXPECT_EQ(Lost([&] { Step(); }), 10);
    EXPECT_EQ(Lost([&] { EXPECT_EQ(foe->DispelAll(), 0); }), 0);
    // With levelMax=3 there is room for another level, so it is the wait and not the maximum that
    // keeps Def at 0.
    Held(id)->AddLevel(1);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
    Step(9);
    EXPECT_EQ(Held(id), nullptr);
}

// A is 3.5. Used as a level, a maximum or a number of frames it is cut to 3, while the two rates
// keep the fraction: 3 * 3.5 * 3.5 = 36.75, or 367500. Without a snapshot the record's own numbers
// hold again: level 1, maximum 1, 100 frames and a rate of 1.
TEST_F(LastingBuffs, SkillParametersReplaceTheRecordsNumbers) {
    const int id = Lasting("BuffSustain",
                           "levelTag=A levelMaxTag=A sourceBase=CustomData customDataTagBase=A baseRateTag=A "
                           "isSameAttribute=true attributeChangeList=[attributeType=Def value_SN=1 rateTag=A]");
    Give(id, NewSnapshot("A", 35000));
    EXPECT_EQ((Ids{Held(id)->Level, Held(id)->levelMax, Held(id)->CurrentFrame}), (Ids{3, 3, 3}));
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 367500) << "3 levels of 3.5 times 3.5";
    foe->Dispel();
    Peers().buffFactory->Apply(id, {}, foe);  // neither caster nor snapshot
    EXPECT_EQ((Ids{Held(id)->Level, Held(id)->levelMax, Held(id)->CurrentFrame}), (Ids{1, 1, 100}));
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 10000);
}

// The entries are listed out of order on purpose of the lookup by level: level 1 gives 5, level 2
// gives 7 in its place and not 12, and level 3 has no entry and gives 0. The fourth buff finds
// level 3 already reached, which changes no Def but brings the 10 damage of maxLevelBuffId again.
TEST_F(LastingBuffs, EachLevelsEntriesReplaceThoseOfTheLevelBefore) {
    const int id = Lasting("BuffSustain",
                           "levelMax=3 overlayType=NotChange maxLevelBuffId={0} attributeChangeList=["
                           "attributeType=Def value_SN=7 level=2; attributeType=Def value_SN=5 level=1]",
                           Points(10));
    const Ids defence = {5, 7, 0, 0}, lost = {0, 0, 10, 10};  // the last buff is added at each stay on the top level
    for (std::size_t i = 0; i < defence.size(); ++i) {
        EXPECT_EQ(Lost(id), lost[i]) << i;
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), defence[i] * 10000) << i;
    }
    // Going down from 3 to 1 must bring the entry of level 1 back. Dispel returns the levels it
    // really removed, so asking for 5 gives 1, and asking again gives 0.
    EXPECT_EQ(Held(id)->Dispel(2, true), 2);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 50000);
    EXPECT_EQ(Held(id)->Dispel(5, true), 1);
    EXPECT_EQ(Held(id)->Dispel(5, true), 0);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
}

// bForever rules out time as the cause of the end. The shield and the bar hold 0.1 a level, 0.2 at
// level 2, so the hit of 1 uses them up. Both levels of Def have to go with the buff.
TEST_F(LastingBuffs, AKindThatEndsByItselfTakesItsAttributesBack) {
    const std::pair<const char*, const char*> kinds[] = {
        {"BuffShield", "source=FixedValue skillRateFactorSN=0.1"},  // breaks
        {"BuffEnergyBar", "source=FixedValue skillRateFactorSN=0.1"},
        {"BuffImmuneDamage", "isImmuneOnlyOne=true"},  // ends with the hit
        {"BuffSpeedUpDot", ""},                        // has nothing to speed up
        {"BuffAttributeTransfer", "source=Atk"},       // which can't be transferred
        {"BuffSkillVideo", ""},
    };
    for (const auto& [kind, columns] : kinds) {
        Give(Row(kind, "bForever=true level=2 levelMax=2 {0} {1}", oneDefALevel, columns));
        Give(Points(1));
        Step(3);
        EXPECT_TRUE(buffs().GetBuffLink().WithEnded().empty()) << kind;
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0) << kind;
    }
}

// The first level lifts Def above 0, which sets off the trigger while that level is still being
// started, and the trigger gives the same buff again. Its cooldown of 9 frames stops the chain at
// level 2, far from the maximum of 5. Both levels must be on record for the dispel to bring Def
// back to 0.
TEST_F(LastingBuffs, LevelsThatItsOwnStartTriggersEndWithIt) {
    const int id = Lasting("BuffSustain", "levelMax=5 overlayType=NotChange {0}", oneDefALevel);
    const int trigger = Lasting("BuffTriggerAttributeNum",
                                "cooldownFrame=9 side=Self attributeType=Def judgeType=Greater buffId={0}", id);
    Cast(trigger, *foe, *foe);
    Give(id);
    EXPECT_EQ(Held(id)->Level, 2);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 20000);
    Held(id)->Dispel(5, true);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
}

TEST_F(LastingBuffs, OneThatItsDispelAddsAgainLeavesNothing) {
    const int id = Lasting("BuffSustain", "overlayType=NotChange {0}", oneDefALevel);
    // The record names itself, so the list can only be set once the id is known. A buff lasts 100
    // frames here, so if nothing is held after one Step, time was not the reason.
    Set(id, "dispelEffectList=[{0}]", id);
    Give(id);
    foe->Dispel();
    Step();
    EXPECT_EQ(Held(id), nullptr);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
}

// The ally's Atk is 10 and four levels add 80 percent. A maximum of 50 percent shows 15, and with
// three levels, or 60 percent, it still shows 15; only at two levels does the sum fall below the
// limit and give 14. Had the sum itself been cut to 50, the second value would already be 13. The
// other case has only a minimum, so each level counts from the start.
TEST_F(LastingBuffs, WhatALimitCutOffIsNotTakenBack) {
    const int id = Lasting("BuffSustain",
                           "level=4 levelMax=4 isSameAttribute=true "
                           "attributeChangeList=[attributeType=Atk numberType=Percent value_SN=0.2]");
    const std::pair<const char*, Ids> cases[] = {{"isUseMax=true numMax=0.5", {15, 15, 14, 12, 10}},
                                                 {"isUseMin=true numMin=-1", {18, 16, 14, 12, 10}}};
    for (const auto& [limit, expected] : cases) {
        Config("attCtrlList=[name=Atk type=Percent {0}]", limit);
        StartFight({Hero()}, {Enemy()});
        Unit& ally = Ally();
        Cast(id, ally, ally);
        Ids attack;
        do {
            attack.push_back(SafeMath::SafeNumberToInt(ValueOf(ally, Attribute::Atk)));
        } while (ally.Dispel(id, 1, false) == 1);
        EXPECT_EQ(attack, expected) << limit;
    }
}

// Def and Atk both start at 10. The curse gives 1 Def a level, and a helper buff gives 5 Atk while
// the curse has exactly level 1. The listener answers while the curse is starting: a cure removes
// the level, so both stay at 10; another curse makes level 2, so Def is 12 and the helper has no
// entry for it; no answer leaves 11 and 15.
TEST_F(LastingBuffs, WhatHearsOfItsStartMayDispelOrRaiseABuff) {
    SetValue(*foe, Attribute::Def, 100000);
    const int tag = Row("TagCA");
    const int curse =
        Lasting("BuffSustain", "typeTagList=[{0}] levelMax=5 overlayType=NotChange {1}", tag, oneDefALevel);
    Give(Lasting("BuffAddAttributeByBuffId", "buff={0} attributeList=[level=1 attributeType=Atk value_SN=5]", curse));
    const int cure = Row("BuffDispelById", "targetBuffId={0} dispelTime=1", curse);
    struct Case {
        const char* name;
        int answer, defence, attack;
    };
    for (const Case& c :
         {Case{"dispelled", cure, 10, 10}, Case{"raised", curse, 12, 10}, Case{"left alone", 0, 11, 15}}) {
        SCOPED_TRACE(c.name);
        const int listener =
            Lasting("BuffTriggerByBuffTag", "cooldownFrame=9 targetTagIds=[{0}] buffId={1}", tag, c.answer);
        Give(listener);
        Give(curse);
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), c.defence * 10000);
        EXPECT_EQ(ValueOf(*foe, Attribute::Atk), c.attack * 10000);
        // Each round makes its own listener, so the old one has to go along with the curse, or two
        // of them would answer in the next round.
        for (const int id : {curse, listener}) foe->Dispel(id, 9, false);
        Step();
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), 100000);
    }
}

// The third buff reaches level 3 and sets off the trigger within the same Give, so levels are
// removed while the last one is still arriving. Def must match what is left: 2 after one level is
// consumed, 0 after all three.
TEST_F(LastingBuffs, LevelsThatATriggerConsumesAreGone) {
    for (const int consumed : {1, 3}) {
        const int stack = Lasting("BuffSustain", "levelMax=5 overlayType=NotChange {0}", oneDefALevel);
        const int consume = Row("BuffDispelById", "targetBuffId={0} dispelTime={1}", stack, consumed);
        Give(Lasting("BuffTriggerBuffLevel", "side=Self judgeBuffId={0} judgeLevel=3 judgeType=Equal buffId={1}", stack,
                     consume));
        for (int i = 0; i < 3; ++i) Give(stack);
        EXPECT_EQ(buffs().GetBuffLevel(stack), 3 - consumed);
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), (3 - consumed) * 10000);
        foe->DispelAll();
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
    }
}

// Def starts at 10, above the maximum of 5 that the config sets. The level comes and goes within
// one Give, and afterwards Def must be the full 10, not a value that the limit has cut.
TEST_F(LastingBuffs, ALevelThatATriggerConsumesAtOnceLeavesNoLimitBehind) {
    Config("attCtrlList=[name=Def isUseMax=true numMax=5]");
    StartFight({Hero()}, {Enemy()});
    // Give takes `hero` as the caster and `foe` as the carrier. Pointing both at the ally of the
    // new fight makes these buffs that the ally gives to itself.
    hero = foe = &Ally();
    SetValue(*foe, Attribute::Def, 100000);
    const int id = Lasting("BuffSustain", oneDefALevel);
    Give(Lasting("BuffTriggerBuffLevel", "side=Self judgeBuffId={0} judgeLevel=1 judgeType=Equal buffId={1}", id,
                 Row("BuffDispelById", "targetBuffId={0} dispelTime=1", id)));
    Give(id);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 100000);
}

// The trigger holds A = 2 and reacts to the first level of a buff given with A = 1, by giving the
// same buff again at its own rate. UseHigher then takes the higher rate while the lower one is
// still being started: one level at rate 2 gives 20000. The end must take back 2 and not 1.
TEST_F(LastingBuffs, AHigherRateThatItsOwnLevelTriggersEndsWithIt) {
    const int id = Lasting("BuffSustain", "overlayType=UseHigher baseRateTag=A {0}", oneDefALevel);
    Give(Lasting("BuffTriggerBuffLevel", "side=Self judgeBuffId={0} judgeLevel=1 judgeType=Equal buffId={0}", id),
         NewSnapshot("A", 20000));
    Give(id, NewSnapshot("A", 10000));
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 20000);
    foe->DispelAll();
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 0);
}

// Factors are multiplied and not added: two levels at 4 give 16, and each dispel divides by 4
// again. The start value has to come back exactly, for Atk with a Multiplier entry as well as for
// an attribute that is a multiplier itself.
TEST_F(LastingBuffs, EachLevelMultipliesByAFactorAndTheEndDividesByIt) {
    SetValue(*foe, Attribute::Atk, 100000);
    const std::pair<const char*, AttributeName> changes[] = {
        {"attributeType=Atk numberType=Multiplier", Attribute::Atk},
        {"attributeType=MakeDamageMultiplier", Attribute::MakeDamageMultiplier}};
    for (const auto& [change, attribute] : changes) {
        SCOPED_TRACE(change);
        const std::int64_t before_SN = ValueOf(*foe, attribute);
        const int id = Lasting("BuffSustain",
                               "levelMax=3 overlayType=UseHigher isSameAttribute=true "
                               "attributeChangeList=[{0} value_SN=1 rateTag=A]",
                               change);
        // The init capture turns the structured binding into a variable of its own, since not
        // every compiler lets a lambda capture a binding. The division drops a remainder, which is
        // harmless only because the factors tested are whole numbers.
        const auto times = [&, attribute = attribute] { return ValueOf(*foe, attribute) / before_SN; };
        Give(id, NewSnapshot("A", 20000));
        EXPECT_EQ(times(), 2);
        Give(id, NewSnapshot("A", 40000));  // the held level rises to the newcomer's factor, too
        EXPECT_EQ(times(), 16);
        foe->Dispel(id, 1, false);
        EXPECT_EQ(times(), 4);
        foe->Dispel(id, 1, false);
        EXPECT_EQ(ValueOf(*foe, attribute), before_SN);

        const int byLevel = Lasting(
            "BuffSustain",
            "levelMax=2 overlayType=NotChange attributeChangeList=[{0} value_SN=2; {0} value_SN=5 level=2]", change);
        // Level 2 has its own entry, so its factor of 5 replaces the 2 of level 1; if both stayed,
        // the result would be 10.
        Give(byLevel), Give(byLevel);
        EXPECT_EQ(times(), 5);
        foe->Dispel();
        EXPECT_EQ(ValueOf(*foe, attribute), before_SN);
    }
}

// NotChange and UseHigher add a level, UseNew doesn't. UseHigher takes rate and owner from the
// newcomer only if its rate is higher: 2 levels at 5 give 10 Def, while a newcomer at 1 leaves 2
// levels at 2, so 4. Under UseNew the frames are 100 and not 160 in spite of Add, and Def stays at
// 2, because the new rate of 5 only counts from the next change of level.
TEST_F(LastingBuffs, ASecondBuffOfTheRecordIsAbsorbedByItsRules) {
    struct Case {
        const char* rules;
        std::int64_t newRate_SN;
        int level, frames, defence;
        bool isOwnerTaken;
    };
    // The held buff has level 1, gives 2 defence a level and has 60 of its 100 frames left.
    const Case cases[] = {
        {"overlayType=NotChange overlayTimeType=Add", 50000, 2, 160, 4, false},
        {"overlayType=NotChange overlayTimeType=Reset", 50000, 2, 100, 4, false},
        {"overlayType=UseNew overlayTimeType=Add", 50000, 1, 100, 2, true},
        {"overlayType=UseHigher", 50000, 2, 60, 10, true},
        {"overlayType=UseHigher", 10000, 2, 60, 4, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.rules);
        const int id = Lasting("BuffSustain", "levelMax=3 baseRateTag=A {0} {1}", oneDefALevel, c.rules);
        SetValue(*foe, Attribute::Def, 0);
        Give(id, NewSnapshot("A", 20000));
        Step(40);
        // The newcomer's owner is `foe` and not `hero`, so that the owner of the held buff tells
        // whose data it now carries.
        Peers().buffFactory->Apply(id, {.owner = foe, .snapshot = &NewSnapshot("A", c.newRate_SN)}, foe);
        ASSERT_EQ(buffs().GetBuffLink().WithEnded().size(), 1u);
        EXPECT_EQ(Held(id)->Level, c.level);
        EXPECT_EQ(Held(id)->CurrentFrame, c.frames);
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), c.defence * 10000);
        EXPECT_EQ(Held(id)->owner(), c.isOwnerTaken ? foe : hero);
        buffs().Clear();
    }
}

// The end must take back what was given, not what the present level and rate would give. In the
// first case three levels at 2 gave 6 Def, which stay when the renewal sets a new level. In the
// next two the rate goes from 2 to 5 while Def stays at 2, so taking 5 back would leave 7 of the
// carrier's 10. In the last the buff begins at level 2, which has no entry, so a higher rate must
// not pay out level 1 afterwards.
TEST_F(LastingBuffs, WhatABuffGaveBeforeAndAfterItAbsorbedAnotherIsTakenBackAtItsEnd) {
    struct Case {
        const char* name;
        const char* columns;  // {0} is the parameter A
        std::int64_t first_SN, second_SN;
        int raisedBy, defence;  // while it lasts
    };
    const Case cases[] = {
        {"new level", "overlayType=UseNew isSameAttribute=true", 20000, 20000, 2, 6},
        {"new rate", "overlayType=UseNew isSameAttribute=true", 20000, 50000, 0, 2},
        {"new rate by level", "overlayType=UseNew", 20000, 50000, 0, 2},
        {"higher rate of a level that is past", "overlayType=UseHigher level=2", 20000, 50000, 0, 0},
    };
    SetValue(*foe, Attribute::Def, 100000);  // which can't fall below 0
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const int id =
            Lasting("BuffSustain", "levelMax=3 {0} baseRateTag=A attributeChangeList=[attributeType=Def value_SN=1]",
                    c.columns);
        Give(id, NewSnapshot("A", c.first_SN));
        if (c.raisedBy > 0) Held(id)->AddLevel(c.raisedBy);
        Give(id, NewSnapshot("A", c.second_SN));
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), (10 + c.defence) * 10000);
        foe->DispelAll();
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), 100000);
        Step();
    }

    const int id = Lasting("BuffSustain", "levelMax=3 overlayType=UseNew baseRateTag=A {0}", oneDefALevel);
    for (const std::int64_t rate_SN : {20000, 50000}) Give(id, NewSnapshot("A", rate_SN));
    // The renewal left Def at 12 although the rate is now 5. Raising the level works the sum out
    // anew: 2 levels * 5 + 10 = 20.
    Held(id)->AddLevel(1);
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 200000) << "a change of the level brings the new rate";
    foe->DispelAll();
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 100000);

    Config("attCtrlList=[name=Atk type=Percent isUseMax=true numMax=0.5]");
    StartFight({Hero()}, {Enemy()});
    Unit& ally = Ally();
    const int capped = Lasting("BuffSustain",
                               "overlayType=UseHigher isSameAttribute=true "
                               "attributeChangeList=[attributeType=Atk numberType=Percent value_SN=0.1 rateTag=A]");
    for (const std::int64_t rate_SN : {2000, 9000}) {
        hero = &ally;
        Take(capped, NewSnapshot("A", rate_SN));
    }
    EXPECT_EQ(ValueOf(ally, Attribute::Atk), 150000);
    ally.DispelAll();
    EXPECT_EQ(ValueOf(ally, Attribute::Atk), 100000);
}

// The carrier has 1 of 2000 hit points when the maximum rises, and its share must stay the same:
// 3000 / 2000 = 1.5, or 15000, which is the maximum times 5 in _SN form. The three rules reach the
// new maximum by a higher rate, by a second level, and by a new rate that counts once the level is
// raised: 1000 + 2000 * 2 = 5000.
TEST_F(LastingBuffs, ARiseOfTheMaximumLeavesAUnitItsLastHitPoint) {
    struct Case {
        const char* rules;
        std::int64_t secondRate_SN;
        int raisedBy;
        std::int64_t maximum;
    };
    for (const Case& c :
         {Case{"overlayType=UseHigher", 20000, 0, 3000}, Case{"overlayType=NotChange levelMax=2", 10000, 0, 3000},
          Case{"overlayType=UseNew levelMax=2", 20000, 1, 5000}}) {
        SCOPED_TRACE(c.rules);
        const int id = Lasting("BuffSustain",
                               "{0} baseRateTag=A attributeChangeList=[attributeType=HpMax value_SN=1000; "
                               "attributeType=HpMax value_SN=2000 level=2]",
                               c.rules);
        Give(id, NewSnapshot("A", 10000));
        SetValue(*foe, Attribute::CurrentHp, 10000);
        Give(id, NewSnapshot("A", c.secondRate_SN));
        if (c.raisedBy > 0) Held(id)->AddLevel(c.raisedBy);
        EXPECT_EQ(ValueOf(*foe, Attribute::HpMax), c.maximum * 10000);
        EXPECT_EQ(ValueOf(*foe, Attribute::CurrentHp), c.maximum * 5) << "a 2000th";
        foe->DispelAll();
    }
}

// The first buff announces 3 levels and the dispel -1. The second buff brings the level from 2
// back to 3 without an announcement, and the dispel after it must be heard again. The 2 Def at the
// end show that the level was really renewed, as it would otherwise be 1.
TEST_F(LastingBuffs, AChangeOfTheLevelIsAnnouncedAlsoAfterARenewal) {
    Hear(Events::BuffLevelChange, "level");
    const int id = Lasting("BuffSustain", "level=3 levelMax=3 {0}", oneDefALevel);
    for (int i = 0; i < 2; ++i) {
        Give(id);
        Held(id)->Dispel(1);
    }
    EXPECT_EQ(TakeHeard(), "level(3) level(-1) level(-1) ");
    EXPECT_EQ(ValueOf(*foe, Attribute::Def), 20000);
}

TEST_F(LastingBuffs, AddedSourcesKeepOnlyTheShareOfTheLevelsThatFit) {
    const int id = Lasting("BuffSustain", "level=2 levelMax=3 overlayType=AddSource sourceList=[sourceType=Atk]");
    for (const std::int64_t attack_SN : {200000, 100001}) {
        SetValue(*hero, Attribute::Atk, attack_SN);
        Give(id);
    }
    EXPECT_EQ(Held(id)->Level, 3);
    EXPECT_EQ(Held(id)->snapshot().GetValueSN(Attribute::Atk), 200001);
    // Levels take their share of the added sources with them: with 2 of 3 levels gone, 200001 / 3
    // = 66667 is left.
    foe->Dispel(id, 2, false);
    EXPECT_EQ(Held(id)->snapshot().GetValueSN(Attribute::Atk), 66667);
}

// Levels cancel one for one: 3 against 5 leaves 2 of the arriving buff, 4 against 1 leaves 3 of
// the held one. The dispel effect costs 10 only where the arriving buff outlasts the held one; an
// even match costs nothing. Def must follow the levels that are left on both sides.
TEST_F(LastingBuffs, NeutralizingBuffsCancelEachOthersLevels) {
    const int type = Row("BuffTypeNeutralize");
    const auto ofLevel = [&](int level) {
        return Lasting("BuffSustain", "buffTypeFO={0} level={1} levelMax=5 bShowLevel=true {2} dispelEffectList=[{3}]",
                       type, level, oneDefALevel, Points(10));
    };
    struct Case {
        int held, arriving, heldLeft, arrivingLeft, lost;
    };
    for (const Case& c : {Case{3, 5, 0, 2, 10}, Case{3, 3, 0, 0, 0}, Case{4, 1, 3, 0, 0}}) {
        SCOPED_TRACE(Format("{0} against {1}", c.held, c.arriving));
        const int held = ofLevel(c.held), arriving = ofLevel(c.arriving);
        Give(held);
        EXPECT_EQ(Lost(arriving), c.lost);
        EXPECT_EQ(buffs().GetBuffLevel(held), c.heldLeft);
        EXPECT_EQ(buffs().GetBuffLevel(arriving), c.arrivingLeft);
        EXPECT_EQ(ValueOf(*foe, Attribute::Def), (c.heldLeft + c.arrivingLeft) * 10000);
        foe->DispelAll();
    }
    // Two buffs of one record don't cancel each other but add up: 3 + 3, cut to the maximum of 5.
    const int same = ofLevel(3);
    for (int i = 0; i < 2; ++i) Give(same);
    EXPECT_EQ(buffs().GetBuffLevel(same), 5);
}

// Here the type decides, not the record, so two different records merge. After 50 steps the held
// shield has 60 of 110 frames. Add gives 180, which is 60 + 100 with the 10 extra frames in it
// twice. isAddValue makes 30 + 50 = 80; otherwise the value is that of the buff that is kept.
TEST_F(LastingBuffs, AnOverlayPolicyKeepsOneBuffWithBothTimesAndValues) {
    struct Recorder : Object {
        // The owner is read while the event runs, since an absorbed buff may already be recycled
        // when Give returns.
        void OnRecord(BuffBase* buff) { owner = buff->owner(); }
        Unit* owner = nullptr;
    } recorder;
    Peers().events->AddListener(Events::Record_Buff, recorder, &Recorder::OnRecord);
    Hear(Events::LoseShield, "lose");
    struct Case {
        const char* policy;
        bool isReplaced;
        int frames, value;
    };
    // Every duration is lengthened by 10 frames; the held shield of 30 has 60 of its 110 frames left.
    const Case cases[] = {
        {"overlayType=UseNew overlayTimeType=Add", true, 180, 50},
        {"overlayType=UseNew isAddValue=true", true, 110, 80},
        {"overlayType=NotChange overlayTimeType=Reset isAddValue=true", false, 110, 80},
        {"overlayType=NotChange", false, 60, 30},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.policy);
        const int type = Row("BuffTypeOverlay", "{0}", c.policy);
        Give(Lasting("BuffAdjustSustainTimeByBuffTypeSustain", "buffType={0} value_SN=10", type));
        const int held = Lasting("BuffShield", "source=FixedValue skillRateFactorSN=30 buffTypeFO={0}", type);
        const int arriving = Lasting("BuffShield", "source=FixedValue skillRateFactorSN=50 buffTypeFO={0}", type);
        Give(held);
        Step(50);
        Give(arriving);
        BuffSustain* kept = buffs().GetBuffByBuffType(type);
        EXPECT_EQ(kept->ca().id, c.isReplaced ? arriving : held);
        EXPECT_EQ(kept->CurrentFrame, c.frames);
        EXPECT_EQ(foe->CountShield(), c.value * 10000);
        EXPECT_EQ(TakeHeard(), c.isReplaced ? "lose " : "");
        EXPECT_EQ(recorder.owner, hero) << "an absorbed buff is announced before it is recycled";
        // The next case expects an exact account of lost shields, so it relies on Clear announcing
        // none for the shield it removes here.
        buffs().Clear();
    }
    const int coexist = Row("BuffTypeCoexist"), twin = Lasting("BuffSustain", "buffTypeFO={0}", coexist);
    for (int i = 0; i < 2; ++i) Give(twin);
    EXPECT_EQ(buffs().GetBuffLink().WithEnded().size(), 2u);
    EXPECT_EQ(buffs().GetBuffByBuffType(coexist), nullptr);
}

// The order of adding and multiplying shows in the second case: (100 + 10) * 0.5 = 55, where
// multiplying first would give 60. With isAddTime=false a number is subtracted, but a percentage
// changes nothing. The adjusted buff carries A = 30, so Target gives 100 - 30 = 70; the adjuster
// has no A of its own, so Owner falls back to 10 and gives 90.
TEST_F(LastingBuffs, AdjustersAddFramesFirstAndThenMultiply) {
    const int id = Lasting("BuffEvasion");
    const std::pair<std::vector<const char*>, int> cases[] = {
        {{"value_SN=20", "value_SN=10"}, 130},
        {{"isPrecent=true value_SN=0.5", "value_SN=10"}, 55},
        {{"isPrecent=true value_SN=0.5 isAddTime=false"}, 100},
        {{"value_SN=10 isAddTime=false customTag=A customTagSource=Target"}, 70},
        {{"value_SN=10 isAddTime=false customTag=A customTagSource=Owner"}, 90},
    };
    for (const auto& [adjusters, frames] : cases) {
        for (const char* columns : adjusters) Give(Lasting("BuffAdjustSustainTimeById", "buff={0} {1}", id, columns));
        // This one is for another type and must be passed over, or its 999 frames would show in
        // every case.
        Give(Lasting("BuffAdjustSustainTimeByType", "buffType=Stun value_SN=999"));
        Give(id, NewSnapshot("A", 300000));
        EXPECT_EQ(Held(id)->CurrentFrame, frames) << adjusters[0];
        buffs().Clear();
    }
}

// Only levels 1 and 3 have an entry. Reaching 3 ends the glow and starts the blaze; level 4 has no
// entry, so the blaze stays and nothing is shown. TakeShown empties the account, so each check
// sees only what came since the last one.
TEST_F(LastingBuffs, EffectsFollowTheHighestLevelReached) {
    const int id = Lasting("BuffSustain",
                           "levelMax=4 overlayType=NotChange appearEffectList=[{0} effectPointType=Top] "
                           "disappearEffectList=[{1} effectPointType=GetHit] buffEffectByLevel=["
                           "level=1 effectIdFirst={2} effectPointType=Origin; level=3 effectIdSecond={3}]",
                           Effect("flash"), Effect("puff"), Effect("glow"), Effect("blaze"));
    Give(id);
    EXPECT_EQ(TakeShown(), "flash at 5 2 -3 left owned\nglow at 5 0 -3 left owned\n");
    Held(id)->AddLevel(2);
    EXPECT_EQ(TakeShown(), "glow ends\nblaze at 0 0 -3.5 left owned\n");
    Held(id)->AddLevel(1);
    EXPECT_EQ(TakeShown(), "");
    foe->Dispel();
    Step();
    EXPECT_EQ(TakeShown(), "puff at 5 1 -3 left owned\nblaze ends\n");
}

TEST_F(LastingBuffs, APooledBuffBehavesLikeAFreshOne) {
    const int follow = Points(10);
    // The hit that follows must not set off the trigger again, so it is on the ignore list. The
    // cooldown of 999 frames outlasts the test: a pooled trigger that kept it would stay silent in
    // the second round.
    const int trigger = Lasting("BuffSefTriggerGetDamage", "cooldownFrame=999 buffId={0} ignoreBuffList=[{0}]", follow);
    const int shield = Lasting("BuffShield",
                               "source=FixedValue skillRateFactorSN=30 levelMax=3 overlayType=NotChange {0} "
                               "buffEffectByLevel=[level=1 effectIdFirst={1}]",
                               oneDefALevel, Effect("bubble"));
    const int hit = Points(25);
    const auto use = [&] {
        SetValue(*foe, Attribute::Def, 0);
        for (const int id : {shield, trigger}) Give(id);
        const BuffSustain* used = Held(shield);
        std::string account = Format("{0} {1} {2}", used->Level, used->CurrentFrame, foe->CountShield());
        Held(shield)->AddLevel(2);
        Step(7);
        account += Format(" {0}", ValueOf(*foe, Attribute::Def));
        // The hit of 25 and the 10 that follow it meet a shield of 30, so 5 get through. Without
        // the trigger the loss would be 0.
        account += Format(" {0} ", Lost(hit));
        foe->DispelAll();
        Step(2);
        return std::pair(used, account + TakeShown());
    };
    const auto fresh = use();
    EXPECT_EQ(fresh.second, "1 100 300000 30000 5 bubble at 0 0 -3.5 left owned\nbubble ends\n");
    // The pair also holds the buff's address, so equality proves that the second round really used
    // the same pooled object, and not just that two buffs behave alike.
    EXPECT_EQ(use(), fresh);
}

}  // namespace
}  // namespace rail::battle
