/*
 * Checks which units an action picks as targets and in what order. The fixture spawns five units
 * with chosen places, rows, attack, hit points and tags, and `Choose` runs a filter over them and
 * returns the result as a string of letters. Filters narrow the candidates by row, distance, tags,
 * buffs or an attribute; sorting and cutting to the wanted number follow. The last tests cover
 * random choice, hidden units and tags that a buff lends.
 */
#include <gtest/gtest.h>

#include "battle/control/ai_controller.h"
#include "battle/units/unit_manager.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "records/unit_ca.h"
#include "tests/battle/units/stand_in_buffs.h"

namespace rail::battle {
namespace {

// Five units, created in the order a to e. The hero at x = 0 chooses among them.
class TargetSelection : public testing::Test {
protected:
    TargetSelection() {
        const struct {
            double x;
            int line, atk, hp, hpMax;
            std::vector<int> tags;
        } rows[] = {
            {8, 0, 90, 100, 1000, {red}},        // a
            {2, 1, 60, 300, 400, {red, blue}},   // b
            {4, 2, 50, 500, 2000, {}},           // c
            {-2, 3, 70, 800, 800, {blue}},       // d
            {-8, 3, 60, 600, 3000, {red, red}},  // e
        };
        for (const auto& row : rows) {
            const int id = duel.Figure("Unit", "AIController",
                                       Format("actionMoveID=-1 line={0} atk_SN={1} hp_SN={2} tagList={3}", row.line,
                                              row.atk, row.hpMax, duel.List(row.tags)));
            all.push_back(&duel.Spawn(id, 2, row.x));
            // The row's `hp_SN` sets the maximum, so the current value is put in afterwards,
            // scaled by 10000.
            duel.Put(*all.back(), Attribute::CurrentHp, row.hp * 10000);
        }
    }

    // The candidates are offered from e to a, so that their order is not that of their creation.
    std::string Choose(const TargetFilter& filter, std::int64_t x_SN = 0) {
        // `chosen` starts with the hero in it. He isn't in `all`, so he would appear as "f" if the
        // list were not cleared first.
        UnitList candidates(all.rbegin(), all.rend()), chosen{duel.hero};
        Peers().units->GetTargetList(candidates, chosen, filter, x_SN, duel.hero);
        std::string names;
        for (Unit* unit : chosen) names += static_cast<char>('a' + (std::ranges::find(all, unit) - all.begin()));
        return names;
    }

    UnitDuel duel;
    // Initialised after `duel`, which creates the rows, and before the constructor body, which
    // uses them.
    const int red = duel.Row("标签"), blue = duel.Row("标签");
    UnitList all;
};

TEST_F(TargetSelection, FiltersSortsAndCuts) {
    using enum Enum_Buff::Condition;
    using enum Enum_Unit::Stance;
    using enum Enum_Unit::Position;
    using Tags = Enum_Buff::CheckTagType;
    constexpr AttributeName atk = Attribute::Atk, hp = Attribute::CurrentHp;
    const TagList redAndBlue = all[1]->ca().tagList, redTwice = all[4]->ca().tagList;
    // Rows 0 and 1 are the front, 2 the middle, 3 the back. `FrontPos` keeps those at the smallest
    // distance, here b and d at 2, and `BackPos` those at the largest. Comparisons are strict and
    // also sort. The list is cut at the first failure: by hit points b follows a and stands at 75
    // %, so c at 25 % is no longer reached. With `And`, a unit with fewer tags than asked for
    // drops out, so a misses "red" twice, while b passes with red and blue.
    const std::pair<TargetFilter, const char*> cases[] = {
        {{}, "edcba"},
        {{.targetCount = 3}, "dbc"},  // the nearest, ties as offered
        {{.filterStance = FrontRow}, "ba"},
        {{.filterStance = MiddleRow}, "c"},
        {{.filterStance = BackRow, .filterPos = BackPos}, "e"},
        {{.filterPos = FrontPos}, "db"},
        {{.filterPos = BackPos}, "ea"},
        {{.condition = Max, .attType = atk}, "adbec"},  // ties by creation
        {{.condition = Min, .attType = atk, .targetCount = 3}, "cbe"},
        {{.condition = Min, .numberType = NumType::Percent}, "aecbd"},
        {{.condition = Max, .numberType = NumType::Percent, .numberSN = 1}, ""},
        {{.condition = Greater, .attType = atk, .numberSN = 500000}, "adbe"},
        {{.condition = Less, .attType = atk, .numberSN = 600000}, "c"},
        {{.condition = Less, .attType = hp, .numberType = NumType::Percent, .numberSN = 5000}, "a"},  // stops at b
        {{.condition = Less, .attType = atk, .numberType = NumType::Percent, .numberSN = 5000}, ""},
        {{.condition = Odd}, ""},
        {{.tagList = redAndBlue}, "edba"},
        {{.tagList = redAndBlue, .compareType = Tags::And}, "b"},
        {{.tagList = redTwice, .compareType = Tags::And}, "eb"},
        {{.tagList = redAndBlue, .compareType = Tags::Wrong}, "c"},
    };
    for (const auto& c : cases) EXPECT_EQ(Choose(c.first), c.second) << "case " << &c - cases;
    // Seen from x = 6, c at 4 and a at 8 are both 2 away.
    EXPECT_EQ(Choose({.filterPos = FrontPos}, 60000), "ca");

    all[2]->controller->AimTarget(duel.hero, false);
    EXPECT_EQ(Choose({.isAimSelf = true}), "c");
    // Moving d by 3 in depth is enough to put it behind c, which is 4 away.
    all[3]->z_SN -= 30000;
    EXPECT_EQ(Choose({.targetCount = 2}), "bc");  // depth counts too
}

TEST_F(TargetSelection, FiltersByBuffLevelOrBuffType) {
    using Judge = Enum_Buff::JudgeType;
    const int buff = duel.Row("BuffSustain", "bForever=true levelMax=9");
    // a gets level 1, b level 3 and d level 2.
    for (const auto& [index, level] : {std::pair(0, 1), std::pair(1, 3), std::pair(3, 2)}) {
        duel.Give(*all[index], buff).SetLevel(level, false, true);
    }
    EXPECT_EQ(Choose({.buffId = buff, .buffJudgeType = Judge::Equal, .buffLevel = 2}), "d");
    // Units without the buff count as level 0, so c and e are below 2 as well.
    EXPECT_EQ(Choose({.buffId = buff, .buffJudgeType = Judge::Less, .buffLevel = 2}), "eca");
    // `buffCondition` sorts by level, here from the lowest: 1, 2, 3.
    EXPECT_EQ(Choose({.buffId = buff, .buffJudgeType = Judge::Greater, .buffCondition = Enum_Buff::Condition::Less}),
              "adb");
    EXPECT_EQ(Choose({.filterStance = Enum_Unit::Stance::BackRow, .buffId = buff, .buffJudgeType = Judge::Greater}),
              "d");

    const int type = duel.Row(std::string(CBus::Instance().GetFactory("BuffTypeFactory")->ModNames()[0].View()));
    duel.Give(*all[2], duel.Row("BuffSustain", "bForever=true buffTypeFO={0}", type));
    // When a type is given it decides in place of the id: c has a buff of that type, while a, b
    // and d hold the buff with the id and are left out.
    EXPECT_EQ(Choose({.buffTypeId = type, .buffId = buff, .buffJudgeType = Judge::Greater}), "c");
}

TEST_F(TargetSelection, DropsTheSurplusOneDrawAtATime) {
    SRandom::Init(1);  // draws 2422, 5287, 8516
    // Each draw removes one candidate, at the index draw * count / 10000. From "edcba", 2422 * 5
    // gives 1 and removes d; 5287 * 4 gives 2 and removes b; 8516 * 3 gives 2 and removes a.
    EXPECT_EQ(duel.DrawsIn([&] { EXPECT_EQ(Choose({.targetCount = 2, .isRandom = true}), "ec"); }), 3);
    // Nothing is surplus, so no random number may be used up.
    EXPECT_EQ(duel.DrawsIn([&] { Choose({.targetCount = 5, .isRandom = true}); }), 0);

    UnitList crowd(150, duel.foe), chosen;
    Peers().units->GetTargetList(crowd, chosen, {.targetCount = -1}, 0, duel.hero);
    // A count of -1 asks for no particular number, yet the result stops at 99.
    EXPECT_EQ(chosen.size(), 99u);
}

TEST_F(TargetSelection, HiddenUnitsAreFoundOnlyByAlliesOrByForce) {
    Unit& unit = *all[2];
    const auto isHit = [&](int side, bool isSearch, bool isForced) {
        return unit.HitTest(40000, 10000, 0, 0, static_cast<Enum_Unit::Side>(side), isSearch, isForced);
    };
    EXPECT_FALSE(unit.HitTest(50000, 10000, 5000, 0, Enum_Unit::Side::Team1, false, false));  // only touches
    unit.isInvisible = true;
    // Being invisible hides a unit from the other side's search, but an attack that reaches its
    // place still hits.
    EXPECT_TRUE(isHit(1, false, false));
    EXPECT_FALSE(isHit(1, true, false));
    unit.isCantBeHit = true;
    EXPECT_FALSE(isHit(1, false, false));
    // Force finds the unit for the other side in spite of both flags, and its own side's search
    // needs no force. Death, below, outweighs both.
    EXPECT_TRUE(isHit(1, true, true) && isHit(2, true, false));
    unit.Dead();
    EXPECT_FALSE(isHit(2, false, true));
}

TEST_F(TargetSelection, ABuffTakesBackOnlyItsOwnTags) {
    const TagList borrowed = all[0]->ca().tagList;  // red
    for (Unit* unit : {all[1], all[2]}) unit->SetExtraTagList(borrowed, true);
    // b had red before and c didn't. Taking the loan back must leave b its own red, so c alone
    // drops out.
    EXPECT_EQ(Choose({.tagList = borrowed}), "ecba");
    for (Unit* unit : {all[1], all[2]}) unit->SetExtraTagList(borrowed, false);
    EXPECT_EQ(Choose({.tagList = borrowed}), "eba");
}

}  // namespace
}  // namespace rail::battle
