-- The notable moments of the sample battle.
local Moments = {}

local bus, Event = Game.CBus.Instance, Game.Enum_Event

-- What is told when one of these buffs starts for the first time; %s is the unit that carries it.
local BUFFS = {
    ["Dazed"] = "%s is badly hurt, so the door slam dazes it",
    ["Burning"] = "%s is set on fire",
    ["Reassured"] = "The Doctor is near, which protects %s",
    ["Shield"] = "%s gets a shield",
    ["Scorched feet"] = "%s treads on the coals that have spilt on the ground",
    ["Winded"] = "%s is immune to stuns, but lies open when its plating breaks",
    ["Cough"] = "The cornered boar has raised the soot; %s coughs",
    ["Draw a card"] = "%s draws a card",
    ["Discard the last card"] = "%s discards a card",
    ["Make room"] = "%s makes the dearest card in the hand cheaper",
}

function Moments.Say(text)
    print(("%5.1f s  %s"):format(bus:GetManager("BattleControlManager"):GetBattleFrame() / 60, text))
end

-- Tells each kind of moment once, and adds the caller's `listeners`, by event. Returns a function that removes them
-- all, and one that checks that no moment was missing.
function Moments.Watch(listeners)
    local events, units = bus:GetManager("EventManager"), bus:GetManager("UnitManager")
    local control = bus:GetManager("BattleControlManager")
    local seen, told = {}, {}
    local function Tell(moment, text)
        if not told[moment] then Moments.Say(text) end
        told[moment] = true
    end

    listeners[Event.OnChangeUnitCount] = function()
        for side = 1, 2 do
            for _, unit in ipairs(units:GetUnitList(side)) do
                if not seen[unit.uniqueId] and control.currentState == Game.BattleControlManager.State.Fight then
                    Tell("summon", "Summoned: " .. unit.ca.name)
                end
                seen[unit.uniqueId] = true
            end
        end
    end
    listeners[Event.OnBuffTrigger] = function(buff)
        local name = buff.ca.idCN
        if BUFFS[name] then Tell(name, BUFFS[name]:format(buff.target.ca.name)) end
    end
    listeners[Event.GuildanceCondition_CreateCard] = function(card)
        if card.card.ca.name == "Briquette" then Tell("fusion", "Two lumps of coal in the hand fuse into a briquette") end
    end
    for _, unit in ipairs(units:GetUnitList(1)) do seen[unit.uniqueId] = true end
    for event, listener in pairs(listeners) do events:AddListener(event, listener) end
    local function StopWatching()
        for event, listener in pairs(listeners) do events:RemoveListener(event, listener) end
    end
    local function CheckMoments()
        for _, name in ipairs({"summon", "fusion"}) do
            if not told[name] then Tour.Miss("The battle has gone by without a " .. name) end
        end
        for name in pairs(BUFFS) do
            if not told[name] then Tour.Miss("The battle has gone by without the buff " .. name) end
        end
    end
    return StopWatching, CheckMoments
end

return Moments
