-- Fights the sample level, then plays its replay string back. The tables are in content/GameRes/Config.
local SampleBattle = require("Sample/Battle")
local Moments = require("Sample/Moments")
local bus = Game.CBus.Instance
local Event = Game.Enum_Event
local State = Game.BattleControlManager.State

local PLAYBACK_SPEED = 60 -- battle steps in each fixed step
local LONGEST = 5 * 60 * 60 -- frames

local function Append(list, ...)
    for _, value in ipairs({...}) do list[#list + 1] = value end
end

local function Names(units)
    local names = {}
    for _, unit in ipairs(units) do Append(names, unit.ca.name) end
    return table.concat(names, ", ")
end

-- Tells the battle as it goes: one line for each wave, with the cards that were played, and one for each turning point.
local function Narrate(control, levels)
    local units, Say = bus:GetManager("UnitManager"), Moments.Say
    local played, listeners = {}, {}

    listeners[Event.BattleStatus_BattleStart] = function()
        Say(("Wave %d: %s"):format(levels.currentEnemyWave, Names(units:GetUnitList(2))))
    end
    listeners[Event.BattleStatus_BattleEnd] = function()
        Say(("Cleared. %s played: %s"):format(control.isUseCardAI and "The card AI" or "The script", table.concat(played, ", ")))
        played = {}
    end
    listeners[Event.BeforeUseCard] = function(card)
        Append(played, card.card.ca.name)
        if card.isLeaderCard then Say("The leader card is unlocked and played: " .. card.card.ca.name) end
    end
    listeners[Event.UnitKilled] = function(unit)
        if unit.selfMask == 1 or unit.ca.isBoss then Say("Falls: " .. unit.ca.name) end
    end
    return Moments.Watch(listeners)
end

-- Plays the first card that it can pay for at the first enemy, as a player's touch would.
local function PlayByHand(team)
    local enemy = bus:GetManager("UnitManager"):GetUnitList(2)[1]
    if not enemy then return end -- the next wave is on its way
    for _, card in ipairs(team.cardSystem.hand) do
        if card:IsEnoughCost() and card.card:IsReady() and card.card:IsCanBeUsed() then
            return team:AddOperation(card.handIndexLogical, enemy.x_SN, enemy.z_SN, enemy.uniqueId, false, -1)
        end
    end
end

-- Runs the prepared battle to its end, and returns its result.
local function Fight(eachStep)
    local control, levels = bus:GetManager("BattleControlManager"), bus:GetManager("LevelManager")
    while not levels.IsGameOver do
        if control:GetBattleFrame() > LONGEST then error("The battle doesn't end") end
        if eachStep then eachStep(control, levels) end
        coroutine.yield()
    end
    return control:GetTeamData(1).battleData.BattleResult
end

local function PrintResult(result)
    print(("%s after %d seconds; %d of the crew stand"):format(result.isWin and "Won" or "Lost", result.duration, result.survivor))
    for _, role in pairs(result.roleInfoList) do
        print(("  %-9s dealt %6d, took %5d, healed %5d"):format(role.name, role.damage, role.getHit, role.heal))
    end
end

local function FightLive()
    SampleBattle.Enter()
    local StopNarrating, CheckMoments = Narrate(bus:GetManager("BattleControlManager"), bus:GetManager("LevelManager"))
    local result = Fight(function(control, levels)
        if levels.currentEnemyWave > 1 then
            if not control.isUseCardAI then control:SetCardAIActive(true) end
        elseif control.currentState == State.Fight then
            PlayByHand(control:GetTeamData(1))
        end
    end)
    StopNarrating()
    CheckMoments()
    PrintResult(result)
    return result:GetJson()
end

local function FightTwice()
    local replays = bus:GetManager("ReplayManager")
    local result = FightLive()
    local replayString = replays.replay:Serialize()
    print("The replay string: " .. replayString)
    Tour.GoTo("Login")

    local _ <close> = SampleBattle.SetSpeed(PLAYBACK_SPEED)
    replays:SetReplay(replayString, nil)
    Tour.GoTo("Battle")
    local again = Fight():GetJson()
    if again ~= result then error(("The playback differs.\nLive:     %s\nPlayback: %s"):format(result, again)) end
    print("Played back from the string, and much faster, the battle has the same result, down to each character's statistics")
end

return function()
    print(("-- A battle: %s in \"%s\""):format(table.concat(SampleBattle.crew, ", "), SampleBattle.level))
    local _ <close> = SampleBattle.SetSpeed(1)
    FightTwice()
end
