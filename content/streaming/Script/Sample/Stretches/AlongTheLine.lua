local bus = Game.CBus.Instance
local Engine = Game.Engine
local LODGroup, LODGroupManager = Game.LODGroupIJob.LODGroup, Game.LODGroupIJob.JobSystem.LODGroupManager

-- Adds the scene and returns its root object once it is loaded.
local function AddScene(name, root)
    bus:AddScene(name, true, nil, false, true)
    while not Engine.GameObject.Find(root) do coroutine.yield() end
    return Engine.GameObject.Find(root).transform
end

-- Each part of the scenery is a scene, with a watcher that hides objects beyond the view distance.
local function Open(name, camera)
    local root, things = AddScene(name, name), {}
    local watcher = bus:GetManager("DisplayManager"):AddWatcher(camera, name)
    for i = 0, root.childCount - 1 do
        things[i + 1] = root:GetChild(i).gameObject
        watcher:AddGO(things[i + 1], 0)
    end
    return {name = name, things = things}
end

local function Close(part)
    bus:GetManager("DisplayManager"):RemoveWatcher(part.name)
    bus:GetManager("ResManager"):ReleaseGCKey("#" .. part.name, Game.ResManager.ResType.Other)
    bus:RemoveScene(part.name)
end

local function PrintWhatIsSeen(place, parts)
    local loaded, seen, coarse, hidden = 0, 0, 0, 0
    for _, part in pairs(parts) do
        loaded = loaded + 1
        for _, thing in ipairs(part.things) do
            local group = thing:GetComponent(LODGroup) -- objects without one have a single level
            if not thing.activeSelf or group and group.m_CurrentLOD < 0 then
                hidden = hidden + 1
            else
                seen = seen + 1
                if group and group.m_CurrentLOD > 0 then coarse = coarse + 1 end
            end
        end
    end
    print(string.format("%4d %14d %17d %16d %8d", place, loaded, seen, coarse, hidden))
end

return function()
    print("-- Along the line: scenery is loaded where the train is, and drawn the finer the nearer it is")
    local setting = Game.GameSetting.Instance
    local farBefore = setting.currentVisualFar
    setting:SetFarValue(0, true)
    local rig = AddScene("TrainMap", "BigMap"):Find("FreeCamera")
    local camera = rig:Find("Main_Camera"):GetComponent(Engine.Camera)
    LODGroupManager.Instance:StartCull()
    LODGroupManager.Instance.cullInterval = 0

    local parts = {}
    print("  km   parts loaded   things in sight   drawn coarsely   hidden")
    for km = 0, 6 do
        rig.position = Engine.Vector3(1000 * km, 0, 0)
        for x = 0, 3 do
            local isNear = math.abs(x - 1000 * km // 1500) <= 1
            if isNear and not parts[x] then parts[x] = Open("crunk" .. 100 + x .. "_100", camera) end
            if parts[x] and not isNear then
                Close(parts[x])
                parts[x] = nil
            end
        end
        for _ = 1, 2 do bus:GetManager("DisplayManager"):FixedUpdate() end -- it checks on every second call
        camera:Render()
        PrintWhatIsSeen(km, parts)
    end

    for _, part in pairs(parts) do Close(part) end
    bus:RemoveScene("TrainMap")
    LODGroupManager.Clean()
    setting:SetFarValue(farBefore, true)
end
