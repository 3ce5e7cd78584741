/*
 * Checks that Lua functions can stand in for C++ operations, chosen by class and method name, and
 * that the C++ bodies run again once their slots are filled with nil. The sample game is started
 * first, because the script needs the running Lua environment and the test needs the loaded data.
 * The global `patches` table survives the first script, so the second one can walk the same names.
 */
#include <gtest/gtest.h>

#include "app/start/entrance.h"
#include "battle/skills/skill_factory.h"
#include "core/settings/game_setting.h"
#include "data/manager/data_manager.h"
#include "engine/lua/environment.h"
#include "tests/core/started_game.h"

namespace rail {
namespace {

TEST(LuaPatches, ReplaceAnOperationUntilRemoved) {
    StartedGame game;
    const CBus& bus = game.Start();
    auto& data = bus.Get<DataManager>();
    auto& skills = dynamic_cast<SkillFactory&>(*bus.GetFactory("SkillFactory"));
    std::int32_t& width = GameSetting::Instance().sceneWidth;
    const std::int32_t screenWidth = width;

    bus.luaEnv().DoString(R"(
        patches = {
            DataManager = {GetCardDes = function(self, id) return 'card ' .. id end},
            SkillFactory = {GetSkillDes = function(self, id) return self.nameCN .. id end},
            Entrance = {Resize = function() end},
        }
        for class, operations in pairs(patches) do
            for name, replacement in pairs(operations) do Game.HotPatch.FillSlot(class, name, replacement) end
        end
    )");
    // A value that no window has: it stays while the empty patch replaces Resize, and the C++ body
    // overwrites it after the removal.
    width = -1;
    Entrance::Instance()->Resize();
    EXPECT_EQ(width, -1);
    EXPECT_EQ(data.GetCardDes(7), "card 7");
    EXPECT_EQ(skills.GetSkillDes(7), skills.nameCN.Str() + "7");

    bus.luaEnv().DoString(R"(
        for class, operations in pairs(patches) do
            for name in pairs(operations) do Game.HotPatch.FillSlot(class, name, nil) end
        end
    )");
    Entrance::Instance()->Resize();
    EXPECT_EQ(width, screenWidth);
    EXPECT_THROW(data.GetCardDes(7), Exception) << "there is no such card";
    EXPECT_THROW(skills.GetSkillDes(7), Exception);
}

}  // namespace
}  // namespace rail
