/*
 * Turns a record into a Lua table and checks what script expressions over it give. Ask puts the
 * table into the global "ca", runs the expression and returns its result as text. The answers
 * cover scaled numbers, enums, references, nested lists and unset fields.
 */
#include "data/framework/lua_record_table.h"

#include <gtest/gtest.h>

#include "engine/lua/environment.h"
#include "records/buff_dot_ca.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

class LuaRecordTable : public testing::Test {
protected:
    // What scripts get for `expression` over the record.
    std::string Ask(const CABase& record, const char* expression) {
        // The 7 is the id that scripts see in ca.id. Each call replaces the global, so no table
        // carries over.
        scripts.Global()->Set("ca", MakeLuaTable(scripts, record, 7));
        // With tostring, nil and false can be compared as text too.
        return std::string(scripts.DoString(Format("return tostring({0})", expression)).at(0).TextView());
    }
    engine::LuaEnvironment scripts;
};

TEST_F(LuaRecordTable, ReadsAsScriptsExpect) {
    Table buffs(tables::BuffFactory);
    const auto dot = buffs.Read<BuffDotCA>(
        "周期效果",
        "<baseEffect>NegativeEffect</baseEffect><overlayType>Unheard</overlayType><durationFrame>90</durationFrame>"
        "<baseValue_SN>25000</baseValue_SN><maxLevelBuffId>10400007</maxLevelBuffId>"
        "<dotEffectList><_item><buffId>10400001</buffId></_item><_item/></dotEffectList>");
    // A column ending in _SN is divided by 10000, so 25000 reads as 2.5. An enum name that isn't
    // known has no number, hence the nil. References read as plain ids and unset ones as -1, so
    // the sum is 10400007 - 1.
    const std::pair<const char*, const char*> answers[] = {
        {"ca.id", "7"},
        {"ca.idCN", "one"},
        {"ca.durationFrame", "90"},
        {"ca.isBindAction", "false"},
        {"ca.baseValue_SN", "2.5"},
        {"ca.baseEffect .. ca.baseEffectInt", "NegativeEffect2"},
        {"ca.overlayTypeInt", "nil"},
        {"ca.maxLevelBuffId", "10400007"},
        {"ca.maxLevelBuffId + ca.showLevelInfoId", "10400006"},
        {"#ca.dotEffectList", "2"},
        {"ca.dotEffectList[1].buffId", "10400001"},
        {"ca.dotEffectList[2].buffId", "-1"},
        {"ca.buffId", "nil"},
    };
    for (const auto& [expression, answer] : answers) EXPECT_EQ(Ask(*dot, expression), answer) << expression;
}

}  // namespace
}  // namespace rail
