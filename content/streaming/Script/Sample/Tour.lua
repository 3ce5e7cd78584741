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
    print("-- Settings")
    local scenes = Game.ZR.Core.Settings.SceneRenderSettings.Instance
    local light = Game.Engine.RenderSettings
    for _, name in ipairs({"Main", "Login"}) do
        GoTo(name)
        print("There is " .. (light.fog and "fog from " .. light.fogStartDistance .. " on" or "no fog"))
    end
    local folder = Game.Engine.Application.persistentDataPath
    local exportBinary, importBinary = 0x2000000, 0x10000
    scenes:Export(exportBinary, folder)
    scenes:Clear()
    print("Without their settings there are " .. #scenes.body.list .. " scenes")
    scenes:Import(importBinary, folder)
    print("Read again: " .. #scenes.body.list)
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
