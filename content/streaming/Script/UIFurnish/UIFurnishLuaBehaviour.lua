local View = require "UIFurnish/UIFurnishView"
local ViewFunction = require "UIFurnish/UIFurnishViewFunction"
local home = Game.CBus.Instance:GetManager("HomeManager")
local Luabehaviour = {
    deserialize = function(initParams)
        home:DesignMode()
    end,
    update = function()
        View.Btn_Remove.gameObject:SetActive(home.selectFurniture ~= nil)
    end,
}
return {Luabehaviour, View, ViewFunction}
