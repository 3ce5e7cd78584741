#include <gmock/gmock.h>

#include <map>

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
        Unit &x = AddUnit(2, -6, "atk_SN=20"), &y = AddUnit(2, 6, "atk_SN=20");
        x.roleIndex = y.roleIndex = 4;
        x.property().SetAttributeBase(1000000, Attribute::CurrentHp, NumType::Number);
        letters[&x] = 'x';
        letters[&y] = 'y';
        core().currentCard = Put(Hand, "X").card();
    }

    static Value Apply(std::int32_t node, const Product::OnError& onError = {}) {
        return CBus::Instance().GetFactory("CardAILogicFactory")->Produce(node)->OnApply({}, {}, {}, {}, onError);
    }
    void Apply(const std::string& kind, const std::string& columns) {
        Apply(Row("CardAILogic" + kind, "{0}", columns));
    }
    std::string Working() const {
        std::string text;
        for (const Unit* unit : control().rtUnitList) text += letters.at(unit);
        return text;
    }

    std::map<const Unit*, char> letters = {{hero, 'h'}, {foe, 'f'}};
};

TEST_F(CardAILogicTest, CollectsTheUnitsAroundTheCurrentCardsOwner) {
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
    control().currentCore = nullptr;
    Apply("GetUnits", "targetType=Every");
    EXPECT_EQ(Working(), "");
}

TEST_F(CardAILogicTest, FiltersNarrowTheListAndTiesGoToTheLastUnit) {
    struct Case {
        const char *kind, *columns, *units;
    };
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
    SRandom::Init(1);              // 2422, then 5287
    Apply("GetResultRandom", "");  // an empty list takes no draw
    Apply("GetUnits", "targetType=Enemy");
    for (const Case& c : cases) {
        core().SetBlackboard("TX", 7);
        core().currentActionValue = c.roleIndex;
        EXPECT_EQ(DrawsIn([&] { Apply(c.kind, c.columns); }), 0);
        EXPECT_EQ(core().GetBlackboardValueByKey("TX"), c.x) << c.kind << ' ' << c.columns;
    }
    EXPECT_EQ(core().GetBlackboardValueByKey("TZ"), -30000);
}

TEST_F(CardAILogicTest, RulesAreAddedAgainEachTimeAndErrorsGoToTheCallback) {
    CardAIActionBase& action = *core().currentCard->aiActionList[0].action;
    const std::int32_t adjust =
        Row("CardAIAddCommonAdjustWeight", "weightAdjustmentList=[{0} weight=10]", Condition("OwnerAlive"));
    Apply(adjust);
    Apply(adjust);
    core().HandleCommonAdjustWeight(action);
    EXPECT_EQ(action.weight, 20);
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

}  // namespace
}  // namespace rail::battle
