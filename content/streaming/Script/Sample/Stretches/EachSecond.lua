local bus = Game.CBus.Instance

return function()
    print("-- An event comes each second")
    local seconds = 0
    local function OnSecond() seconds = seconds + 1 end
    local events = bus:GetManager("EventManager")
    events:AddListener(Game.Enum_Event.OnPerSecond, OnSecond)
    Tour.Wait(183)
    events:RemoveListener(Game.Enum_Event.OnPerSecond, OnSecond)
    print("In 183 steps, 60 a second, it came " .. seconds .. " times")
end
