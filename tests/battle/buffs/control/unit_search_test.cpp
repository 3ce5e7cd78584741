/*
 * Checks which carriers a child buff or a target list reaches when the hero casts a buff that
 * searches or routes. The child appends one letter per carrier to a string, so a single comparison
 * covers both who was reached and in what order. The casts of a test share one snapshot, and so
 * its target card and target list carry over from one call to the next.
 */
#include <map>

#include "tests/battle/buffs/control/trigger_table.h"

namespace rail::battle {
namespace {

// From left to right: a, hero, foe, x, y. The enemies have 1000, 700 and 900 hit points.
class BuffSearch : public TriggerTable {
protected:
    BuffSearch() {
        Hit(x, 300), Hit(y, 100);
        onChild = [this](BuffBase& buff) { reached += names[buff.target()]; };
    }
    // The names of the carriers that the child reached when the hero cast the kind on `on`.
    std::string Reached(std::string_view kind, const std::string& columns, BuffCarrier& on) {
        // Drops the letters of the call before, so that the result belongs to this cast alone.
        reached.clear();
        Peers().buffFactory->Apply(Row(kind, "buffId={0} {1}", child, columns), {.owner = hero, .snapshot = &snapshot},
                                   &on);
        return reached;
    }
    std::string Searched(const std::string& columns) {
        // The caller's columns come last so that they override these defaults: radius_SN=3 after
        // radius_SN=20 narrows the result from fxy to fx.
        return Reached("BuffSearchUnitAddBuff", "radius_SN=20 condition=All targetType=Enemy " + columns, *foe);
    }

    Unit &a = AddUnit(1, -3), &x = AddUnit(2, 7), &y = AddUnit(2, 12);
    // Stands after the units because members are initialised in order of declaration and the map
    // takes the units' addresses.
    std::map<const BuffCarrier*, char> names{{hero, 'h'}, {foe, 'f'}, {&a, 'a'}, {&x, 'x'}, {&y, 'y'}, {&team(), 'T'}};
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
    std::string reached;
};

TEST_F(BuffSearch, TheUnitsFoundGetTheBuffInOrder) {
    const std::int32_t stack = Row("BuffSustain", "durationFrame=99 levelMax=9 overlayType=NotChange");
    for (Unit* unit : {&x, &y, &y}) Cast(stack, *hero, *unit);
    // With number_SN=700, Greater leaves out x, which has exactly 700. The last case filters and
    // sorts by the buff cast above, once on x and twice on y: the foe has none and drops out, and
    // y comes before x.
    const std::pair<std::string, const char*> cases[] = {
        {"", "fxy"},
        {"radius_SN=3", "fx"},
        {"radius_SN=0 targetType=Self", ""},
        {"targetType=Self", "h"},
        {"targetType=EnemyExceptSelf", "xy"},
        {"targetType=AllyExceptSelf", "a"},
        {"targetType=ExceptSelf", "afxy"},
        {"targetType=Leader", ""},
        {"targetCount=2", "fx"},
        {"condition=Greater attributeType=CurrentHp numberType=Number number_SN=700", "fy"},
        {Format("filterBuffFO={0} filterBuffJudgeType=Greater buffSortType=Greater", stack), "yx"}};
    for (const auto& [columns, expected] : cases) EXPECT_EQ(Searched(columns), expected) << columns;
    EXPECT_EQ(DrawsIn([&] { EXPECT_EQ(Searched("isRandom=true targetCount=1").size(), 1u); }), 2);
    EXPECT_EQ(Reached("BuffSearchUnitAddBuff", "radius_SN=20 condition=All targetType=Every", team()), "");
    Lead({});
    EXPECT_EQ(Searched("targetType=Leader"), "h");

    const std::int32_t inner =
        Row("BuffSearchUnitAddBuff", "radius_SN=20 condition=All targetType=Ally buffId={0}", child);
    // The outer search finds f, x and y, and each of them then runs the inner one, whose allies
    // are h and a as seen from the hero.
    EXPECT_EQ(Searched(Format("buffId={0}", inner)), "hahaha");
}

TEST_F(BuffSearch, EachUnitCanLendItsSkillParameters) {
    x.property().SetSkillParamSN(-1, "B", 1);
    y.property().SetSkillParamSN(-1, "B", 2);
    onChild = [&](BuffBase& buff) { reached += std::to_string(buff.snapshot().GetSkillParamSN("B")); };
    EXPECT_EQ(Searched("useTargetProperty=true"), "012");
}

TEST_F(BuffSearch, FindingReplacesTheTargetList) {
    const auto found = [&](const char* columns, BuffCarrier& on) {
        // The area lies around the carrier unless isNotChangePos keeps it at 12: with a half width
        // of 4 it then spans 8 to 16 and holds y alone.
        Peers().buffFactory->Apply(Row("BuffFindTargets", "condition=All halfWidth_SN=4 {0}", columns),
                                   {.owner = hero, .snapshot = &snapshot, .positionSN = Metres(12, 0)}, &on);
        std::string list;
        for (const ProductUse<Unit>& unit : snapshot.targetList) list += names[unit.Get()];
        return list;
    };
    x.isInvisible = true;
    EXPECT_EQ(found("targetType=Enemy", *foe), "f");
    EXPECT_EQ(snapshot.targetMask, hero->hitMask);
    EXPECT_EQ(found("targetType=Enemy isForce=true", *foe), "fx");
    EXPECT_EQ(found("targetType=Enemy isNotChangePos=true", *foe), "y");
    EXPECT_EQ(found("targetType=Every", team()), "ha");
    EXPECT_EQ(found("targetType=Self", *foe), "h");
}

TEST_F(BuffSearch, RoutingReachesCardsOwnersSummonsAndTheTeam) {
    EXPECT_EQ(Reached("BuffAddToTeam", "", *foe), "T");
    EXPECT_EQ(Reached("BuffAddToCard", "", *foe) + Reached("BuffAddToCardOwner", "", *foe), "");
    CardProperty& card = Put(Where::Hand, "c");
    names[&card] = 'c';
    snapshot.SetTargetCard(card.card());
    EXPECT_EQ(Reached("BuffAddToCard", "", *foe) + Reached("BuffAddToCardOwner", "", *foe), "ch");

    const std::int32_t wolf = Figure("Summon", "AIController", ""), owl = Figure("Summon", "AIController", "");
    Unit& pet = Summoned(*hero, wolf);
    names[&pet] = 'w';
    names[&Summoned(*hero, owl)] = 'o';
    EXPECT_EQ(Reached("BuffAddToOwnSummon", "", *hero), "wo");
    EXPECT_EQ(Reached("BuffAddToOwnSummon", Format("unitId={0}", owl), *hero), "o");
    // A card owned by a summoned unit has no owner that this route can reach.
    card.card()->SetOwner(pet);
    EXPECT_EQ(Reached("BuffAddToCardOwner", "", *foe), "");
}

}  // namespace
}  // namespace rail::battle
