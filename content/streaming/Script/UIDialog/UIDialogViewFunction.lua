local Player = require "UIDialog/StoryPlayer"
local ViewFunction = {
    Dialog_Btn_Next_Click = function() Player.Answer(0) end,
    Dialog_Btn_Option1_Click = function() Player.Answer(1) end,
    Dialog_Btn_Option2_Click = function() Player.Answer(2) end,
    Dialog_Btn_Option3_Click = function() Player.Answer(3) end,
}
return ViewFunction
