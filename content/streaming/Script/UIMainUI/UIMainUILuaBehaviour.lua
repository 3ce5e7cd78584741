require "PlayerData"
local View = require "UIMainUI/UIMainUIView"
local ViewFunction = require "UIMainUI/UIMainUIViewFunction"
local bus = Game.CBus.Instance
local shownScene

-- A platform is behind the panel, unless the home or the train's map is there.
local function ShowPlatform(isShown)
    local main = Game.Engine.GameObject.Find("Main")
    local platform = main and main.transform:Find("Platform")
    if platform then platform.gameObject:SetActive(isShown) end
end

local Luabehaviour = {
    deserialize = function(initParams)
        shownScene = nil
        View.Txt_Player:SetText(PlayerData.GetLabel())
        bus:GetManager("UIManager"):CloseLoading()
    end,
    serialize = function()
        ShowPlatform(false)
        return ""
    end,
    update = function()
        local scene = bus:GetManager("MainManager").curSceneName
        if scene ~= shownScene then
            shownScene = scene
            ShowPlatform(scene == "")
            View.Btn_Furnish.gameObject:SetActive(scene == "Home")
        end
        if scene ~= "" and scene ~= "Home" then require("Sample/Line").FollowTrain() end
        View.Txt_Gems:SetText(tostring(PlayerData.gems))
    end,
}
return {Luabehaviour, View, ViewFunction}
