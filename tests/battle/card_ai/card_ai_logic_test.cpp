/*
 * Tests of the card AI's logic rows, run directly, from a target script, from a sensor and from a
 * condition. GetUnits fills the control's rtUnitList, the filters narrow that same list, and the
 * GetResult pickers read it and write a position to the core's blackboard as TX and TZ. The list
 * outlives the product that filled it, so an Apply works on what the one before it left, and units
 * must be collected before they are filtered or picked.
 */
#include <gmock/gmock.h>

#include <map>

#include "battle/card_ai/card_ai_condition.h"
#include "battle/card_ai/card_ai_logic_base.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "tests/battle/card_ai/card_ai_table.h"
#include "tests/battle/thrown.h"

namespace rail::battle {
namespace {

// The hero h is at 0 and an ally a at -2. Of the enemies f, the hero's target, is at 5, and x, y at -6 and 6.
class CardAILogicTest : public CardAITable {
protected:
    CardAILogicTest() {
        letters[&AddUnit(1, -2)] = 'a';
        // x and y tie in Atk, in distance from the hero and in roleIndex, so a choice between them
        // shows which end of the list wins.
        Unit &x = AddUnit(2, -6, "atk_SN=20"), &y = AddUnit(2, 6, "atk_SN=20");
        x.roleIndex = y.roleIndex = 4;
        // Of the enemies x alone is now below half of its hit points, which the CurrentHp cases
        // depend on.
        x.property().SetAttributeBase(1000000, Attribute::CurrentHp, NumType::Number);
        letters[&x] = 'x';
        letters[&y] = 'y';
        // GetUnits takes its sides from this card's owner, the hero, so the card must be set
        // before the first Apply.
        core().currentCard = Put(Hand, "X").card();
    }

    // Runs one logic row by itself. An error goes to onError and its message comes back as the
    // value; with no callback it is thrown.
    static Value Apply(std::int32_t node, const Product::OnError& onError = {}) {
        return CBus::Instance().GetFactory("CardAILogicFactory")->Produce(node)->OnApply({}, {}, {}, {}, onError);
    }
    void Apply(const std::string& kind, const std::string& columns) {
        Apply(Row("CardAILogic" + kind, "{0}", columns));
    }
    std::int32_t Script(const std::string& lines) { return Row("RawGSLogic", "script='main:\n{0}\nret 0'", lines); }
    // Spells the list in its own order, so a comparison checks order as well as content. A unit
    // without an entry in letters makes at() throw.
    std::string Working() const {
        std::string text;
        for (const Unit* unit : control().rtUnitList) text += letters.at(unit);
        return text;
    }

    std::map<const Unit*, char> letters = {{hero, 'h'}, {foe, 'f'}};
};

TEST_F(CardAILogicTest, CollectsTheUnitsAroundTheCurrentCardsOwner) {
    // Allies come before enemies. EnemyExceptSelf leaves out f, the hero's target, whereas
    // ExceptSelf leaves out the hero.
    const std::pair<std::string, const char*> cases[] = {{"Self", "h"},
                                                         {"Ally", "ha"},
                                                         {"AllyExceptSelf", "a"},
                                                         {"Enemy", "fxy"},
                                                         {"EnemyExceptSelf", "xy"},
                                                         {"Every", "hafxy"},
                                                         {"ExceptSelf", "afxy"},
                                                         {"Leader", ""},
                                                         {"OnlyTeam2", "fxy"}};
    for (const auto& [targetType, units] : cases) {
        Apply("GetUnits", "targetType=" + targetType);
        EXPECT_EQ(Working(), units) << targetType;
    }
    // The last case left fxy in the list, so an empty result shows that GetUnits clears it even
    // without a current core.
    control().currentCore = nullptr;
    Apply("GetUnits", "targetType=Every");
    EXPECT_EQ(Working(), "");
}

TEST_F(CardAILogicTest, FiltersNarrowTheListAndTiesGoToTheLastUnit) {
    struct Case {
        const char *kind, *columns, *units;
    };
    // Atk is 10 for f and 20 for x and y, so Max ends in a tie and keeps the later one, y. Odd and
    // a Percent comparison of Atk leave the list as it was; Greater 99 would otherwise have
    // emptied it. Distance has no sign, so -6 and 6 both equal 6.
    const Case cases[] = {
        {"UnitFilterByAttribute", "attributeType=Atk condition=Greater number_SN=10", "xy"},
        {"UnitFilterByAttribute", "attributeType=Atk condition=Equal number_SN=10", "f"},
        {"UnitFilterByAttribute", "attributeType=Atk condition=Max", "y"},
        {"UnitFilterByAttribute", "attributeType=Atk condition=Odd", "fxy"},
        {"UnitFilterByAttribute", "attributeType=CurrentHp numberType=Percent condition=Less number_SN=0.5", "x"},
        {"UnitFilterByAttribute", "attributeType=Atk numberType=Percent condition=Greater number_SN=99", "fxy"},
        {"UnitFilterByAttribute", "attributeType=Atk numberType=Percent condition=Min", "fxy"},
        {"UnitFilterByDistance", "condition=Less number_SN=6", "f"},
        {"UnitFilterByDistance", "condition=Equal number_SN=6", "xy"},
        {"UnitFilterByDistance", "condition=Max", "y"},
        {"UnitFilterByDistance", "condition=Min", "f"},
    };
    for (const Case& c : cases) {
        Apply("GetUnits", "targetType=Enemy");
        Apply(c.kind, c.columns);
        EXPECT_EQ(Working(), c.units) << c.kind << ' ' << c.columns;
    }
}

TEST_F(CardAILogicTest, PickersWriteTheirUnitsPlaceOrLeaveThePointAlone) {
    struct Case {
        const char *kind, *columns;
        std::int32_t roleIndex, x;
    };
    // A 7 in the last column means that nothing was written, as with a Percent pick by Atk or a
    // roleIndex that fits no collected unit. The roleIndex 4 fits x and y and takes the later, y
    // at 60000.
    const Case cases[] = {
        {"GetResultByAttribute", "attributeType=CurrentHp numberType=Percent condition=Min", 0, -60000},
        {"GetResultByAttribute", "attributeType=Atk condition=Max", 0, 60000},
        {"GetResultByAttribute", "attributeType=Atk numberType=Percent condition=Max", 0, 7},
        {"GetResultByDistance", "condition=Min", 0, 50000},
        {"GetResultByRoleIndex", "", 4, 60000},
        {"GetResultByRoleIndex", "", 3, 7},
        {"GetResultRandom", "", 0, 50000},
        {"GetResultRandom", "", 0, -60000},
    };
    // The draws are scaled to the three enemies: 2422 of 10000 gives index 0, f at 50000, and 5287
    // gives index 1, x at -60000. Had the empty list used up 2422, the first random case would
    // already give x.
    SRandom::Init(1);              // 2422, then 5287
    Apply("GetResultRandom", "");  // an empty list takes no draw
    Apply("GetUnits", "targetType=Enemy");
    for (const Case& c : cases) {
        core().SetBlackboard("TX", 7);
        core().currentActionValue = c.roleIndex;
        // The random picks must count as 0 too: they leave the draws that DrawsIn watches
        // untouched.
        EXPECT_EQ(DrawsIn([&] { Apply(c.kind, c.columns); }), 0);
        EXPECT_EQ(core().GetBlackboardValueByKey("TX"), c.x) << c.kind << ' ' << c.columns;
    }
    EXPECT_EQ(core().GetBlackboardValueByKey("TZ"), -30000);
}

TEST_F(CardAILogicTest, RulesAreAddedAgainEachTimeAndErrorsGoToTheCallback) {
    CardAIActionBase& action = *core().currentCard->aiActionList[0].action;
    // Applying the same row twice adds two entries that each give 10 while the owner is alive,
    // hence the 20.
    const std::int32_t adjust =
        Row("CardAIAddCommonAdjustWeight", "weightAdjustmentList=[{0} weight=10]", Condition("OwnerAlive"));
    Apply(adjust);
    Apply(adjust);
    core().HandleCommonAdjustWeight(action);
    EXPECT_EQ(action.weight, 20);
    // X is not the leader card, so this condition rules its action out and Think queues nothing.
    Apply(Row("CardAIAddCommonAvailableCondition", "conditionList=[{0}]", Condition("IsLeaderCard")));
    Think();
    EXPECT_EQ(team().QueuedOperationCount(), 0u);

    const std::int32_t broken = Row("CardAIAddCommonAvailableCondition", "conditionList=[96299999]");
    std::string reported;
    const Value returned = Apply(broken, [&](const Value&, const Exception& error) { reported = error.Message(); });
    EXPECT_THAT(reported, testing::HasSubstr("96299999"));
    EXPECT_EQ(returned.Text(), reported);
    EXPECT_EQ(Thrown([&] { Apply(broken); }), reported);
}

TEST_F(CardAILogicTest, TargetScriptWorksOnTheActionsOwnCardAndMayChangeARowsValues) {
    // pushProperty replaces number_SN for the row applied next. With its own 99 the filter would
    // drop all three enemies; 55000 stands for 5.5, so f at 5 goes while x and y at 6 stay, and x
    // wins with the lowest CurrentHp.
    const std::int32_t script =
        Script(Format(R"(
        applyProduction {0}
        pushProperty number_SN "55000"
        applyProduction {1}
        applyProduction {2})",
                      Row("CardAILogicGetUnits", "targetType=Enemy"),
                      Row("CardAILogicUnitFilterByDistance", "condition=Greater number_SN=99"),
                      Row("CardAILogicGetResultByAttribute", "attributeType=CurrentHp condition=Min")));
    const std::int32_t action = Row("CardAIActionUseCard", "findTargetGSId={0} isUseGSCoordinateOnly=true", script);
    Put(Hand, "Y", Format("cardAIActionList=[actionId={0} weight=9]", action));
    core().AddCommonActionEx(Row("CardAIActionDiscardBtn"), 1, -1);  // weighed last, and has no card
    Think();
    Step();
    EXPECT_EQ(Working(), "xy");
    EXPECT_EQ(replays().replay.operationLogList.at(0).team1.xSN, -60000);
    EXPECT_EQ(CBus::Instance().GetFactory("CardAILogicFactory")->ProductCount(), 0u);
}

TEST_F(CardAILogicTest, SensorRunsOncePerInterval) {
    const std::int32_t collect = Script(Format("applyProduction {0}", Row("CardAILogicGetUnits")));
    // The delay of 999 keeps actions from being weighed during the 90 calls. The sensor with
    // interval 0 names no logic and must not disturb the other.
    Install(Format("firstThinkDelay=999 cardAISensorList=[{0}; {1}]",
                   Row("CardAISensor", "interval=30 logicId={0}", collect), Row("CardAISensor", "interval=0")));
    std::vector<int> runs;
    for (int step = 1; step <= 90; ++step) {
        // GetUnits without a targetType empties the list, so foe is a marker that is still there
        // unless the sensor ran in this Think.
        control().rtUnitList = {foe};
        Think();
        if (Working().empty()) runs.push_back(step);
    }
    EXPECT_THAT(runs, testing::ElementsAre(30, 60, 90));
}

TEST_F(CardAILogicTest, ScriptConditionHoldsOnlyForTrueAndItsLogicGoesWithIt) {
    const auto asking = [&](std::int32_t logic) -> CardAICondition& {
        return CardAICondition::Produce(Condition("GS", Format("logicId={0}", logic)));
    };
    // The logic recycles itself after a run, yet the condition must hold again on the second call.
    CardAICondition& selfRecycling = asking(Row("PatternLogic", "pattern=2>1 autoRecycle=true"));
    EXPECT_TRUE(selfRecycling.Excute(core()));
    EXPECT_TRUE(selfRecycling.Excute(core()));
    EXPECT_FALSE(asking(Row("PatternLogic", "pattern=1")).Excute(core()));
    EXPECT_THAT(Thrown([&] { asking(60099999).Excute(core()); }), testing::HasSubstr("logicId"));
    EXPECT_THAT(Thrown([&] { asking(Script(Format("applyProduction {0}", useCard))).Excute(core()); }),
                testing::HasSubstr("当前GSCpu（CardAILogicCPU）没有对类型CardAIActionFactory的处理方式"));

    const FactoryBase& logics = *CBus::Instance().GetFactory("LogicFactory");
    // Both counts follow a step, so that they can be compared: adding the condition and clearing
    // it again must leave the number of live logics unchanged.
    Step();
    const std::int32_t liveLogics = logics.productList().count;
    core().AddCommonCardAvailableConditionEx(Condition("GS", Format("logicId={0}", Row("PatternLogic", "pattern=2<1"))),
                                             false, 0);
    Think();
    EXPECT_EQ(team().QueuedOperationCount(), 0u);
    core().ClearCommonCardAvailableConditionEx();
    Step();
    EXPECT_EQ(logics.productList().count, liveLogics);
}

}  // namespace
}  // namespace rail::battle
