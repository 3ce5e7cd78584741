local Line = require "Sample/Line"
local panels = Game.CBus.Instance:GetManager("UIManager")
local ViewFunction = {
    Obstacle_Btn_Back_Click = function(btn, str)
        panels:CloseTip()
        Line.Leave()
    end,
    Obstacle_Btn_Fight_Click = function(btn, str)
        panels:CloseTip()
        Line.Fight()
    end,
}
return ViewFunction
