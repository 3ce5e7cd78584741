-- What the sample game shows: one stretch after the other, a little of it in each step.
Tour = {}

local bus = Game.CBus.Instance
local stretches = {}

local function Wait(steps)
    for _ = 1, steps do coroutine.yield() end
end

local function WaitForScene(name)
    while bus.currentScene ~= name or not Tour.isSceneReady do coroutine.yield() end
end

local function GoTo(name)
    Tour.isSceneReady = false
    print("To the scene " .. name)
    bus:ChangeScene(name, nil, function() Tour.isSceneReady = true end)
    WaitForScene(name)
end

stretches[#stretches + 1] = function()
    print("-- The tables")
    local items = bus:GetFactory("ItemFactory")
    local ticket = items:GetCA("站台票")
    print("By name: " .. ticket.idCN .. " is record " .. ticket.id)
    print("By id: " .. bus:GetCA(11400001).idCN)
    local quest = bus:GetCA(98000000)
    print("From a table that only scripts know: " .. quest:GetValue("tons") .. " t of " .. quest:GetValue("goods"))
end

stretches[#stretches + 1] = function()
    print("-- Scenes")
    GoTo("Main")
    GoTo("Login")
end

local function PrintTree(transform, depth)
    local at = transform.position
    print(string.format("%s%s at %.1f, %.1f", string.rep("  ", depth), transform.name, at.x, at.y))
    for i = 0, transform.childCount - 1 do PrintTree(transform:GetChild(i), depth + 1) end
end

stretches[#stretches + 1] = function()
    print("-- A small scene")
    local Engine = Game.Engine
    local template = Engine.Resources.Load("Station", Engine.GameObject)
    local station = Engine.GameObject.Instantiate(template)
    local train, clock = station.transform:Find("Train"), station.transform:Find("Platform/Clock")

    local hasArrived = false
    local arrival = Engine.Tween.MoveLocal(train, Engine.Vector3(0, 0, 0), 2)
    arrival.onComplete = function() hasArrived = true end
    local steps = 0
    while not hasArrived do
        clock.localEulerAngles = Engine.Vector3(0, 0, -5 * steps)
        steps = steps + 1
        coroutine.yield()
    end
    print("The train came in within " .. steps .. " steps; the clock stands at " .. clock.localEulerAngles.z)
    PrintTree(station.transform, 0)
    Engine.GameObject.Destroy(station)
end

stretches[#stretches + 1] = function()
    print("-- The per-second event")
    local seconds = 0
    local function OnSecond() seconds = seconds + 1 end
    local events = bus:GetManager("EventManager")
    events:AddListener(Game.Enum_Event.OnPerSecond, OnSecond)
    Wait(183)
    events:RemoveListener(Game.Enum_Event.OnPerSecond, OnSecond)
    print("In 183 steps it came " .. seconds .. " times")
end

local function Describe(draw)
    local from = draw.source and (draw.source.name or "the image") or "nothing"
    local to = draw.target and (draw.target.name or "an image") or "the screen"
    local by = draw.material and draw.material.name .. (draw.pass < 0 and "" or ", pass " .. draw.pass) or "a copy"
    return "  " .. from .. " to " .. to .. " by " .. by
end

stretches[#stretches + 1] = function()
    print("-- One frame of a camera with effects")
    local Engine = Game.Engine
    local object = Engine.GameObject("Effects camera")
    object:AddComponent(Engine.Camera)
    object:AddComponent(Game.VJUBer).profile = Engine.Resources.Load("Look/Evening")
    local blur = object:AddComponent(Game.RadialBlur)
    blur:Init()
    blur:SetPropertyFloat("_Strength", 0.3)
    blur:Enable(true)

    Engine.Recorder.Start()
    Wait(2)
    Engine.Recorder.Stop()
    local isOurs, isOver = false, false
    for _, draw in ipairs(Engine.Recorder.Take()) do
        if draw.kind == Engine.DrawKind.Camera then
            isOver = isOver or isOurs
            isOurs = draw.name == object.name
        elseif draw.kind == Engine.DrawKind.Blit and isOurs and not isOver then
            print(Describe(draw))
        end
    end
    blur:Destroy()
    Engine.GameObject.Destroy(object)
end

stretches[#stretches + 1] = function()
    print("-- Clothes")
    local Engine = Game.Engine
    local passenger = Engine.GameObject.Instantiate(Engine.Resources.Load("Figures/Passenger", Engine.GameObject))
    local figure = passenger:GetComponent(Engine.SkeletonAnimation)
    local function Look()
        local coat, hat = figure:GetAttachment("coat"), figure:GetAttachment("hat")
        return "a " .. coat.path .. " and " .. (hat and "a " .. hat.path or "no hat")
    end
    local before = Look()
    local winter = string.format('{"1": {"resPath": "%s", "skinPath": "%s"}}', "Figures/Clothes", "winter")
    Game.CharacterUtil.ChangeSpineSkin(figure, passenger, winter, true)
    print("The passenger came in " .. before .. ", and leaves in " .. Look())
    Engine.GameObject.Destroy(passenger)
end

local run = coroutine.wrap(function()
    while bus.currentScene ~= "Login" do coroutine.yield() end
    for _, stretch in ipairs(stretches) do stretch() end
    print("The tour is over")
    Game.Engine.Application.Quit()
    while true do coroutine.yield() end
end)

function Tour.Step()
    run()
end
