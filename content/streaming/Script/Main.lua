-- The game's first script. It returns "1" on success.
require("CommonTips")
require("PlayerData")
require("Sample/Tour")

LuaUpdate = {
    Update = function(time, delta)
        Tour.Step(delta)
    end,
}

return "1"
