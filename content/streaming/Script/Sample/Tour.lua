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

-- Added in any order; each layer draws the farthest first.
stretches[#stretches + 1] = function()
    print("-- What is drawn over what")
    local Engine, Layer = Game.Engine, Game.Enum_Effect.Enum_OrderType
    bus:RegManager("LayerManager", Game.LayerManager, Game.Enum_System.OperationType.Destroy)
    bus:GetManager("LayerManager"):InitParams()
    local things = {}
    local function Place(name, depth, layer)
        local thing = Engine.GameObject(name)
        thing.transform.position = Engine.Vector3(0, 0, depth)
        thing:AddComponent(Engine.SpriteRenderer)
        thing:AddComponent(Game.SortedRenderer).orderType = layer
        things[#things + 1] = thing
    end
    Place("passenger", 1, Layer.Battle)
    Place("smoke", 2, Layer.Top)
    Place("signal", 5, Layer.Battle)
    Place("platform", 9, Layer.Ground)
    Place("train", 3, Layer.Battle)
    Wait(2)
    local function OrderOf(thing) return thing:GetComponent(Engine.SpriteRenderer).sortingOrder end
    table.sort(things, function(a, b) return OrderOf(a) < OrderOf(b) end)
    for i, thing in ipairs(things) do things[i] = thing.name .. " " .. OrderOf(thing) Engine.GameObject.Destroy(thing) end
    print("From back to front: " .. table.concat(things, ", "))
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
    print("-- Along the line")
    local Engine, display = Game.Engine, bus:GetManager("DisplayManager")
    local LoadState = Game.LODGroupIJob.LoadState
    local setting = Game.GameSetting.Instance
    local farBefore = setting.currentVisualFar
    setting:SetFarValue(0, true)

    -- The scene's one root, when it is there.
    local function AddScene(name, root)
        bus:AddScene(name, true, false, true)
        while not Engine.GameObject.Find(root) do coroutine.yield() end
        return Engine.GameObject.Find(root).transform
    end
    local rig = AddScene("TrainMap", "BigMap"):Find("FreeCamera")
    local camera = rig:Find("Main_Camera"):GetComponent(Engine.Camera)
    Game.LODGroupIJob.JobSystem.LODGroupManager.Instance:StartCull()

    local chunks = {}
    local function Open(x)
        local name = "crunk" .. 100 + x .. "_100"
        local chunk, root = {name = name, objects = {}}, AddScene(name, name)
        local watcher = display:AddWatcher(camera, name)
        for i = 0, root.childCount - 1 do
            chunk.objects[i + 1] = root:GetChild(i).gameObject
            watcher:AddGO(chunk.objects[i + 1], 0)
        end
        chunks[x] = chunk
    end
    local function Close(x)
        display:RemoveWatcher(chunks[x].name)
        bus:RemoveScene(chunks[x].name)
        chunks[x] = nil
    end

    -- The objects' levels of detail ("*" where there is but one, "." when it is too small for any, "-" when it is
    -- beyond the view distance), and how many meshes are shown.
    local function Describe(chunk)
        local levels, meshes = {}, 0
        for i, object in ipairs(chunk.objects) do
            local group = object:GetComponent(Game.LODGroupIJob.LODGroup)
            levels[i] = not object.activeSelf and "-" or not group and "*" or group.m_CurrentLOD < 0 and "." or group.m_CurrentLOD
            for _, mesh in ipairs(object:GetComponentsInChildren(Game.VJMSimpleMesh)) do
                if mesh.state == LoadState.Loaded then meshes = meshes + 1 end
            end
        end
        return chunk.name .. " " .. table.concat(levels, " ") .. ", " .. meshes .. " shown"
    end

    for metres = 0, 6000, 500 do
        rig.position = Engine.Vector3(metres, 0, 0)
        local here = metres // 1500
        for x = 0, 3 do
            local isWanted = math.abs(x - here) <= 1
            if isWanted and not chunks[x] then Open(x) end
            if chunks[x] and not isWanted then Close(x) end
        end
        for _ = 1, 15 do
            display:FixedUpdate()
            coroutine.yield()
        end
        local seen = {}
        for x = 0, 3 do if chunks[x] then seen[#seen + 1] = Describe(chunks[x]) end end
        print(string.format("%4d m: %s", metres, table.concat(seen, "; ")))
    end

    for x in pairs(chunks) do Close(x) end
    bus:RemoveScene("TrainMap")
    Game.LODGroupIJob.JobSystem.LODGroupManager.Clean()
    setting:SetFarValue(farBefore, true)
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

stretches[#stretches + 1] = function()
    print("-- Assets from bundles")
    local Engine = Game.Engine
    local resources, setting = bus:GetManager("ResManager"), Game.GameSetting.Instance
    setting.logSwitch_resLoader = true -- the loader tells what it opens for whom, and what it closes

    local shop = Engine.GameObject("Shop")
    local coal = resources:GetRes("UI/Icon/Goods/Coal", Engine.Sprite, shop)
    print("The shop shows " .. coal.name)
    local isPainted = false
    resources:AddPreload("Train/Paint/GreenPaint", Engine.Texture, Game.ResManager.ResType.Other, "#train",
        function(order) isPainted = true end)
    while not isPainted do coroutine.yield() end
    print(resources.resloader:dump(false))

    print("The shop closes; the next time the loader looks, nobody holds the icons any more")
    Engine.GameObject.Destroy(shop)
    while resources.resloader:dump(false):find("ui/icon/goods", 1, true) do coroutine.yield() end
    setting.logSwitch_resLoader = false
    resources:ReleaseGCKey("#train", Game.ResManager.ResType.Other)
end

-- Two programs, both played by this one: an editor names an object of the game and what it wants of it.
stretches[#stretches + 1] = function()
    print("-- An editor looks into the game")
    local as3R, GameObject = Game.as3R, Game.Engine.GameObject
    local Object, Array, FRef = as3R.FlashCore.createObject, as3R.AS3Array, as3R.FRef
    local Pair = as3R.tarnwick.net.PackedSocketPair
    local function Ignore() end

    local coach = GameObject("Dining coach")
    local game
    local function Answer(request)
        print("The game is asked: " .. request:ToString())
        local object = GameObject.Find(request:getString("object"))
        local call, read = request:getObject("call"), request:getObject("read")
        local before, after = Object(), Object()
        for i = 0, read.Length - 1 do before:Add(read:getString(i), FRef.getProperty(object, read:getString(i))) end
        FRef.callProperty(object, call:getString("method"), {call:getObject("argument")})
        for i = 0, read.Length - 1 do after:Add(read:getString(i), FRef.getProperty(object, read:getString(i))) end
        game:sendObject(Object("before", before, "after", after), true)
    end
    local port = 6661
    repeat  -- until one is free
        port = port + 1
        game = Pair("127.0.0.1", port, nil, 0, Ignore, Answer, "tzq", "littleEndian", Ignore)
    until game.serverSocket.serverSocket.listening

    local answer, editor
    local function Ask()
        local call = Object("method", "SetActive", "argument", false)
        editor:sendObject(Object("object", "Dining coach", "read", Array("name", "activeSelf"), "call", call), true)
    end
    local function Note(value) answer = value end
    editor = Pair("127.0.0.1:0", 0, "127.0.0.1", port, Ask, Note, "tzq", "littleEndian", Ignore)
    while answer == nil do coroutine.yield() end
    print("The editor saw before the call: " .. answer:getObject("before"):ToString())
    print("and after it: " .. answer:getObject("after"):ToString())
    editor:destroy()
    game:destroy()
    GameObject.Destroy(coach)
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
    for _, stretch in ipairs(stretches) do
        local isDone, fault = xpcall(stretch, debug.traceback)
        if not isDone then Game.Engine.Log.Error(fault) end
    end
    print("The tour is over")
    Game.Engine.Application.Quit()
    while true do coroutine.yield() end
end)

function Tour.Step()
    run()
end
