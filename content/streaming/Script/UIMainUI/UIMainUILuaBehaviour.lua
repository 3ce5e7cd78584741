require "PlayerData"
local View = require "UIMainUI/UIMainUIView"
local ViewFunction = require "UIMainUI/UIMainUIViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        View.Txt_Player:SetText("UID " .. PlayerData.GetPid())
        Game.CBus.Instance:GetManager("UIManager"):CloseLoading()
    end,
}
return {Luabehaviour, View, ViewFunction}
