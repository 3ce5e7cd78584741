require "PlayerData"
local View = require "UIMainUI/UIMainUIView"
local ViewFunction = require "UIMainUI/UIMainUIViewFunction"
local bus = Game.CBus.Instance
local platform -- behind the panel, unless the home or the train's map is there
local Luabehaviour = {
    deserialize = function(initParams)
        platform = Game.Engine.GameObject.Find("Main").transform:Find("Platform").gameObject
        View.Txt_Player:SetText("UID " .. PlayerData.GetPid())
        bus:GetManager("UIManager"):CloseLoading()
    end,
    serialize = function()
        platform:SetActive(false)
        return ""
    end,
    update = function()
        local scene = bus:GetManager("MainManager").curSceneName
        platform:SetActive(scene == "")
        if scene ~= "" and scene ~= "Home" then require("Sample/Line").FollowTrain() end
        View.Btn_Furnish.gameObject:SetActive(scene == "Home")
        View.Txt_Gems:SetText(tostring(PlayerData.gems))
    end,
}
return {Luabehaviour, View, ViewFunction}
