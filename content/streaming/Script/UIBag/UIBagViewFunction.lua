local View = require "UIBag/UIBagView"
local DataModel = require "UIBag/UIBagDataModel"
local panels = Game.CBus.Instance:GetManager("UIManager")
local ViewFunction = {
    Bag_ScrollGrid_Items_SetGrid = function(element, elementIndex)
        element.Img_Icon:SetSprite(DataModel.IconOf(elementIndex))
        element.Txt_Name:SetText(DataModel.NameOf(elementIndex))
        element.Btn_Open:SetClickParam(tostring(elementIndex))
    end,
    Bag_ScrollGrid_Items_Group_Item_Btn_Open_Click = function(btn, str)
        panels:Open("UI/Bag/BagItem", str)
    end,
    Bag_Btn_Language_Click = function(btn, str)
        DataModel.SetLanguage(Game.GameSetting.Instance.currentTextLanguage == "zh" and "en" or "zh")
        View.Img_Title:SetSprite("") -- the same path wouldn't be loaded again
        View.Img_Title:SetSprite(DataModel.title)
        View.ScrollGrid_Items.grid.self:RefreshAllElement()
    end,
    Bag_Btn_Back_Click = function(btn, str)
        panels:GoBack()
    end,
}
return ViewFunction
