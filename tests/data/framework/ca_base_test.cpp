/*
 * Sets the fields of a damage buff record by column name and reads them back. SetValue takes
 * values that already have a type, while SetValueCompatible starts from text and converts it to
 * the type of the column. Both tests also try names the record has no field for, which the two
 * methods treat differently.
 */
#include "data/framework/ca_base.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "records/buff_damage_ca.h"
#include "records/enum_buff.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

TEST(Record, FieldsAreReadAndSetByName) {
    Table buffs(tables::BuffFactory);
    const auto damage = buffs.Read<BuffDamageCA>("伤害", "<mod>伤害</mod>");

    damage->SetValue("skillRateFactorSN", std::int64_t{25000});
    // An enum column takes the name of the constant, and GetValue gives the name back, not the
    // number.
    damage->SetValue("type", "Fire");
    EXPECT_EQ(damage->skillRateFactorSN, 25000);
    EXPECT_EQ(damage->type, Enum_Buff::DamageType::Fire);
    EXPECT_EQ(damage->GetValue("type"), Value("Fire"));
    // Text that is no number throws, and the field keeps its old value 0.
    EXPECT_THROW(damage->SetValue("shakeDuration", "long"), Exception);
    EXPECT_EQ(damage->shakeDuration, 0);

    damage->SetValue("note", 1);
    damage->SetValue("note", 2);
    EXPECT_EQ(damage->GetValue("note"), Value(1)) << "the first value of an unknown name stays";
    EXPECT_TRUE(damage->GetValue("nothing").IsNull());
}

TEST(Record, SettingFromAStringUsesTheColumnType) {
    Table buffs(tables::BuffFactory);
    const auto damage = buffs.Read<BuffDamageCA>("伤害", "");
    struct Case {
        const char *column, *text;
        Value expected;
    };
    // The cases run in order on one record. The empty text for shakeDuration therefore has to turn
    // the 12 of the case before into 0, not just leave the field alone.
    const Case cases[] = {
        {"banCrit", "1", true},
        {"banCrit", "F", false},
        {"banCrit", "", false},
        {"shakeDuration", "12", 12},
        {"shakeDuration", "", 0},
        {"shakeXPerFrame", "0.5", 0.5},
        {"skillRateFactorSN", "15000", std::int64_t{15000}},
        {"customDataTag", "rage", "rage"},
    };
    for (const Case& c : cases) {
        damage->SetValueCompatible(c.column, c.text, true);
        EXPECT_EQ(damage->GetValue(c.column), c.expected) << c.column << " from \"" << c.text << '"';
    }
    // In a column that refers to another record, the text becomes the id of the reference.
    damage->SetValueCompatible("critAddBuff", "10400002", true);
    EXPECT_EQ(damage->critAddBuff.id, 10400002);

    // The last argument decides about unknown names: with false the call does nothing, and the
    // value isn't kept as SetValue would keep it. With true it throws an error that names the
    // record and the column.
    damage->SetValueCompatible("colour", "red", false);
    EXPECT_TRUE(damage->GetValue("colour").IsNull());
    try {
        damage->SetValueCompatible("colour", "red", true);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "正在修改[one(1)]不存在的属性[colour]，属性名称可能写错");
    }
}

}  // namespace
}  // namespace rail
