// The sample game's BattleFormula.lua.

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "engine/lua/environment.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {
namespace {

// No battle is started; the fixture provides the Lua environment. Numbers are in ten-thousandths,
// so 200 times 1.5 gives 300, written 3000000. Damage tests for nil instead of truth, so that an
// argument of false is kept and not replaced by 10000.
TEST(SampleFormulas, GiveWholeNumbers) {
    BattleFixture battle;
    // The damage of 200 attack at a rate of 1.5, with some of the 21 arguments replaced.
    battle.RunLua(R"(
        function Damage(changes)
            local arguments = {2000000, 15000, [10] = 0, [18] = 0, [20] = false, [21] = false}
            for i = 1, 21 do
                if changes[i] ~= nil then arguments[i] = changes[i] elseif arguments[i] == nil then arguments[i] = 10000 end
            end
            return BattleFormula.CountDamage(table.unpack(arguments, 1, 21))
        end)");
    // Keys are argument positions. Bonuses of 0.2 and 0.3 add up to 1.5 times 300, or 450, while
    // two reductions by half leave a quarter, or 75. CountRealDamage drops the fraction of 5000.5.
    // The attack interval stays between 15 and 300, but may fall to 1 when the flag is true.
    const std::pair<const char*, const char*> cases[] = {
        {"Damage{}", "3000000"},
        {"Damage{[3] = 12000, [6] = 13000}", "4500000"},  // bonuses add up
        {"Damage{[12] = 5000, [15] = 5000}", "750000"},   // reductions multiply
        {"Damage{[12] = -5000}", "10000"},                // and leave one point
        {"Damage{[10] = 10000000}", "1500000"},
        {"Damage{[10] = 10000000, [19] = 30000}", "2250000"},
        {"Damage{[10] = 10000000, [21] = true, [18] = 2000}", "2400000"},
        {"Damage{[10] = 10000000, [3] = 20000, [20] = true}", "3000000"},
        {"Damage{[10] = 0, [19] = 0}", "3000000"},
        {"BattleFormula.CountRealDamage(10001, 5000)", "5000"},
        {"BattleFormula.CountHeal(1000000, 20000, 15000, 10000, 10000, 10000, 5000, 10000)", "-1500000"},
        {"BattleFormula.CountShield(1000000, 20000, 11000)", "2200000"},
        {"BattleFormula.CountDefPercent(2500000)", "2000"},
        {"BattleFormula.CountAtkSpeedInterval(1500000, false)", "40"},
        {"BattleFormula.CountAtkSpeedInterval(0, false)", "300"},
        {"BattleFormula.CountAtkSpeedInterval(999990000, false)", "15"},
        {"BattleFormula.CountAtkSpeedInterval(999990000, true)", "1"},
    };
    // Each call finds Damage because the fixture's script ran in this same Lua environment.
    for (const auto& [call, expected] : cases) {
        // A float would be written with ".0".
        EXPECT_EQ(CBus::Instance().luaEnv().DoString(Format("return tostring({0})", call)).at(0).Text(), expected)
            << call;
    }
}

}  // namespace
}  // namespace rail::battle
