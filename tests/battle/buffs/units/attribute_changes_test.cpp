/*
 * Checks that buffs change attributes, tags, energy and skill parameters by the right amount, and
 * that what a lasting buff gave is taken back at its end. Most tests give buffs to the foe, read a
 * value, dispel and read it again. An ended buff can stay listed until the next step, so several
 * cases start or end other buffs in that gap to show that it no longer reacts. Bonuses that depend
 * on another buff or attribute are also followed through its changes.
 */
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "records/skill_base_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class AttributeChanges : public BuffDuel {
protected:
    std::int32_t Bonus(const char* attribute, double value, const std::string& columns = "") {
        return Lasting("BuffSustain", "attributeChangeList=[attributeType={0} value_SN={1}] {2}", attribute, value,
                       columns);
    }
    // Drops the four decimals and with them any fraction, so tests that look for smaller
    // differences use ValueOf directly.
    std::int64_t Whole(AttributeName attribute) { return ValueOf(*foe, attribute) / 10000; }
};

TEST_F(AttributeChanges, HitPointsAreSetUpToTheirMaximum) {
    // The cases run one after another on the same foe, whose maximum is 1000: half gives 500, 1500
    // is held at 1000, and the tagged 42 takes the place of num_SN=1. Multiplier sets 0, and a foe
    // brought to 0 in this way still lives.
    const std::pair<const char*, int> cases[] = {
        {"type=Percent num_SN=0.5", 500},
        {"type=Number num_SN=1500", 1000},
        {"type=Number num_SN=1 source=CustomData customDataTag=A", 42},
        {"type=Multiplier num_SN=2", 0},
    };
    for (const auto& [columns, hp] : cases) {
        Give(Row("BuffSetHp", "{0}", columns), NewSnapshot("A", 420000));
        EXPECT_EQ(Hp(*foe), hp) << columns;
    }
    EXPECT_TRUE(foe->isAlive);
}

TEST_F(AttributeChanges, ALimitHoldsWhileItsBuffLasts) {
    for (const auto& [columns, attack] : {std::pair("num_SN=4", 4), {"num_SN=25 isMin=true", 25}}) {
        Give(Lasting("BuffSetMaxAttribute", "type=Atk {0}", columns));
        EXPECT_EQ(Whole(Attribute::Atk), attack);
        foe->Dispel();
        EXPECT_EQ(Whole(Attribute::Atk), 10) << columns;
    }
}

TEST_F(AttributeChanges, ACopyMayKeepTheLastingBonusesOnTop) {
    // The copy is 10 * 3 = 30. A kept bonus of 100 goes on top and makes 130; it is not multiplied
    // into 330.
    for (const auto& [isKept, attack] : {std::pair(true, 130), {false, 30}}) {
        Give(Bonus("Atk", 100));
        Give(Row("BuffCopyAttribute",
                 "igonreSustainBuff={0} propertyList=[propertyType=Atk sourcesProperty=Atk skillRateFactorSN=3]",
                 isKept));
        EXPECT_EQ(Whole(Attribute::Atk), attack);
        foe->Dispel();
    }
}

TEST_F(AttributeChanges, ATransferFollowsItsSourceAndTakesEverythingBack) {
    SetValue(*foe, Attribute::Luck, 80000);
    // Half of 8 is 4, and after the bonus to the source half of 18 is 9, so the transfer must be
    // worked out again when its source changes.
    const int transfer = Lasting("BuffAttributeTransfer", "source=Luck target=Def percent_SN=0.5");
    Give(transfer);
    EXPECT_EQ(Whole(Attribute::Def), 4);
    Give(Bonus("Luck", 10));
    EXPECT_EQ(Whole(Attribute::Def), 9);
    foe->Dispel(transfer, 1, false);
    Give(Bonus("Luck", 10));  // while the ended transfer is still listed
    EXPECT_EQ(Whole(Attribute::Def), 0);

    // Attack is not accepted as a source: the buff ends as soon as it starts and gives nothing.
    const int excluded = Lasting("BuffAttributeTransfer", "source=Atk target=Def");
    Give(excluded);
    EXPECT_TRUE(Held(excluded)->IsEnd());
    EXPECT_EQ(Whole(Attribute::Def), 0);
}

TEST_F(AttributeChanges, ADependentBonusFollowsTheNamedBuffAtTheNextEndAndStart) {
    const int named = Lasting("BuffSustain", "level=2 levelMax=3"), other = Lasting("BuffSustain");
    const int bonus = Lasting(
        "BuffAddAttributeByBuffId",
        "buff={0} attributeList=[attributeType=Def value_SN=2 level=2; attributeType=Def value_SN=3 level=3]", named);
    Give(other), Give(bonus);
    // The steps build on each other. Raising the named buff to level 3 changes nothing by itself,
    // so the bonus stays at 2. The end of an unrelated buff then takes the 2 back, and the next
    // start gives the 3 that belongs to the new level. Once the bonus has ended, a further start
    // must not bring it back.
    const std::pair<std::function<void()>, int> course[] = {
        {[] {}, 0},
        {[&] { Give(named); }, 2},
        {[&] { Held(named)->AddLevel(1); }, 2},
        {[&] { foe->Dispel(other, 1, false); }, 0},
        {[&] { Give(other); }, 3},
        {[&] { foe->Dispel(bonus, 1, false); }, 0},
        {[&] { Give(Lasting("BuffSustain")); }, 0},  // while the ended bonus is still listed
    };
    for (const auto& [change, defence] : course) {
        change();
        EXPECT_EQ(Whole(Attribute::Def), defence);
    }
}

TEST_F(AttributeChanges, ADependentBonusComesAndGoesWithTheNamedBuffWithinAStep) {
    const int named = Lasting("BuffSustain"), other = Lasting("BuffSustain");
    Give(Lasting("BuffAddAttributeByBuffId", "buff={0} attributeList=[attributeType=Def value_SN=2 level=1]", named));
    for (int i = 0; i < 3; ++i) {
        Give(named);
        EXPECT_EQ(Whole(Attribute::Def), 2);
        foe->Dispel(named, 1, false);
        Give(other);  // while the named one is still listed
        EXPECT_EQ(Whole(Attribute::Def), 0);
        // Lets the ended buffs leave the list before the next round gives them again.
        Step();
    }
}

TEST_F(AttributeChanges, TagsAreWithheldWhoeverGaveThemAndComeBack) {
    const int tag = Row("TagCA");
    const int give = Lasting("BuffSetUnitTag", "isAdd=true tagList=[{0}]", tag);
    const int take = Lasting("BuffSetUnitTag", "isAdd=false tagList=[{0}]", tag);
    const auto count = [&] { return foe->extraTagList.size(); };
    Give(take);
    foe->Dispel(take, 1, false);
    EXPECT_EQ(count(), 0u) << "it had none to give back";
    Step();
    // Both orders of ending are tried. If the withholding buff ends first, the tag comes back,
    // because its giver still runs; if the giver ends first, nothing is left to return when the
    // other one ends.
    for (const auto& [first, second] : {std::pair(give, take), std::pair(take, give)}) {
        Give(give);
        EXPECT_EQ(count(), 1u);
        Give(take);
        EXPECT_EQ(count(), 0u);
        foe->Dispel(first, 1, false);
        EXPECT_EQ(count(), first == take ? 1u : 0u);
        foe->Dispel(second, 1, false);
        EXPECT_EQ(count(), 0u);
        Step();
    }
}

TEST_F(AttributeChanges, ARenewedExtraAttackEndsToo) {
    const auto& skill = Peers().skillFactory->GetCA<SkillBaseCA>(Row("SkillActive"));
    const int extra = Lasting("BuffAdditionalAttack", "additionalBuffList=[{0}]", Points(1));
    for (const int level : {1, 2}) {
        Snapshot& snapshot = NewSnapshot();
        // Another level of the same skill renews the buff. The list must still hold a single
        // entry, so that one end can empty it.
        snapshot.SetSkillRateSN(&skill, level);
        Give(extra, snapshot);
        EXPECT_EQ(foe->property().snapshot().additionalBuffIDs.size(), 1u);
    }
    foe->Dispel();
    Step();
    EXPECT_TRUE(foe->property().snapshot().additionalBuffIDs.empty());
}

TEST_F(AttributeChanges, TeamAttributesAddUpWhenMergedButOneSetIsTakenBack) {
    Hear(Events::OnCostRestoreChange, "restore");
    const auto attribute = Enum_Unit::TeamAttritebuteType::CostRestore;
    const std::int64_t before_SN = ValueOf(team(2), attribute);
    const int id = Lasting("BuffAdjustTeamAttribute",
                           "overlayType=AddSource adjustTeamAttribute=[attributeType=CostRestore rateTag=A]");
    // The two sources merge to 300 + 50 = 350, but the end takes back one set of 300 and leaves
    // 50. The event is heard three times, for two starts and one end.
    Give(id, NewSnapshot("A", 300)), Give(id, NewSnapshot("A", 50));
    EXPECT_EQ(ValueOf(team(2), attribute) - before_SN, 350);
    foe->Dispel();
    EXPECT_EQ(ValueOf(team(2), attribute) - before_SN, 50);
    EXPECT_EQ(TakeHeard(), "restore restore restore ");
}

TEST_F(AttributeChanges, FactorsAreDividedOutAgain) {
    SetValue(*foe, Attribute::Atk, 100000);
    const auto maxCost = Enum_Unit::TeamAttritebuteType::MaxCost;
    const std::int64_t before_SN = ValueOf(team(2), maxCost);
    const int named = Lasting("BuffSustain");
    Give(Lasting("BuffAddAttributeByBuffId",
                 "buff={0} attributeList=[attributeType=Atk numberType=Multiplier value_SN=4 level=1]", named));
    Give(named);
    Give(Lasting("BuffAdjustTeamAttribute",
                 "adjustTeamAttribute=[attributeType=MaxCost numberType=Multiplier value_SN=2]"));
    EXPECT_EQ(Whole(Attribute::Atk), 40);
    EXPECT_EQ(ValueOf(team(2), maxCost), 2 * before_SN);
    // A factor has to be undone by division: 40 / 4 is the 10 from before, and the doubled team
    // maximum is halved.
    foe->DispelAll();
    EXPECT_EQ(Whole(Attribute::Atk), 10);
    EXPECT_EQ(ValueOf(team(2), maxCost), before_SN);
}

TEST_F(AttributeChanges, SkillParametersAndTagsChangeOnceAndOnlyForABuffThatStarted) {
    const int params =
        Lasting("BuffAddSkillParam", "skillParamList=[tag=B valueSN=2; tag=C valueTag=A isDercase=true]");
    const int tags = Lasting("BuffSetUnitTag", "tagList=[{0}]", Row("TagCA"));
    const auto state = [&] {
        return std::vector<std::int64_t>{foe->property().GetSkillParam(-1, "B"), foe->property().GetSkillParam(-1, "C"),
                                         std::ssize(foe->extraTagList)};
    };
    // The second round finds both buffs running and must change nothing: B stays at 2, C at minus
    // the tagged 700, and the foe has one tag.
    for (const int id : {params, tags, params, tags}) Give(id, NewSnapshot("A", 700));
    EXPECT_EQ(state(), (std::vector<std::int64_t>{20000, -700, 1}));
    foe->Dispel();
    Held(params)->AddLevel(-1);  // ends it a second time
    EXPECT_EQ(state(), (std::vector<std::int64_t>{0, 0, 0}));
}

TEST_F(AttributeChanges, EnergyIsAddedByAmountOrByRecoverySpeed) {
    Unit& unit =
        AddUnit(2, 7, Format("controllerId={0}", Row("AIController", "isUseEnergy=true energyRestorePerFrameSN=2")));
    const std::int64_t before_SN = ValueOf(unit, Attribute::Energy);
    Cast(Row("BuffAddEnergy", "energySN=30"), *hero, unit);
    // The rate multiplies the controller's recovery, 2.5 * 2 = 5, which with the 30 above makes
    // 35. No step lies between, so no ordinary recovery is mixed in.
    Cast(Row("BuffAddEnergyByRevertSpeed", "rateSN=2.5"), *hero, unit);
    EXPECT_EQ(ValueOf(unit, Attribute::Energy) - before_SN, 350000);
}

TEST_F(AttributeChanges, ALevelChangeGivesTheGrowthOfTheLevelsBetween) {
    // Attack grows by 1 a level from level 10, so the gain equals the change in level. Mode 1 adds
    // and mode 2 subtracts, while without a mode changeVal is the new level, 12 - 10 = 2. The
    // limit of 0 still leaves level 1, hence 1 - 10 = -9. With isChangeAtk=false the attack stays
    // as it was.
    const std::pair<const char*, int> cases[] = {
        {"changeMode=1 changeVal=5 levelLimit=20", 5},       {"changeMode=1 changeVal=5 levelLimit=0", -9},
        {"changeMode=2 changeVal=3 levelLimit=20", -3},      {"changeVal=12 levelLimit=20", 2},
        {"changeVal=12 levelLimit=20 isChangeAtk=false", 0},
    };
    const std::string grows = Format("growthId={0}", Row("Growth", "gAtk_SN=1"));
    for (const auto& [columns, gain] : cases) {
        Unit& unit = AddUnit(2, 7, grows);
        unit.lv = 10;
        Cast(Row("BuffChangeUnitLevel", "{0}", columns), *hero, unit);
        EXPECT_EQ(ValueOf(unit, Attribute::Atk) / 10000, 10 + gain) << columns;
    }
}

TEST_F(AttributeChanges, AnAmendmentFollowsTheLevelOfAnotherBuff) {
    // Ends with the column's name, so a list must follow it directly.
    const char* const perLevel = "levelMax=9 overlayType=AddSource isSameAttribute=true attributeChangeList=";
    const std::int32_t rage = Lasting("BuffSustain", "{0}[attributeType=Atk numberType=Number value_SN=1]", perLevel);
    const std::int32_t fixer = Lasting("BuffEffectAmendment", "level=0 targetBuffId={0} {1}{2}", rage, perLevel,
                                       "[attributeType=Def numberType=Number value_SN=5]");
    SetValue(*hero, Attribute::Def, 100'0000);
    const auto gained = [&] { return ValueOf(*hero, Attribute::Def) / 10000 - 100; };
    // The amendment gives 5 defence for each level of rage, not of its own: two levels make 10 and
    // a third makes 15.
    Take(rage), Take(rage), Take(fixer);
    EXPECT_EQ(gained(), 10);
    Take(rage);
    EXPECT_EQ(gained(), 15);
    // Nine is the levelMax of the row, so the whole stack goes at once.
    hero->Dispel(rage, 9, false);
    EXPECT_EQ(gained(), 0);

    // The amendment outlived the rage it follows and must take effect again when rage returns.
    Take(rage), Take(rage);
    EXPECT_EQ(gained(), 10);
    hero->Dispel(fixer, 9, false);
    EXPECT_EQ(gained(), 0);
    hero->Dispel(rage, 9, false);  // while the amendment is still listed
    EXPECT_EQ(gained(), 0);

    // A renewal sets another level without its changes; the end must still take back what was given.
    Take(rage), Take(rage);
    const std::int32_t renewed = Lasting("BuffEffectAmendment", "targetBuffId={0} isSameAttribute=true {1}", rage,
                                         "attributeChangeList=[attributeType=Def numberType=Number value_SN=5]");
    Take(renewed), Take(renewed);
    EXPECT_EQ(gained(), 10);
    hero->Dispel(renewed, 9, false);
    EXPECT_EQ(gained(), 0);

    // The row now names itself as its target, so a change of its level concerns the very buff that
    // reacts to it.
    Set(fixer, "targetBuffId={0}", fixer);
    hero->buffSystem().GetSpecifiedBuff(fixer)->SetLevel(2, true, false);  // must not recurse for ever
}

}  // namespace
}  // namespace rail::battle
