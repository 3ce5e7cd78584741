local View = require "UICardDes/UICardDesView"
local Luabehaviour = {
    deserialize = function(initParams)
        local skill = Game.CBus.Instance:GetCA(tonumber(initParams:match('"id":(%d+)')))
        View.Txt_Name:SetText(skill.name)
        View.Txt_Des:SetText(initParams:match('"cardDes":"(.-)"'))
    end,
}
return {Luabehaviour, View}
