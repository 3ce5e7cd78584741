local View = require "UIFurnish/UIFurnishView"
local ViewFunction = require "UIFurnish/UIFurnishViewFunction"
local home = Game.CBus.Instance:GetManager("HomeManager")
local Luabehaviour = {
    deserialize = function(initParams)
        home:DesignMode()
    end,
    update = function()
        View.Btn_Remove.gameObject:SetActive(home.selectFurniture ~= nil)
        local room = home.lockRoomIndex -- negative once the player is done
        View.Btn_Done.gameObject:SetActive(room < 0 or not home:IsRoomTileError(room))
    end,
}
return {Luabehaviour, View, ViewFunction}
