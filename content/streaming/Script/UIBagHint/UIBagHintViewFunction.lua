local View = require "UIBagHint/UIBagHintView"
local DataModel = require "UIBagHint/UIBagHintDataModel"
local panels = Game.CBus.Instance:GetManager("UIManager")
local ViewFunction = {
    BagHint_Btn_Close_Click = function(btn, str)
        panels:CloseTip()
    end,
}
return ViewFunction
