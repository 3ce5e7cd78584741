local View = require "UITips/UITipsView"
local ViewFunction = require "UITips/UITipsViewFunction"
local Clock = Game.Engine.Time
local closesAt
local Luabehaviour = {
    deserialize = function(initParams)
        View.Txt_Hint:SetText(initParams)
        closesAt = Clock.time + 2
    end,
    update = function()
        if Clock.time > closesAt then View.self:CloseUI() end
    end,
}
return {Luabehaviour, View, ViewFunction}
