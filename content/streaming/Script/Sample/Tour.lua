-- The sample game's tour: runs each demo ("stretch") in turn, advancing it a little in every step.
Tour = {}

local bus = Game.CBus.Instance
local isSceneReady = false

-- Each is a file in Stretches.
local stretches = {
    "Update", "Login", "Shop", "Bag",
    "Tables", "GeneralScript", "Logic", "Patch", "Scenes", "Layers", "Settings", "Journey", "Furnishing", "HomeLife",
    "EachSecond", "Bundles", "Editor", "Effects", "Clothes", "Battle", "BattleByTouch",
}

function Tour.Wait(steps)
    for _ = 1, steps do coroutine.yield() end
end

function Tour.WaitUntil(what, isTrue)
    local limit = os.time() + 5
    while not isTrue() do
        if os.time() > limit then error(what .. " doesn't come", 2) end
        coroutine.yield()
    end
end

-- Presses and releases the pointer on a UI component of an overlay canvas, where a unit is a pixel.
function Tour.Tap(component)
    local input, position = Game.Engine.Input, component.transform.position
    input.MovePointer({x = position.x, y = position.y})
    for _, isDown in ipairs({true, false}) do
        input.SetButton(0, isDown)
        Tour.Wait(2)
    end
end

-- `runningName` is what the scene calls itself once it runs, if that is another name.
function Tour.GoTo(scene, runningName)
    isSceneReady = false
    print("The game changes to the scene " .. scene)
    bus:ChangeScene(scene, nil, function() isSceneReady = true end)
    Tour.WaitUntil("The scene " .. scene, function()
        return bus.currentScene == (runningName or scene) and isSceneReady
    end)
end

Tour.Step = coroutine.wrap(function()
    while bus.currentScene ~= "Login" do coroutine.yield() end
    print("The game is ready. What follows is a tour of it; lines in Chinese are from the log of its systems")
    for _, name in ipairs(stretches) do
        local isDone, fault = xpcall(function() require("Sample/Stretches/" .. name)() end, debug.traceback)
        if not isDone then Game.Engine.Log.Error(fault) end
        Tour.Wait(2) -- lets its leftovers finish
    end
    print("The tour is over")
    Game.Engine.Application.Quit()
    while true do coroutine.yield() end
end)
