local View = require "UIBagItem/UIBagItemView"
local DataModel = require "UIBagItem/UIBagItemDataModel"
local ViewFunction = require "UIBagItem/UIBagItemViewFunction"
local Luabehaviour = {
    serialize = function()
        return tostring(DataModel.slot)
    end,
    deserialize = function(initParams)
        DataModel.slot = tonumber(initParams)
        local bag = require("UIBag/UIBagDataModel")
        View.Img_Icon:SetSprite(bag.IconOf(DataModel.slot))
        View.Txt_Name:SetText(bag.NameOf(DataModel.slot))
    end,
}
return {Luabehaviour, View, ViewFunction}
