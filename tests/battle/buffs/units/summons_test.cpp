/*
 * Casts summoning buffs in a duel and inspects the unit that joined: its owner, level, attributes,
 * place, facing, first actions and buffs. Cast takes the buff, the caster and the target, in that
 * order, and the new unit is then read as the last one in its side's list. Random draws are
 * compared with those any new unit costs, so that only the draws of the buff itself count.
 * Failures are expected in errors, with the battle unharmed.
 */
#include "battle/buffs/units/summons.h"

#include <gmock/gmock.h>

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "battle/units/summon.h"
#include "battle/units/unit_manager.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

class Summoning : public testing::Test, public Duel {
protected:
    // New units are appended, so the last entry is the latest summon. When nothing was summoned it
    // is an older unit instead, which the test of a missing unit relies on.
    static Unit& Newest(int side = 1) { return *Peers().units->GetUnitList(side).back(); }

    const std::int32_t wolf = Figure("Summon", "AIController", "hp_SN=50 atk_SN=8");
    const std::int32_t crow = Figure("Summon", "AIController", "");
};

TEST_F(Summoning, TheSummonJoinsItsCasterWithItsLevelAndRates) {
    foe->lv = 7;
    foe->SetPowerRate(20000, 10000, 30000);
    Cast(Row("BuffCallSummon", "summonID={0} waveOffsetX_SN=2 buffId={1}", wolf, damage), *foe, *foe);

    Summon* summon = Newest(2).AsSummon();
    ASSERT_NE(summon, nullptr);
    EXPECT_TRUE(summon->isSummon);
    EXPECT_EQ(summon->Owner(), foe);
    EXPECT_THAT(foe->summonList, testing::ElementsAre(summon));
    EXPECT_EQ(summon->lv, 7);
    // The rates multiply the wolf's own values: attack 8 at 2 gives 16, and health 50 at 3 gives
    // 150.
    EXPECT_EQ(summon->property().GetValueSN(Attribute::Atk), 160000);
    EXPECT_EQ(summon->property().GetValueSN(Attribute::HpMax), 1500000);
    EXPECT_LT(Hp(*summon), 150) << "the record's buff hits it";
    // The wave offset of 2 metres is handed on to the controller as its distance within the team.
    EXPECT_EQ(summon->controller->teamDis_SN, 20000);
    EXPECT_EQ(errors, "");
}

TEST_F(Summoning, AUnitThatCannotBeMadeIsReportedAndTheBattleGoesOn) {
    const std::size_t count = Peers().units->GetUnitList(2).size();
    // The row exists but names a controller that does not, so creation fails halfway. No half-made
    // unit may stay in the list, and the buff meant for it has nobody to go to.
    const std::int32_t broken = Row("Summon", "controllerId=1");
    Cast(Row("BuffCallSummon", "summonID={0} buffId={1}", broken, damage), *foe, *foe);
    EXPECT_EQ(Peers().units->GetUnitList(2).size(), count);
    EXPECT_THAT(errors, testing::HasSubstr("controllerId"));
}

TEST_F(Summoning, PlaceAndDraws) {
    struct Case {
        const char* columns;
        std::int64_t leastX_SN, mostX_SN;
        int draws;  // beyond those of any new unit
    };
    // From x = 5 facing left, an offset of 2 gives 3, while a fixed position takes 2 as it stands.
    // The random part moves the place by less than a metre to the right, and each axis that uses
    // it costs one draw.
    constexpr Case cases[] = {
        {"offsetX_SN=2", 30000, 30000, 0},
        {"offsetX_SN=2 isFixedPosition=true", 20000, 20000, 0},
        {"offsetX_SN=2 randomOffsetX_SN=1", 30001, 39999, 1},
        {"randomOffsetX_SN=1 randomOffsetZ_SN=1", 50001, 59999, 2},
    };
    Place(*foe, 5, Direction::left);
    // Creating a unit draws by itself, so that amount is measured first and taken as the base.
    const int drawsOfAUnit = DrawsIn([&] { Spawn(wolf, 2, 0); });
    for (const Case& c : cases) {
        SCOPED_TRACE(c.columns);
        const std::int32_t buff = Row("BuffCallSummon", "summonID={0} {1}", wolf, c.columns);
        EXPECT_EQ(DrawsIn([&] { Cast(buff, *foe, *foe); }), drawsOfAUnit + c.draws);
        EXPECT_GE(Newest(2).x_SN, c.leastX_SN);
        EXPECT_LE(Newest(2).x_SN, c.mostX_SN);
        EXPECT_EQ(Newest(2).direction(), Direction::left);
    }
}

TEST_F(Summoning, TheWholeEntranceIsPlayedTheWayTheCasterFaces) {
    const std::int32_t howl = Skill("totalFrame=5"), leap = Skill("totalFrame=5");
    const std::int32_t entrance = Row("AIController", "showupSkillList=[{0}; {1}]", howl, leap);
    // The wolf's record is changed before the casts, so both summons enter with the two skills.
    Set(wolf, "controllerId={0}", entrance);
    for (const Direction facing : {Direction::left, Direction::right}) {
        Place(*hero, 30, facing);
        Cast(Row("BuffCallSummon", "summonID={0}", wolf), *hero, *hero);
        for (const std::int32_t action : {howl, leap}) {
            // Each skill lasts 5 frames. The checks fall after 2 and 9 steps, inside the first and
            // the second skill, which shows that the facing survives the change between them.
            Step(2);
            EXPECT_EQ(Newest().currentAction->ca().id, action);
            EXPECT_EQ(Newest().direction(), facing);
            Step(5);
        }
    }
}

TEST_F(Summoning, AttributesComeFromTheListAndTheCastersBonus) {
    hero->property().SetAttributeBase(1000000, Attribute::Atk, NumType::Number);
    hero->property().SetAttributeBase(5000, Attribute::SummonAtkUp, NumType::Number);
    hero->property().handleSnapshot();
    Cast(Row("BuffCallSummon",
             "summonID={0} propertyList=[propertyType=Atk numType=Number sourcesProperty=Atk skillRateFactorSN=0.4]",
             wolf),
         *hero, *hero);
    // The list takes 0.4 of the caster's 100, and the bonus of 5000 adds half: 40 * 1.5 = 60. The
    // wolf's own attack of 8 plays no part.
    EXPECT_EQ(Newest().property().GetValueSN(Attribute::Atk), 600000);
}

TEST_F(Summoning, ACopyOfTheTargetFightsForTheCaster) {
    // The copied unit is the target, here the foe, while the copy joins the caster's side.
    Cast(Row("BuffCallSummon", "isSummonSelf=true"), *hero, *foe);
    EXPECT_EQ(Newest().ca().id, foe->ca().id);
    EXPECT_TRUE(Newest().isSummon);
    EXPECT_THAT(hero->summonList, testing::IsEmpty()) << "only units of the kind Summon have an owner";
}

TEST_F(Summoning, ARandomSummonDrawsOnlyWhenThereIsAChoice) {
    const auto draws = [&](const Ids& candidates) {
        const std::int32_t buff = Row("BuffCallSummonByRandom", "summonList={0}", List(candidates));
        return DrawsIn([&] { Cast(buff, *hero, *hero); });
    };
    EXPECT_EQ(draws({}), 0);
    EXPECT_THAT(hero->summonList, testing::IsEmpty());
    // A single candidate is taken without a draw, so this is the cost of creating the unit alone.
    const int withoutChoice = draws({wolf});
    for (int i = 0; i < 10; ++i) EXPECT_EQ(draws({wolf, crow}), withoutChoice + 1);
    // Ten picks between the two must have brought the crow at least once, so the draw really
    // decides.
    EXPECT_NE(Peers().units->GetUnit(1, crow), nullptr);
}

TEST_F(Summoning, MarkersGiveTheirBuffToMatchingSummons) {
    const std::int32_t forAll = Row("BuffSustain", "bForever=true");
    const std::int32_t forCrows = Row("BuffSustain", "bForever=true");
    // The markers have to be on the caster before the summons appear. Without a summonId a marker
    // fits any summon, with one only that unit.
    Cast(Row("BuffSummonExtra", "bForever=true buffId={0}", forAll), *hero, *hero);
    Cast(Row("BuffSummonExtra", "bForever=true summonId={0} buffId={1}", crow, forCrows), *hero, *hero);
    for (const std::int32_t id : {wolf, crow}) {
        Cast(Row("BuffCallSummon", "summonID={0}", id), *hero, *hero);
        EXPECT_EQ(Newest().buffSystem().GetBuffLevel(forAll), 1);
        EXPECT_EQ(Newest().buffSystem().GetBuffLevel(forCrows), id == crow ? 1 : 0);
    }
}

TEST_F(Summoning, AMissingUnitIsReportedAndTheBattleGoesOn) {
    const std::int32_t buff = Row("BuffCallSummon", "summonID=10009999");
    Cast(buff, *hero, *hero);
    // The message has to name both the missing unit and the buff that asked for it.
    EXPECT_THAT(errors, testing::AllOf(testing::HasSubstr("10009999"), testing::HasSubstr(std::to_string(buff))));
    EXPECT_EQ(&Newest(), hero);
    errors.clear();
}

}  // namespace
}  // namespace rail::battle
