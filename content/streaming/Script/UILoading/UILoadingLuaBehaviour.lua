local View = require "UILoading/UILoadingView"
local Luabehaviour = {
    update = function()
        local percent = Game.CBus.Instance:GetManager("LoadingManager").loadingPercent * 100
        View.Txt_Percent:SetText(string.format("%.0f%%", percent))
    end,
}
return {Luabehaviour, View}
