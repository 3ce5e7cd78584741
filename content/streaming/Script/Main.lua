-- The first script of the game. It answers "1" when all is well.
require("BattleFormula")
require("CommonTips")
require("PlayerData")
require("Sample/Tour")

LuaUpdate = {
    Update = function(time, delta)
        Tour.Step(delta)
    end,
}

return "1"
