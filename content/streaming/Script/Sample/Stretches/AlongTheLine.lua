local bus = Game.CBus.Instance

return function()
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
        bus:GetManager("ResManager"):ReleaseGCKey("#" .. chunks[x].name, Game.ResManager.ResType.Other)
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
