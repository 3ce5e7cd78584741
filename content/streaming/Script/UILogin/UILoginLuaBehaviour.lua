require "PlayerData"
local View = require "UILogin/UILoginView"
local ViewFunction = require "UILogin/UILoginViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        View.Txt_Player:SetText(PlayerData.GetLabel())
        View.Btn_Enter:SetBtnInteractable(true)
        Game.CBus.Instance:GetManager("UIManager"):CloseLoading()
    end,
}
return {Luabehaviour, View, ViewFunction}
