local View = require "UIBag/UIBagView"
local DataModel = require "UIBag/UIBagDataModel"
local ViewFunction = require "UIBag/UIBagViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        View.Img_Title:SetSprite(DataModel.title)
        View.Btn_Language.gameObject:SetActive(DataModel.HasEnglish())
        local grid = View.ScrollGrid_Items.grid.self
        grid:SetDataCount(DataModel.slotCount)
        grid:RefreshAllElement()
    end,
}
return {Luabehaviour, View, ViewFunction}
