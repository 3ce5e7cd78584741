require "PlayerData"
local View = require "UIMainUI/UIMainUIView"
local ViewFunction = require "UIMainUI/UIMainUIViewFunction"
local Line = require "Sample/Line"
local Places = require "Sample/Places"
local bus = Game.CBus.Instance
local scenes = bus:GetManager("MainManager")
local cream, brass = "#F7EDD9", "#EDAD45"
local isOff = {} -- by button

-- The place that is shown can't be entered, nor can the player leave a moving train.
local function ShowWays()
    local isAtHome = scenes.curSceneName == "Home"
    local isMoving = Line.IsUnderWay() and bus:GetManager("TrainManager").CurrSpeed > 0
    View.Btn_Furnish.gameObject:SetActive(isAtHome and not bus:GetManager("HomeStationStoreManager").room)
    View.Btn_Shop.gameObject:SetActive(PlayerData.pid ~= nil)
    View.Btn_Station.gameObject:SetActive(scenes.curSceneName ~= "Station" and not isMoving)
    for button, isHere in pairs({[View.Btn_Home] = isAtHome, [View.Btn_Journey] = Line.IsShown()}) do
        if isOff[button] ~= isHere then
            isOff[button] = isHere
            button:SetBtnInteractable(not isHere)
            button:SetColor(isHere and cream or brass)
        end
    end
end

local Luabehaviour = {
    deserialize = function(initParams)
        isOff = {}
        View.Txt_Player:SetText(PlayerData.GetLabel())
        if scenes.curSceneName == "" then
            Places.Show(Line.IsUnderWay() and "TrainMap" or "Station")
        else
            bus:GetManager("UIManager"):CloseLoading()
        end
    end,
    update = function()
        ShowWays()
        Line.FollowTrain()
        Line.KeepCameraUpright()
        View.Txt_Gems:SetText(tostring(PlayerData.gems))
    end,
}
return {Luabehaviour, View, ViewFunction}
