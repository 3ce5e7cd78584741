local bus = Game.CBus.Instance

local function PrintTree(transform, depth)
    local at = transform.position
    print(string.format("%s%s at %.1f, %.1f", string.rep("  ", depth), transform.name, at.x, at.y))
    for i = 0, transform.childCount - 1 do PrintTree(transform:GetChild(i), depth + 1) end
end

return function()
    print("-- A train comes in, at a station made from a template")
    local Engine = Game.Engine
    local resources = bus:GetManager("ResManager")
    local template = resources:GetRes("Station/Station", Engine.GameObject, "#tour")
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
    print(string.format("It took %d steps of the game; the clock's hand stands at %.0f degrees", steps, clock.localEulerAngles.z))
    print("The station's objects, and where they are:")
    PrintTree(station.transform, 0)
    Engine.GameObject.Destroy(station)
    resources:UnloadRes("Station/Station", true, "#tour")
end
