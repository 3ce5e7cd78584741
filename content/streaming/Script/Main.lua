-- The first script of the game. It returns "1" once it has loaded.
require("BattleFormula")
require("CharacterUtil")
require("CommonTips")
require("GuideOrderController")
require("HomeUpdateHandler")
require("Net")
require("PayHelper")
require("PlayerData")
require("PosClickHandler")
require("Train")
require("WorldMap")
require("UIAutoBattle")
require("Sample/Tour")

LuaUpdate = {
    Update = function()
        Tour.Step()
    end,
}

return "1"
