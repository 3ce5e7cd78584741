local View = require "UIBagItem/UIBagItemView"
local DataModel = require "UIBagItem/UIBagItemDataModel"
local ViewFunction = require "UIBagItem/UIBagItemViewFunction"
local Luabehaviour = {
    serialize = function()
        return tostring(DataModel.slot)
    end,
    deserialize = function(initParams)
        DataModel.slot = tonumber(initParams)
        View.Txt_Name:SetText(require("UIBag/UIBagDataModel").NameOf(DataModel.slot))
    end,
}
return {Luabehaviour, View, ViewFunction}
