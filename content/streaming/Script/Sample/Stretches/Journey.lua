local Line = require("Sample/Line")

local bus = Game.CBus.Instance
local Engine, State = Game.Engine, Game.Dravn.TrainState
local train
local cruise = Line.cruise

local function Place() return Line.length - train.RemainDistance end

local function Say(text, ...) print(string.format("%5.0f m  ", Place()) .. text:format(...)) end

local function NameOf(id) return bus:GetCA(id).name end

local function LoadedChunks()
    local cells = {}
    for _, id in ipairs(bus:GetManager("SliceSceneManager").loadedScene) do
        cells[#cells + 1] = Game.SliceSceneManager.Sceneid2Pos(id).x
    end
    table.sort(cells)
    return table.concat(cells, " ")
end

-- Rides until the condition holds, and tells of the landscape on the way.
local chunks, section
local function RideUntil(what, isTrue)
    for _ = 1, 60 * 120 do
        if isTrue() then return end
        local isLoaded, here = #bus:GetManager("SliceSceneManager").loadMustScene == 0, Line.FollowTrain()
        if isLoaded and here and here ~= section then
            section = here
            local look = Engine.RenderSettings
            Say("Into %s: the sky is %s%s%s", NameOf(section), look.skybox.name:lower(), look.fog and ", with fog" or "",
                Engine.GameObject.Find("Rain(Clone)") and " and rain" or "")
        end
        if isLoaded and here and LoadedChunks() ~= chunks then
            local last = chunks and chunks:match("%d+$")
            chunks = LoadedChunks()
            Say(chunks:match("%d+$") == last and "What lies far behind is unloaded" or "The land ahead is loaded")
        end
        coroutine.yield()
    end
    error(what .. " doesn't come", 2)
end

-- Rides until the journey has called that function of `Train`, and returns the arguments.
local function RideUntilCalled(name)
    local arguments
    local usual = Train.on[name]
    Train.on[name] = function(...)
        arguments = {...}
        if usual then usual(...) end
    end
    RideUntil(name, function() return arguments end)
    Train.on[name] = usual
    return table.unpack(arguments)
end

local function GoToTheLine()
    Tour.GoTo("Main")
    train = bus:GetManager("TrainManager")
end

-- With one stroke: some loops that get smaller.
local function SignTheTicket()
    local panels, ticket = bus:GetManager("UIManager"), require("UITicket/UITicketView")
    Tour.WaitUntil("The ticket", function() return panels:IsPanelOpened("UI/Ticket/Ticket") end)
    Tour.Wait(2)
    local pad = ticket.self.transform:Find("Img_Pad")
    for turn = 0, 30, 0.2 do
        local size = 120 - 3 * turn
        local x, y = 30 * turn - 450 + size / 2 * math.cos(turn), size * math.sin(turn)
        local point = pad:TransformPoint(Engine.Vector3(x, y, 0))
        Engine.Input.MovePointer({x = point.x, y = point.y})
        Tour.Wait(1)
        Engine.Input.SetButton(0, true)
    end
    Engine.Input.SetButton(0, false)
    Tour.Wait(2)
    print("The player signs the ticket")
    Tour.Tap(ticket.Btn_Board)
end

local function Depart()
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Journey)
    SignTheTicket()
    Tour.WaitUntil("The train map", function() return Line.isShown end)
    RideUntil("The guard's flag", function() return Engine.GameObject.Find("GreenFlag") end)
    Say("The guard waves his flag")
    RideUntil("The departure", function() return Line.isWavedOff and train.CurrSpeed > 10 end)
    Say("%d coaches leave Harbour", #PlayerData.coaches)
end

local function CrossThePlains()
    local _, crate = RideUntilCalled("Box")
    Say("The crew picks up %s", NameOf(crate))
    local _, tree = RideUntilCalled("Event")
    assert(train.CurrSpeed == 0)
    Say("The train stops for %s. It is an ambush!", NameOf(tree))
end

local function FightForTheWay()
    local panels, obstacle = bus:GetManager("UIManager"), "UI/Obstacle/Obstacle"
    Tour.WaitUntil("The obstacle's panel", function() return panels:IsTipOpened(obstacle) end)
    Tour.Wait(30) -- it fades in
    require("Sample/Stretches/BattleByTouch")(function()
        Tour.Tap(require("UIObstacle/UIObstacleView").Btn_Fight)
        Tour.WaitUntil("The battle", function()
            local battle = bus:GetManager("BattleUIManager", true)
            return battle and battle.battleUI
        end)
    end)

    print("-- The journey goes on")
    GoToTheLine()
    RideUntil("The start", function() return train.CurrSpeed > 1 or panels:IsTipOpened(obstacle) end)
    if panels:IsTipOpened(obstacle) then -- the battle was lost
        panels:CloseTip()
        train:LevelEventFinish()
        train:Drive(cruise)
    end
    Say("The line is clear, and the train goes on")
end

local function CrossTheMarsh()
    RideUntil("The marsh", function() return Place() > 1900 end)
    train:Rush(cruise, 2 * cruise, 4, true, 56)
    RideUntil("Full speed", function() return train.CurrSpeed > 1.9 * cruise / 20 end)
    Say("A rush brings it to %.0f m/s", train.CurrSpeed)
    RideUntilCalled("RushLeave")
    train:SetTargetSpeed(cruise)
    train:ChangeState(State.ReduceSpeed)
    RideUntilCalled("StrikeReadyStep1")
    train:ChangeStrikeState(Game.Dravn.StrikeState.Start)
    local _, boar = RideUntilCalled("Strike")
    Say("It rams %s at %.0f m/s", NameOf(boar), train.CurrSpeed)
    train:LevelEventFinish()
end

-- The train keeps going while the player is in its coaches.
local function LookIntoTheCoaches()
    local from = Place()
    require("Sample/Home").Enter()
    Tour.Wait(120)
    assert(Place() > from, "the train stands while the player is at home")
    Say("The player looks into the coaches, and the train goes on")
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Journey)
    RideUntil("The train map", function() return Line.IsShown() end)
end

local function MeetTheMail()
    train:InitBasicDisplayTrainEnv({{title = "The Night Mail", skinIds = PlayerData.coaches, bornPathIndex = 2,
                                     bornPos = 1200, triggerPos = 2200, targetSpeed = cruise, speedAdd = 400,
                                     speedDec = 400}}, 1, false)
    train:InitDisplayTrainSkin()
    train:ChangeDisplayState(Game.Dravn.DisplayTrainState.Waiting)
    local mail = train.DisplayTrainCtrl
    RideUntil("The other train", function() return mail.RemainDistance < Place() end)
    assert(mail.CurrSpeed > 0)
    Say("%s passes the other way at %.0f m/s", mail.Title, mail.CurrSpeed)
end

local function TowATrailer()
    train:ChangeState(State.Stopping)
    RideUntilCalled("Stop")
    local trailer = {PlayerData.coaches[1]}
    train:InitBasicTrailerTrain(trailer, 0, 10, 5, 20, 60)
    train:TrailerStart()
    RideUntilCalled("TrailerStop")
    local eye = Engine.Camera.main.transform
    local place = eye.localPosition
    eye.localPosition = place - Engine.Vector3(70, 0, 0)
    Say("The train halts, and another engine closes up from behind")
    eye.localPosition = place
    local remaining = train.RemainDistance
    train:TravelOver()
    train:SetAutoTrailerIds(trailer)
    train:InitBasicEnv(PlayerData.coaches, PlayerData.ram, Line.Route(), 2, remaining)
    train:InitAllSkin()
    Say("It takes the lead: coupled together, they are %d coaches", #train.TrainCtrl.Trains)
    train:Drive(cruise)
end

return function()
    print("-- A journey from Harbour to Summit")
    GoToTheLine() -- first, since signing in brings the player's own settings
    local setting = Game.GameSetting.Instance
    local farBefore = setting.currentVisualFar
    setting:SetFarValue(0, false) -- the shortest view, so that this short line needs streaming
    chunks, section = nil, nil
    Depart()
    CrossThePlains()
    FightForTheWay()
    CrossTheMarsh()
    LookIntoTheCoaches()
    MeetTheMail()
    TowATrailer()
    RideUntil("Summit", function() return train.CurrTrainState == State.Arrive end)
    assert(train.RemainDistance < 2 and chunks == "2 3")
    Say("The train has arrived at Summit")
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Station)
    Tour.AwaitInnerScene("Station")
    print("The player gets off")
    setting:SetFarValue(farBefore, false)
end
