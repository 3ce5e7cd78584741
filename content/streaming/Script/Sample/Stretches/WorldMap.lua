local Line = require("Sample/Line")

local bus, Engine = Game.CBus.Instance, Game.Engine
local map, panels = bus:GetManager("MapSessionManager"), bus:GetManager("UIManager")
local camera

local function Pin(name) return Engine.GameObject.Find("Env_UI/" .. name) end

local function TapPin(name)
    Tour.WaitUntil("The pin " .. name, function() return Pin(name) end)
    Tour.Tap({transform = {position = camera:WorldToScreenPoint(Pin(name).transform.position)}})
end

local function TapBack() Tour.Tap(require("UIMapSession/UIMapSessionView").Btn_Back) end

local function Place() return map.currentSession.ca.idCN end

return function()
    print("-- The world map")
    Tour.GoTo("Main")
    local train, isShown = bus:GetManager("TrainManager"), false
    train:InitBasicEnv(PlayerData.coaches, PlayerData.ram, Line.Route(), 0, 1750)
    bus:GetManager("MainManager"):SetTrainMode(true, "TrainMap", 0, function() isShown = true end)
    Tour.WaitUntil("The train map", function() return isShown end)
    Tour.Wait(60) -- the camera settles behind the train
    camera = Engine.Camera.main
    camera.transform:LookAt(Engine.Vector3(40, 20, 120))
    map:SetGlobalNeedle(52000001)
    Tour.Wait(2)
    print("The world view has a pin over the harbour")

    TapPin("Harbour")
    Tour.WaitUntil("The harbour's pin", function() return Pin("Lighthouse") end)
    assert(Place() == "the harbour" and math.abs(camera.transform.position.z - 70) < 0.01)
    print(string.format("A tap on a pin flies the camera to %s, where the pin Lighthouse appears", Place()))

    TapPin("Lighthouse")
    local flags = Game.MapSessionManager.globalFlagObj
    Tour.WaitUntil("The lamp", function() return flags:get_Item("lamp") == "lit" end)
    assert(Place() == "the pier" and camera.fieldOfView == 30)
    print(string.format("At %s a script zooms in on the lighthouse, waits for the camera, and lights the lamp", Place()))

    TapBack()
    Tour.Wait(40)
    assert(Place() == "the harbour" and not Pin("Lighthouse"))
    TapBack()
    assert(not map.currentSession and panels:GetCurrentPanelURL() == "UI/MainUI/MainUI")
    print("Back at the harbour that pin is done, and one more step back is the world view")

    Tour.Wait(30) -- the panel fades in
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Station)
    Tour.AwaitInnerScene("Station")
    assert(Engine.GameObject.Find("EnvCamera"), "The station is black")
    print("From there a button leads to the station")
end
