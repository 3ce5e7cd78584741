local bus = Game.CBus.Instance

return function()
    print("-- The per-second event")
    local seconds = 0
    local function OnSecond() seconds = seconds + 1 end
    local events = bus:GetManager("EventManager")
    events:AddListener(Game.Enum_Event.OnPerSecond, OnSecond)
    Tour.Wait(183)
    events:RemoveListener(Game.Enum_Event.OnPerSecond, OnSecond)
    print("In 183 steps it came " .. seconds .. " times")
end
