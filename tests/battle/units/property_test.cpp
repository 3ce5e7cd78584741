/*
 * Checks how a unit's attributes are stored, combined and limited. A `PropertyUnit` holds the
 * layers of one attribute and computes its value; a `Property` maps names to such units and adds
 * the rules between attributes, along with skill parameters and skill levels. Amounts are integers
 * in which 10000 stands for 1 or for 100 %. The tests go from names and single units to whole
 * properties, then to limits read from a battle config, and end with skill data and cloning.
 */
#include "battle/units/property.h"

#include <gtest/gtest.h>

#include <map>

#include "base/registry/class_registry.h"
#include "battle/flow/safe_math.h"
#include "data/framework/describe_records.h"
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/battle_config_ca.h"
#include "records/skill_base_ca.h"
#include "records/skill_param_fvo.h"

namespace rail {
namespace {

using Unit = Enum_Unit::AttributeType;
using Layer = Enum_Unit::AttributeNumType;

TEST(AttributeName, KnownNamesMatchTheirStrings) {
    EXPECT_EQ(AttributeName("HpMax"), Unit::HpMax);
    EXPECT_EQ(AttributeName("OriginalHp"), Unit::OriginalHp);
    EXPECT_EQ(AttributeName("MaxCost"), Enum_Unit::TeamAttritebuteType::MaxCost);
    EXPECT_EQ(AttributeName("SkillLv"), Enum_Cards::CardPropertyType::SkillLv);
    // Names compare by their text, so one attribute can be named through different enumerations.
    // Case counts, and an unknown name keeps its own spelling.
    EXPECT_EQ(AttributeName(Enum_Unit::TeamAttritebuteType::CostRestore), Unit::CostRestore);
    EXPECT_EQ(AttributeName("hpMax").Text(), "hpMax");
    EXPECT_NE(AttributeName("hpMax"), Unit::HpMax);
}

TEST(PropertyUnit, ValueCombinesAllLayers) {
    struct Case {
        Unit type;
        std::int64_t number, percent, percentDown, multiplier, value;
    };
    // The value is number * (1 + percent) * (1 - percentDown) * multiplier. The first case gives
    // 1000000 * 1.5 * 0.8 = 1200000; adding the percentages first would give 1300000. Fractions
    // are cut towards zero: 15001.5 becomes 15001 and -22.5 becomes -22. `Luck` may go negative,
    // while `Atk` stops at 10000 even when it is lowered by 120 %, and `BodyScale` stays between
    // 5000 and 15000.
    constexpr Case cases[] = {
        {.type = Unit::Luck,
         .number = 1000000,
         .percent = 5000,
         .percentDown = 2000,
         .multiplier = 10000,
         .value = 1200000},
        {.type = Unit::Luck, .number = 10001, .percent = 5000, .percentDown = 0, .multiplier = 10000, .value = 15001},
        {.type = Unit::Luck, .number = -15, .percent = 5000, .percentDown = 0, .multiplier = 10000, .value = -22},
        {.type = Unit::Luck, .number = 20000, .percent = 0, .percentDown = 0, .multiplier = 5000, .value = 10000},
        {.type = Unit::Atk, .number = 500000, .percent = 0, .percentDown = 12000, .multiplier = 10000, .value = 10000},
        {.type = Unit::BodyScale, .number = 20000, .percent = 0, .percentDown = 0, .multiplier = 10000, .value = 15000},
        {.type = Unit::BodyScale, .number = 1000, .percent = 0, .percentDown = 0, .multiplier = 10000, .value = 5000},
    };
    for (const Case& c : cases) {
        PropertyUnit unit(c.type);
        unit.AddValue(c.number, Layer::Number);
        unit.AddValue(c.percent, Layer::Percent);
        unit.AddValue(c.percentDown, Layer::PercentDown);
        // Adding to the multiplier layer multiplies it. It starts at 10000, so 10000 changes
        // nothing and 5000 halves it.
        unit.AddValue(c.multiplier, Layer::Multiplier);
        EXPECT_EQ(unit.GetValueSN(), c.value) << &c - cases;
    }
}

TEST(PropertyUnit, ReportsChangesSinceTheLastRead) {
    PropertyUnit unit(Unit::Cri);
    EXPECT_FALSE(unit.AddValue(0, Layer::Number));
    // None of the first three calls changes the value: adding 0, multiplying by 1, and naming a
    // layer that doesn't exist.
    EXPECT_FALSE(unit.AddValue(10000, Layer::Multiplier));
    EXPECT_FALSE(unit.AddValue(5, static_cast<Layer>(9)));
    EXPECT_TRUE(unit.AddValue(500, Layer::Number, 300));
    // `ReadValueSN` leaves the change marked as unread, but `GetValueSN` clears the mark. That is
    // why the next call still reports a change although the sum stays at the bound of 300, and the
    // one after `GetValueSN` doesn't.
    EXPECT_EQ(unit.ReadValueSN(), 300);
    EXPECT_TRUE(unit.AddValue(500, Layer::Number, 300)) << "still from before";
    EXPECT_EQ(unit.GetValueSN(), 300);
    EXPECT_FALSE(unit.AddValue(500, Layer::Number, 300));
    EXPECT_FALSE(unit.SetValue(300, Layer::Number, 100)) << "already the number asked for, though out of bounds";
    // The upper bound comes before the lower one in the arguments. 900 is first cut to 400 and
    // then raised to 500.
    EXPECT_TRUE(unit.SetValue(900, Layer::Number, 400, 500));
    EXPECT_EQ(unit.GetValueSN(), 500) << "the lower bound wins";
}

TEST(Property, InitiallyHasOnlyMultipliers) {
    Property property;
    property.SetAttributeBase(50000, "Anything", Layer::Number);
    property.SetSkillParamSN(-1, "A", 5);
    property.SetSkillLv(4, 5, 6);
    // Throws away what was set before and puts back the eight multipliers at 10000, since a
    // multiplier that began at 0 would wipe out whatever it is applied to. Skill levels return to
    // 1.
    property.InitParams();
    EXPECT_EQ(property.GetValueSN("Anything"), 0);
    EXPECT_EQ(property.GetValueSN(Unit::GetHealMultiplier), 10000);
    EXPECT_EQ(property.propertyDic().Size(), 8u);
    EXPECT_EQ(property.propertyDic().begin()->type, Unit::MakeDamageMultiplier);
    EXPECT_EQ(property.GetSkillParam(-1), nullptr);
    EXPECT_EQ(property.GetSkillLv(2), 1);
}

TEST(Property, OnlyBaseAttributesHavePercentages) {
    Property property;
    // `Cri` has no percent layer, so its 5000 is added to the number: (20000 + 5000) * 2 = 50000.
    // For `Def` it is a real percentage: 20000 * 1.5 * 2 = 60000.
    for (Unit type : {Unit::Cri, Unit::Def}) {
        property.SetAttributeBase(20000, type, Layer::Number);
        property.AddAttributeBase(5000, type, Layer::Percent, false);
        property.AddAttributeBase(20000, type, Layer::Multiplier, false);
    }
    EXPECT_EQ(property.GetValueSN(Unit::Cri), 50000);
    EXPECT_EQ(property.GetValueSN(Unit::Def), 60000);
}

TEST(Property, MultipliersCompound) {
    Property property;
    property.InitParams();
    // Although the amount is given for the number layer, this attribute multiplies it in. Taking a
    // factor back by its reciprocal isn't exact: 15000 * 6666 / 10000 = 9999.
    const auto add = [&](std::int64_t factor) {
        property.AddAttributeBase(factor, Unit::MakeDamageMultiplier, Layer::Number, false);
        return property.GetValueSN(Unit::MakeDamageMultiplier);
    };
    EXPECT_EQ(add(15000), 15000);
    EXPECT_EQ(add(6666), 9999) << "undone up to truncation";
}

TEST(Property, KeepsItsHpPercentageWhenMaxHpChanges) {
    Property property;
    property.SetAttributeBase(1000000, Unit::HpMax, Layer::Number);
    property.SetAttributeBase(500000, Unit::CurrentHp, Layer::Number);
    // The maximum doubles to 2000000, so the current 500000 doubles as well and stays at half.
    property.AddAttributeBase(1000000, Unit::HpMax, Layer::Number, false);
    EXPECT_EQ(property.GetValueSN(Unit::CurrentHp), 1000000);
    EXPECT_EQ(property.GetLoseHP(), 1000000);

    // The maximum falls back to 1000000 and the current value follows. The half that `PercentDown`
    // takes away is also what `GetBanHealPercentSN` reports.
    property.AddAttributeBase(5000, Unit::HpMax, Layer::PercentDown, false);
    EXPECT_EQ(property.GetValueSN(Unit::CurrentHp), 500000);
    EXPECT_EQ(property.GetHpPercentSN(), 5000);
    EXPECT_EQ(property.GetBanHealPercentSN(), 5000);

    // Anything below 10000 is less than one whole hit point and counts as dead. Scaling it with
    // the maximum would otherwise bring the unit back.
    property.SetAttributeBase(9999, Unit::CurrentHp, Layer::Number);
    property.AddAttributeBase(1000000, Unit::HpMax, Layer::Number, false);
    EXPECT_EQ(property.GetValueSN(Unit::CurrentHp), 0) << "dead before, dead after";
}

TEST(Property, PowerScalesWithFullHitPoints) {
    Property property;
    property.SetAttributeBase(1000000, Unit::HpMax, Layer::Number);
    property.SetAttributeBase(300000, Unit::CurrentHp, Layer::Number);
    property.SetAttributeBase(20000, Unit::Atk, Layer::Number);
    // The first factor goes to the attack and the third to the hit points. The unit ends at its
    // full 2000000 and not at 30 % of it. An attribute that isn't there is not created by the
    // scaling.
    property.SetPowerRate(15000, 10000, 20000);
    EXPECT_EQ(property.GetValueSN(Unit::HpMax), 2000000);
    EXPECT_EQ(property.GetValueSN(Unit::CurrentHp), 2000000);
    EXPECT_EQ(property.GetValueSN(Unit::Atk), 30000);
    EXPECT_FALSE(property.ContainValueType(Unit::Def));
}

// Gives a property a battle config with limits. `config` is declared first because `property`
// keeps its address, and the limits are filled in after that, so they must be looked up when they
// are needed.
class LimitedProperty : public testing::Test {
protected:
    LimitedProperty() {
        const Shared<RecordArray> rows = MakeShared<RecordArray>(BattleConfigAttCtrlFVO::recordClass, 4);
        // A lower limit of 0 means that the row has none. The order of the rows matters: the first
        // two are for the same layer, and the later one with 3000 replaces the 100.
        const auto set = [&](std::size_t i, Unit name, Layer type, std::int64_t max, std::int64_t min = 0) {
            auto& row = static_cast<BattleConfigAttCtrlFVO&>(*rows->Item(i));
            row.name = name;
            row.type = type;
            row.isUseMax = true;
            row.numMax = max;
            row.isUseMin = min != 0;
            row.numMin = min;
        };
        set(0, Unit::Atk, Layer::Percent, 100);
        set(1, Unit::Atk, Layer::Percent, 3000);
        set(2, Unit::Cri, Layer::Number, 8000);
        set(3, Unit::Def, Layer::Multiplier, 20000, 5000);
        config.attCtrlList = RecordList<BattleConfigAttCtrlFVO>(rows);
        config.handCardNumMaxFinal = 12;
    }

    BattleConfigCA config;
    Property property{&config};
};

TEST_F(LimitedProperty, LayersKeepTheConfiguredLimitsWhenAsked) {
    struct Case {
        const char* name;
        Unit type;
        Layer layer;
        bool isLimited;
        std::int64_t value;
    };
    // 9000 is cut to 3000 in the first case, giving 100000 * 1.3. The limit belongs to one layer
    // and applies on request, so the next two cases keep the full amount. `Cri` has its
    // percentages added to the number, so the `Number` row cuts 109000 down to 8000.
    constexpr Case cases[] = {
        {.name = "the last row counts", .type = Unit::Atk, .layer = Layer::Percent, .isLimited = true, .value = 130000},
        {.name = "another layer", .type = Unit::Atk, .layer = Layer::Number, .isLimited = true, .value = 109000},
        {.name = "not asked", .type = Unit::Atk, .layer = Layer::Percent, .isLimited = false, .value = 190000},
        {.name = "by its Number row", .type = Unit::Cri, .layer = Layer::Percent, .isLimited = true, .value = 8000},
        {.name = "no row", .type = Unit::Luck, .layer = Layer::Number, .isLimited = true, .value = 109000},
    };
    for (const Case& c : cases) {
        property.InitParams();
        property.SetAttributeBase(100000, c.type, Layer::Number);
        property.AddAttributeBase(9000, c.type, c.layer, c.isLimited);
        EXPECT_EQ(property.GetValueSN(c.type), c.value) << c.name;
    }
}

TEST_F(LimitedProperty, WhatEndsLeavesTheLayerAsIfItHadNeverCome) {
    enum Limit { Free, Limited };
    struct Change {
        std::int64_t amount;
        Limit limit;
        int times;  // negative: taken back
        std::int64_t layer;
    };
    struct Case {
        const char* name;
        Unit type;
        Layer layer;
        std::int64_t own;
        std::vector<Change> changes;  // each amount is another buff's
    };
    // The results fit an own value that is kept apart, with the remaining changes replayed over it
    // in the order they came. A limited change cuts the running total, a free one adds to it
    // uncut: 10000 limited gives 3000, then 1000 free gives 4000. In the reverse order the total
    // of 11000 is cut to 3000. Multipliers follow the same rule: a factor of 0 is raised to 5000
    // and times 3 is 15000; without the 0 it is 30000, cut to 20000.
    const Case cases[] = {
        {"a card at the limit",
         Unit::Atk,
         Layer::Percent,
         0,
         {{10000, Limited, 1, 3000}, {1000, Free, 1, 4000}, {1000, Free, -1, 3000}, {10000, Limited, -1, 0}}},
        {"a card that a limited buff outlasts",
         Unit::Atk,
         Layer::Percent,
         0,
         {{1000, Free, 1, 1000}, {10000, Limited, 1, 3000}, {1000, Free, -1, 3000}, {10000, Limited, -1, 0}}},
        {"a weakened unit's short buff",
         Unit::Atk,
         Layer::Percent,
         0,
         {{10000, Limited, 1, 3000}, {-2000, Limited, 1, 1000}, {500, Limited, 1, 1500}, {500, Limited, -1, 1000}}},
        {"a unit that is better than the limit",
         Unit::Atk,
         Layer::Percent,
         8000,
         {{1000, Limited, 2, 3000}, {1000, Limited, -1, 3000}, {1000, Limited, -1, 8000}}},
        {"a factor of 0",
         Unit::Def,
         Layer::Multiplier,
         10000,
         {{0, Limited, 1, 5000}, {30000, Limited, 1, 15000}, {0, Limited, -1, 20000}, {30000, Limited, -1, 10000}}},
    };
    for (const Case& c : cases) {
        property.InitParams();
        property.SetAttributeBase(c.own, c.type, c.layer);
        std::map<std::int64_t, Object> buffs;
        for (const Change& change : c.changes) {
            // The last argument tells whose change it is. The map creates one object per amount
            // and keeps it in place, so taking an amount back names the same buff that brought it.
            property.ChangeAttribute(
                {.amount_SN = change.amount, .type = c.type, .numType = c.layer, .isLimited = change.limit == Limited},
                change.times, buffs[change.amount]);
            EXPECT_EQ(property.propertyDic().Find(c.type)->LayerSN(c.layer), change.layer)
                << c.name << ", change " << &change - c.changes.data();
        }
    }
}

TEST_F(LimitedProperty, HandSizeIsCappedByTheConfig) {
    property.SetAttributeBase(500000, "HandCardMax", Layer::Number);
    // The config holds a plain count, so 12 cards are 120000 here. This limit holds without being
    // asked for.
    EXPECT_EQ(property.GetValueSN("HandCardMax"), 120000);
}

TEST(Property, EnergyIsOutOfAHundredAndMore) {
    Property property;
    property.SetAttributeBase(500000, Unit::Energy, Layer::Number);
    // 50 out of 100 is 5000. The extra maximum adds another 100, and 50 out of 200 is 2500.
    EXPECT_EQ(property.GetEnergyPercentSN(), 5000);
    property.SetAttributeBase(1000000, Unit::ExMaxEnergy, Layer::Number);
    EXPECT_EQ(property.GetEnergyPercentSN(), 2500);
}

TEST(Property, SkillParametersAddUpByTag) {
    Property property;  // ids below 1 have no record
    property.AddSkillParamSN(-1, "A", 500);
    property.AddSkillParamSN(-1, "A", 20);
    property.AddSkillParamSN(-1, "B", 1);
    // Setting replaces the 1 instead of adding to it. Unknown tags and unknown skills read as 0.
    property.SetSkillParamSN(-1, "B", 30);
    EXPECT_EQ(property.GetSkillParam(-1, "A"), 520);
    EXPECT_EQ(property.GetSkillParam(-1, "B"), 30);
    EXPECT_EQ(property.GetSkillParam(-1, "C"), 0);
    EXPECT_EQ(property.GetSkillParam(-2, "A"), 0);
}

TEST(Property, SkillRecordsAreLoadedOnceAtTheirLevel) {
    SkillBaseCA skill;
    skill.id = 7;
    const Shared<RecordArray> levels = MakeShared<RecordArray>(SkillParamFVO::recordClass, 2);
    static_cast<SkillParamFVO&>(*levels->Item(0)).skillRateA_SN = 100;
    static_cast<SkillParamFVO&>(*levels->Item(1)).skillRateA_SN = 200;
    skill.skillParamList = RecordList<SkillParamFVO>(levels);

    Property property;
    property.AddSkillParamSN(7, "A", 5);
    // Levels count from 1, so level 2 is the second record, and its 200 is added to the 5 already
    // there. The record is then marked as loaded, and the call for level 1 changes nothing. A rate
    // that the record leaves unset gets no entry.
    property.AddSkillParamSN(skill, 2);
    property.SetSkillParamSN(skill, 1);
    EXPECT_EQ(property.GetSkillParam(7, "A"), 205);
    EXPECT_FALSE(property.GetSkillParam(7)->Contains("B"));

    property.ClearAllSkillParam();
    // Clearing also forgets that the skill was loaded, or this call would be skipped for that
    // reason and not for its missing level.
    property.SetSkillParamSN(skill, 3);
    EXPECT_EQ(property.GetSkillParam(7), nullptr) << "there is no such level";
}

TEST(Property, ClonesAttributesInOrder) {
    Property source;
    source.SetAttributeBase(5, "Z", Layer::Number);
    source.SetAttributeBase(6, Unit::Atk, Layer::Number);
    source.SetSkillLv(1, 2, 3);
    Property copy;
    copy.SetAttributeBase(9, "Old", Layer::Number);
    // Replaces the contents instead of merging them, so "Old" is gone, and keeps the order in
    // which the source got its attributes: "Z" comes before `Atk`.
    copy.Clone(source);
    ASSERT_EQ(copy.propertyDic().Size(), 2u);
    EXPECT_EQ(copy.propertyDic().begin()->type, "Z");
    EXPECT_EQ(copy.GetSkillLv(3), 3);
    EXPECT_FALSE(copy.ContainValueType("Old"));
}

}  // namespace
}  // namespace rail
