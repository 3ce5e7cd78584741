-- The first script of the game. It returns "1" once it has loaded.
require("BattleFormula")
require("CharacterUtil")
require("CommonTips")
require("HomeUpdateHandler")
require("Net")
require("PlayerData")
require("PosClickHandler")
require("Train")
require("UIAutoBattle")
require("Sample/Tour")

LuaUpdate = {
    Update = function(time, delta)
        Tour.Step(delta)
    end,
}

return "1"
