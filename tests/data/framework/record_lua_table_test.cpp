/*
 * Checks both ways in which record data reaches Lua. One test has a record build its whole table
 * and then evaluates small expressions on it; the other fills an empty table column by column
 * through setValueToLuaTable. Ask is the common probe: it publishes a table as the global "ca" and
 * returns the answer as text. The two ways number lists differently, from 1 in the first and from
 * 0 in the second.
 */
#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "records/buff_dot_ca.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

// Evaluates `expression` in Lua against the exported table.
std::string Ask(const Shared<engine::LuaTable>& ca, const std::string& expression) {
    // Each call overwrites the global "ca". Because of tostring, nil and booleans also come back
    // as text that can be compared.
    engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    scripts.Global()->Set("ca", ca);
    return std::string(scripts.DoString("return tostring(" + expression + ")").at(0).TextView());
}

TEST(RecordLuaTable, ReadsAsScriptsExpect) {
    Table buffs(tables::BuffFactory);
    const auto dot = buffs.Read<BuffDotCA>(
        "周期效果",
        "<baseEffect>NegativeEffect</baseEffect><overlayType>Unheard</overlayType><durationFrame>90</durationFrame>"
        "<baseValue_SN>25000</baseValue_SN><maxLevelBuffId>10400007</maxLevelBuffId>"
        "<dotEffectList><_item><buffId>10400001</buffId></_item><_item/></dotEffectList>");
    const Shared<engine::LuaTable> ca = dot->GenerateLuaTable(7);
    // The scaled column 25000 arrives divided by 10000, as 2.5. References become plain numbers,
    // and one that isn't set is -1, hence 10400007 + -1 = 10400006. The unknown overlay type has
    // no number, so its Int entry is nil.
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
    for (const auto& [expression, answer] : answers) EXPECT_EQ(Ask(ca, expression), answer) << expression;

    // The order of these three lines matters. The second GenerateLuaTable call ignores its 5 and
    // still yields 7; after the uncached call, the next GenerateLuaTable takes its new id, 9.
    EXPECT_EQ(Ask(dot->GenerateLuaTable(5), "ca.id"), "7") << "kept from the first time";
    EXPECT_EQ(Ask(dot->GenerateLuaTableNotCache(5), "ca.id"), "5");
    EXPECT_EQ(Ask(dot->GenerateLuaTable(9), "ca.id"), "9");
}

TEST(RecordLuaTable, ScriptsFillInOneColumn) {
    Table buffs(tables::BuffFactory);
    engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    const Shared<engine::LuaTable> ca = scripts.NewTable();
    // The method is called by its registered name, with the column's description looked up in the
    // kind.
    const auto set = [&](std::string_view column, const Value& value) {
        const Value pro = buffs.GetMod("周期效果")->GetPrimaryPropertyVO(column);
        ClassRegistry::Get()
            .Get("R.FactoryBase")
            .Call(&buffs, "setValueToLuaTable", std::vector<Value>{ca, pro, value});
    };
    FactoryOrder order;
    order.id = 7;
    set("maxLevelBuffId", Convert<FactoryOrder>::Box(order));
    set("durationFrame", 90);
    set("dotEffectList", MakeShared<ValueList>(std::vector<Value>{scripts.NewTable(), scripts.NewTable()}));
    EXPECT_EQ(Ask(ca, "ca.maxLevelBuffId .. ' ' .. ca.durationFrame"), "7 90");
    // Two items occupy the indices 0 and 1, so index 2 is nil.
    EXPECT_EQ(Ask(ca, "type(ca.dotEffectList[0]) .. type(ca.dotEffectList[1]) .. type(ca.dotEffectList[2])"),
              "tabletablenil");
}

}  // namespace
}  // namespace rail
