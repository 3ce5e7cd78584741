require "PlayerData"
local View = require "UIMainUI/UIMainUIView"
local ViewFunction = require "UIMainUI/UIMainUIViewFunction"
local bus = Game.CBus.Instance
local Luabehaviour = {
    deserialize = function(initParams)
        View.Txt_Player:SetText("UID " .. PlayerData.GetPid())
        bus:GetManager("UIManager"):CloseLoading()
    end,
    update = function()
        -- The home and the train's map show their own world behind the panel.
        local scene = bus:GetManager("MainManager").curSceneName
        View.Img_Backdrop.gameObject:SetActive(scene == "")
        View.Btn_Furnish.gameObject:SetActive(scene == "Home")
        View.Txt_Gems:SetText(tostring(PlayerData.gems))
    end,
}
return {Luabehaviour, View, ViewFunction}
