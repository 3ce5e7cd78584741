local View = require "UIBagItem/UIBagItemView"
local DataModel = require "UIBagItem/UIBagItemDataModel"
local panels = Game.CBus.Instance:GetManager("UIManager")
local ViewFunction = {
    BagItem_Btn_Help_Click = function(btn, str)
        panels:Open("UI/Bag/BagHint", tostring(DataModel.slot))
    end,
    BagItem_Btn_Back_Click = function(btn, str)
        panels:GoBack()
    end,
}
return ViewFunction
