/*
 * Checks the container that holds a carrier's lasting buffs: in what order it lists them, when
 * they leave it, and what happens when it is changed while it is being walked. Buffs come in
 * through Give or Cast, a dispel lowers their level, and an ended buff stays in the lists until a
 * later Step removes and recycles it. Several expectations depend on that gap between end and
 * removal, so the place of each Step matters. Other tests cover announcements and history,
 * exchanges of arriving buffs, mistakes in the records, and the same calls made from Lua.
 */
#include "battle/buffs/buff_system.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "battle/teams/team_data.h"
#include "battle/weather/weather_manager.h"
#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

using BuffContainer = BuffDuel;

// The caller chooses the view: WithEnded() also walks buffs that have ended and await removal,
// Live() skips them.
std::vector<std::int32_t> RecordIdsOf(BuffList<> list) {
    std::vector<std::int32_t> ids;
    for (const BuffSustain& buff : list) ids.push_back(buff.ca().id);
    return ids;
}

// Buffs that can't be dispelled have a list of their own, while the index by special effect holds
// both kinds. After the dispel, Held still finds the ended buff, and only the Live() view leaves
// it out.
TEST_F(BuffContainer, ListsAreNewestFirstAndTheIndexOldestFirstUntilTheUpdateAfterTheEnd) {
    const int a = Lasting("BuffSustain"), b = Lasting("BuffSustain");
    const int firm = Lasting("BuffSustain", "cantBeDispelled=true");
    for (const int id : {a, firm, b}) Give(id);
    EXPECT_EQ(RecordIdsOf(buffs().GetBuffLink().WithEnded()), (Ids{b, a}));
    EXPECT_EQ(RecordIdsOf(buffs().GetCannotBeDispelledBuffLink().WithEnded()), Ids{firm});
    EXPECT_EQ(RecordIdsOf(buffs().GetSpecialLink(SpecialEffect::Null).WithEnded()), (Ids{a, firm, b}));

    BuffSustain* ended = Held(a);
    foe->Dispel(a, 1, false);
    EXPECT_EQ(Held(a), ended);
    EXPECT_EQ(RecordIdsOf(buffs().GetSpecialLink(SpecialEffect::Null).Live()), (Ids{firm, b}));
    Step();
    // The pointer may still be read here because a recycled buff goes back to a pool and is not
    // destroyed.
    EXPECT_TRUE(ended->isRecycled);
    EXPECT_EQ(RecordIdsOf(buffs().GetSpecialLink(SpecialEffect::Null).WithEnded()), (Ids{firm, b}));
    EXPECT_FALSE(buffs().Has(Named<SpecialEffect>(String("NoSuchEffect"))));
}

// The levels start at 2, 4 and 2. Asking for 3 by effect takes both levels of the oldest buff and
// then 1 of the next that may be dispelled; with the firm one included, that next one is the firm
// one. An amount above what is held, such as 9, returns just the 4 levels that were there.
TEST_F(BuffContainer, DispelsReturnTheLevelsThatTheyRemoved) {
    const int type = Row("BuffTypeOverlay");
    const int older = Lasting("BuffEvasion", "level=2 levelMax=9 baseEffect=NegativeEffect buffTypeFO={0}", type);
    const int firm = Lasting("BuffEvasion", "level=4 levelMax=9 baseEffect=NegativeEffect cantBeDispelled=true");
    const int newer = Lasting("BuffEvasion", "level=2 levelMax=9 baseEffect=PositiveEffect");
    const auto negative = Enum_Buff::BaseEffect::NegativeEffect;
    struct Case {
        const char* name;
        std::function<std::int32_t()> dispel;
        int removed;
        Ids levelsLeft;
    };
    const Case cases[] = {
        {"by effect, oldest first", [&] { return foe->Dispel(SpecialEffect::Evasion, 3); }, 3, {0, 4, 1}},
        {"with the firm one", [&] { return buffs().Dispel(SpecialEffect::Evasion, 3, true); }, 3, {0, 3, 2}},
        {"by id, even a firm one", [&] { return foe->Dispel(firm, 9, true); }, 4, {2, 0, 2}},
        {"by an unknown id", [&] { return foe->Dispel(10499999, 1, true); }, 0, {2, 4, 2}},
        {"by type", [&] { return foe->DispelByBuffType(type, 1, true); }, 1, {1, 4, 2}},
        {"by base effect", [&] { return foe->DispelByBaseEffect(negative, false, true); }, 2, {0, 4, 2}},
        {"by base effect, firm too", [&] { return foe->DispelByBaseEffect(negative, true, true); }, 6, {0, 0, 2}},
        {"the dispellable ones", [&] { return foe->Dispel(); }, 4, {0, 4, 0}},
        {"all", [&] { return foe->DispelAll(); }, 8, {0, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        buffs().Clear();
        for (const int id : {older, firm, newer}) Give(id);
        EXPECT_EQ(c.dispel(), c.removed);
        // No Step may come before this line: a buff without levels is still in the container, so
        // Held finds it and its level reads 0.
        EXPECT_EQ((Ids{Held(older)->Level, Held(firm)->Level, Held(newer)->Level}), c.levelsLeft);
    }
}

// Both calls pass false for the dispel effects, yet on the weather they run. The harm goes to the
// buff's owner, so the hit points of `hero` show it whoever the carrier is.
TEST_F(BuffContainer, OnlyTheWeatherAlwaysRunsTheDispelEffectsOfAType) {
    const int type = Row("BuffTypeOverlay"), harm = Points(10);
    const int id = Lasting("BuffSustain", "buffTypeFO={0} dispelEffectList=[targetType=Owner buffId={1}]", type, harm);
    for (const auto& [carrier, hp] : {std::pair<BuffCarrier*, int>{foe, 1000}, {Peers().weather, 990}}) {
        Cast(id, *hero, *carrier);
        EXPECT_EQ(carrier->DispelByBuffType(type, 1, false), 1);
        EXPECT_EQ(Hp(*hero), hp);
    }
}

// The update walks the dispellable buffs first and the firm ones after them. A buff added to the
// list being walked keeps its 100 frames, while one added to the list that is still to come loses
// its first frame in the same update.
TEST_F(BuffContainer, ABuffAddedDuringTheUpdateWaitsUnlessItsListIsStillToCome) {
    const int soft = Lasting("BuffSustain"), firm = Lasting("BuffSustain", "cantBeDispelled=true");
    Give(Row("BuffSustain", "durationFrame=0 timeUpEffectList=[{0}; {1}]", soft, firm));
    Step();
    EXPECT_EQ(Held(soft)->CurrentFrame, 100);
    EXPECT_EQ(Held(firm)->CurrentFrame, 99);
}

TEST_F(BuffContainer, AnAdditionIsAnnouncedBeforeItsStartAndEntersTheHistoryAfterIt) {
    Hear(Events::Record_Buff, "record");
    Hear(Events::OnBuffTrigger, "start");
    Hear(Events::BuffLevelChange, "level");
    const int lasting = Lasting("BuffSustain", "level=2 levelMax=2");
    Give(lasting);
    EXPECT_EQ(TakeHeard(), "record start level(2) ");
    EXPECT_EQ(buffs().history.Current().buffTime, 100);

    const int hit = Points(30);
    const int tree = Row("BuffTree", "treeRoot=[{0}; end]", hit);
    Give(tree);
    // The tree starts its hit during its own start, so the hit is finished and entered first and
    // has the lower sid. The tree's entry spans that damage: 1000 hit points before, 970 after.
    const VO_BuffHistory &outer = buffs().history[99], &inner = buffs().history[98];
    EXPECT_EQ((Ids{inner.buffId, outer.buffId}), (Ids{hit, tree}));
    EXPECT_EQ(outer.sid, inner.sid + 1);
    EXPECT_EQ(outer.beforeHp_SN, 10000000);
    EXPECT_EQ(outer.afterHp_SN, 9700000);
}

// Damage tells which buff arrived. An exchange without a target that matched everything would cost
// 300, and a second exchange of the replacement would turn the 1 into 50.
TEST_F(BuffContainer, AnExchangeSwapsTheArrivingBuffOnce) {
    const int tag = Row("TagCA"), small = Points(1), big = Points(50), huge = Points(300);
    const int tagged = Points(2, Format("typeTagList=[{0}]", tag));
    Give(Lasting("BuffChangeBuff", "changeBuffId={0}", huge));  // names neither a buff nor a tag
    Give(Lasting("BuffChangeBuff", "aimBuffId={0} changeBuffId={1}", small, big));
    Give(Lasting("BuffChangeBuff", "aimBuffId={0} changeBuffId={1}", small, huge));
    Give(Lasting("BuffChangeBuff", "tagList=[{0}] changeBuffId={1}", tag, small));
    EXPECT_EQ(Lost(small), 50) << "the older exchange decides";
    EXPECT_EQ(Lost(tagged), 1) << "the replacement is not exchanged again";
}

// The listener clears the container as soon as a level is lost, while the update or the dispel
// still stands on that buff. The short buff is given last and so comes first in the list, which
// leaves the other one ahead of the walk when everything is cleared.
TEST_F(BuffContainer, ClearingItFromWithinItsOwnWalksIsSafe) {
    struct Clearer : Object {
        void OnLevel(BuffSustain* buff, std::int32_t change) {
            if (change < 0) buff->target()->buffSystem().Clear();
        }
    } clearer;
    Peers().events->AddListener(Events::BuffLevelChange, clearer, &Clearer::OnLevel);
    const std::string columns =
        Format("attributeChangeList=[attributeType=Def value_SN=1] dispelEffectList=[{0}]", damage);
    const int first = Row("BuffSustain", "durationFrame=0 {0}", columns),
              second = Lasting("BuffSustain", "{0}", columns);
    const std::function<void()> walks[] = {[&] { Step(); }, [&] { foe->DispelAll(); }};
    for (const auto& walk : walks) {
        for (const int id : {second, first}) Give(id);
        walk();
        EXPECT_TRUE(buffs().GetBuffLink().WithEnded().empty());
        Step();
        // An empty container is not enough: the factory must have no buff left in use, or one was
        // dropped without being recycled.
        EXPECT_EQ(Peers().buffFactory->productList().count, 0);
    }
    EXPECT_EQ(errors, "");
}

TEST_F(BuffContainer, ScriptsMakeReadAndDispelBuffs) {
    const int shield = Lasting("BuffShield", "source=FixedValue skillRateFactorSN=4 level=2 levelMax=2");
    // The ids become Lua globals in a script of their own, so the raw script below needs no
    // formatting.
    RunLua(Format("heroId, shieldId = {0}, {1}", hero->ca().id, shield));
    // Dispel takes the name of an effect or the id of a record. The shield holds 4 a level, so
    // 80000 at level 2. The first dispel leaves one level, which is why the second asks for 9 and
    // gets 1.
    RunLua(R"(
        local bus = Game.CBus.Instance
        local hero = bus:GetManager("UnitManager"):GetSpecifiedUnit(heroId)
        local buff = bus:GetFactory("BuffFactory"):Produce(shieldId, hero, nil, nil, hero, Game.PointSN(0, 0, 0), false, 0, -1)
        assert(hero.buffSystem:AddBuff(buff) == 0)
        assert(buff.target == hero and buff.effectType == "Shield" and buff.seValue_SN == 80000)
        assert(#hero.buffSystem:GetSpecialLink("Shield") == 1)
        assert(hero.buffSystem:Dispel("Shield", 1, false) == 1 and hero.buffSystem:Dispel(shieldId, 9, false) == 1)
        assert(buff.IsEnd))");
    EXPECT_EQ(errors, "");
}

TEST_F(BuffContainer, MistakesInTheTableGiveOneLineThatNamesTheRecord) {
    const int selfish = Row("BuffTree"), forked = Row("BuffTree");
    const int typeless = Lasting("BuffSustain", "buffTypeFO=13099999"), astray = Points(1);
    Set(selfish, "treeRoot=[{0}; {1}; end; end]", Points(1), selfish);
    // The tree branches into itself, so a bound on the depth alone would still leave far too many
    // runs to finish.
    Set(forked, "treeRoot=[{0}; {0}; end; {0}; end; end]", forked);
    struct Case {
        const char* name;
        std::int32_t buffId;
        BuffCarrier* target;
        std::int32_t named;
    };
    const Case cases[] = {
        {"missing buff", Row("BuffTree", "treeRoot=[10499999; end]"), foe, 10499999},
        {"a unit in place of a buff", hero->ca().id, foe, hero->ca().id},
        {"missing buff type", typeless, foe, typeless},
        {"damage to a team", astray, &team(), astray},
        {"a tree in itself", selfish, foe, selfish},
        {"a tree that is in itself three times", forked, foe, forked},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        errors.clear();
        // Each mistake is made twice, and the count below still wants a single line.
        for (int repeat = 0; repeat < 2; ++repeat) Cast(c.buffId, *hero, *c.target);
        Step();
        EXPECT_THAT(errors, testing::HasSubstr(std::to_string(c.named)));
        EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << errors;
    }
    // Only the tree that holds itself has hurt the foe: 63 hits of 1 point in each of its two
    // casts, before the nesting was stopped.
    EXPECT_EQ(Hp(*foe), 1000 - 2 * 63);
    EXPECT_EQ(Lost(Points(5)), 5) << "the battle goes on";
}

TEST_F(BuffContainer, ScriptsDispelTheBuffsOfEveryCarrier) {
    const int mark = Lasting("BuffSustain", "level=2 levelMax=2");
    Take(mark), Cast(mark, *hero, team()), Cast(mark, *hero, *Peers().weather);
    RunLua(Format("mark = {0}", mark));
    // ipairs stops at the first nil, so without the assert around the role a missing unit would
    // end the loop at once and nothing would be checked.
    RunLua(R"(
        local team = Game.CBus.Instance:GetManager("BattleControlManager"):GetTeamData(1)
        for _, carrier in ipairs({assert(team.roleList[1]), team, Game.CBus.Instance:GetManager("WeatherManager")}) do
            assert(carrier:Dispel(mark, 1, false) == 1 and carrier.buffSystem:GetBuffLevel(mark) == 1)
            assert(carrier:DispelAll() == 1)
        end)");
}

}  // namespace
}  // namespace rail::battle
