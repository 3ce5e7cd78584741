local View = require "UIBagHint/UIBagHintView"
local DataModel = require "UIBagHint/UIBagHintDataModel"
local ViewFunction = require "UIBagHint/UIBagHintViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        View.Txt_Hint:SetText(require("UIBag/UIBagDataModel").ItemIn(tonumber(initParams)).des)
    end,
}
return {Luabehaviour, View, ViewFunction}
