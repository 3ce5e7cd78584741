local View = require "UIObstacle/UIObstacleView"
local ViewFunction = require "UIObstacle/UIObstacleViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        local obstacle = Game.CBus.Instance:GetCA(tonumber(initParams)).name
        View.Txt_Hint:SetText(("There is %s on the rails. It is an ambush!"):format(obstacle))
    end,
}
return {Luabehaviour, View, ViewFunction}
