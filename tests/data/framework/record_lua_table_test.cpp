#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "records/buff_dot_ca.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

// What scripts get for `expression` over the table.
std::string Ask(const Shared<engine::LuaTable>& ca, const std::string& expression) {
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
    const Shared<engine::LuaTable> ca = dot->GenerateLuaTable(7, false);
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

    EXPECT_EQ(Ask(dot->GenerateLuaTable(5, false), "ca.id"), "7") << "kept from the first time";
    EXPECT_EQ(Ask(dot->GenerateLuaTableNotCache(5), "ca.id"), "5");
    EXPECT_EQ(Ask(dot->GenerateLuaTable(9, false), "ca.id"), "9");
}

TEST(RecordLuaTable, ScriptsFillTablesColumnByColumn) {
    Table buffs(tables::BuffFactory);
    engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    const auto dot = buffs.Read<BuffDotCA>("周期效果", "<maxLevelBuffId>10400007</maxLevelBuffId>");
    scripts.Global()->Set("factory", &buffs);
    scripts.Global()->Set("record", dot.get());
    const Value answer = scripts
                             .DoString(R"(
        local made, columns = {}, {}
        for _, column in pairs(factory:GetMod("周期效果").propertyList) do columns[column.name] = column end
        local function fill(name, value) factory:setValueToLuaTable(made, columns[name], value) end
        fill("maxLevelBuffId", record.maxLevelBuffId)
        fill("durationFrame", 90)
        fill("dotEffectList", {{buffId = 1}, {buffId = 2}})
        return made.maxLevelBuffId .. " " .. made.durationFrame .. " " .. made.dotEffectList[0].buffId ..
               made.dotEffectList[1].buffId)")
                             .at(0);
    EXPECT_EQ(answer, Value("10400007 90 12"));
}

}  // namespace
}  // namespace rail
