local View = require "UICardDes/UICardDesView"
local Luabehaviour = {
    deserialize = function(initParams)
        local skill = Game.CBus.Instance:GetCA(tonumber(initParams:match('"id":(%d+)')))
        View.Txt_Des:SetText(skill.name)
    end,
}
return {Luabehaviour, View}
