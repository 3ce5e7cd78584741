-- The sample game's tour: runs scripts ("stretches") in turn, advancing them a little in every step. A stretch is a
-- file in Stretches. It tells with `print` what happens, and raises an error if something doesn't.
Tour = {isRunning = false}

local bus = Game.CBus.Instance

local firstHour = {
    "Update", "Login", "Shop", "Story", "GuidedBattle", "Bag", "Journey", "Furnishing", "HomeLife", "Logout",
}
-- Each of these shows one subsystem, and starts at the login.
local others = {
    "Guide", "Guidance", "StoryCommands", "WorldMap", "Battle", "BattleByTouch", "Tables", "GeneralScript", "Logic",
    "Patch", "Scenes", "Layers", "Company", "Settings", "EachSecond", "Bundles", "Editor", "Effects", "Clothes",
    "Downloads",
}

function Tour.Wait(steps)
    for _ = 1, steps do coroutine.yield() end
end

-- The limit is in real time, for the network and the loading threads.
function Tour.WaitUntil(what, isTrue)
    local limit = os.time() + 20
    while not isTrue() do
        if os.time() > limit then error(what .. " doesn't come", 2) end
        coroutine.yield()
    end
end

-- Says that something hasn't been seen this time, as after a change of the battle's tables. When all stretches are
-- played, as a test, it is an error.
function Tour.Miss(text)
    if Tour.isStrict then error(text, 2) end
    print("(" .. text .. ")")
end

-- Starts something that calls back, and returns what the callback gets.
function Tour.Await(what, start)
    local results
    start(function(...) results = {...} end)
    Tour.WaitUntil(what, function() return results end)
    return table.unpack(results)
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

-- By the bus's names for them. Any other name is one of the scenes that the main scene shows inside itself.
local outerScenes = {Login = "Login", Battle = "Battle", BattleMain = "Battle"}

-- Waits for what the main scene shows inside itself.
function Tour.AwaitInnerScene(name)
    Tour.WaitUntil(name or "The scene inside the main scene", function()
        local shown = bus:GetManager("MainManager").curSceneName
        return Game.Engine.SceneManager.GetActiveScene().name == shown and (name or shown) == shown
            and not bus:GetManager("LoadingManager").isLoading
    end)
    Tour.Wait(5) -- the loading screen closes
end

-- Changes to that scene unless it is running.
function Tour.GoTo(scene)
    local function IsThere() return (outerScenes[bus.currentScene] or "Main") == scene end
    if IsThere() then return end
    if scene == "Main" and bus.currentScene == "Login" then return require("Sample/Account").Enter() end
    Tour.Await("The scene " .. scene, function(done) bus:ChangeScene(scene, nil, done) end)
    Tour.WaitUntil("The scene " .. scene, IsThere)
    if scene == "Login" then require("Sample/Account").AwaitLoginPanel() end
    if scene == "Main" then Tour.AwaitInnerScene() end
end

local function Try(action)
    local isDone, fault = xpcall(action, debug.traceback)
    if not isDone then
        Game.Engine.Log.Error(fault)
        Game.Engine.Input.SetButton(0, false) -- it may have been dragging
    end
    Tour.Wait(2) -- lets its leftovers finish
    return isDone
end

-- A session is a list of stretches that follow each other without a logout.
local function PlaySession(stretches)
    for _, name in ipairs(stretches) do
        if not Try(function() require("Sample/Stretches/" .. name)() end) then break end
    end
    Try(require("Sample/Account").LogOut)
end

local function SessionsOf(name)
    if name == "" then return {firstHour} end
    local all = {firstHour}
    for _, stretch in ipairs(others) do all[#all + 1] = {stretch} end
    if name == "all" then return all end
    for _, session in ipairs(all) do
        for _, stretch in ipairs(session) do
            if stretch == name then return {{name}} end
        end
    end
end

local Resume

-- Begins one stretch, "all", or the first hour for "". `tell` gets the account. Returns false for an unknown name.
function Tour.Start(name, tell)
    local sessions, log = SessionsOf(name), print
    if not sessions then
        tell(("There is no stretch %s. Name one of these, or all.\n  The first hour: %s\n  Others: %s")
            :format(name, table.concat(firstHour, " "), table.concat(others, " ")))
        return false
    end
    local thread
    Tour.isRunning, Tour.isStrict, print = true, name == "all", function(...)
        local texts = {...}
        for i = 1, select("#", ...) do texts[i] = tostring(texts[i]) end
        tell(table.concat(texts, "\t"))
        if coroutine.running() == thread then coroutine.yield() end -- a picture is taken at the end of the frame
    end
    Resume = coroutine.wrap(function()
        thread = coroutine.running()
        Try(require("Sample/Account").AwaitLoginPanel)
        for _, session in ipairs(sessions) do PlaySession(session) end
        Tour.isRunning, print = false, log
    end)
    return true
end

function Tour.Step()
    if not Tour.isRunning then return end
    local isDone, fault = pcall(Resume)
    if isDone then return end
    Tour.isRunning = false -- it can't go on
    error(fault, 0)
end
