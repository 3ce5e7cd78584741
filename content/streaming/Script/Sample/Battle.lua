-- The sample battle. Its tables are in content/GameRes/Config.
local bus = Game.CBus.Instance

local CREW_LEVEL = 5
local SEED = 2024

local Battle = {
    level = "The blocked tunnel",
    crew = {"Guard", "Stoker", "Scout", "Engineer", "Doctor"}, -- the first one leads
}

local function AddRole(replays, name)
    -- The record, no skin, three skill levels, the level, and no awakening, talents or trust.
    local arguments = {bus:GetFactory("UnitFactory"):GetCA(name).id, -1, 1, 1, 1, CREW_LEVEL, 0, 0, 0}
    local function Append(...) table.move({...}, 1, select("#", ...), #arguments + 1, arguments) end
    for _ = 1, 3 * 7 do Append(-1, 0) end -- three empty equipment slots, each with six sub-stats
    Append(-1, -1, -1, 1) -- the usual number of cards, on team 1
    replays:AddRole(table.unpack(arguments))
end

local function FactsOf(result)
    local best
    for _, role in pairs(result.roleInfoList) do
        if not best or role.damage > best.damage then best = role end
    end
    local facts = {
        bus:GetManager("LevelManager").currentLevel.ca.levelName,
        ("%d:%02d minutes"):format(result.duration // 60, result.duration % 60),
        ("%d of the crew still stand"):format(result.survivor),
    }
    if best then facts[#facts + 1] = ("%s dealt the most damage: %d"):format(best.name, best.damage) end
    return table.concat(facts, "\n")
end

local function ShowResult()
    local result = bus:GetManager("BattleControlManager"):GetTeamData(1).battleData.BattleResult
    local panel = bus:GetManager("BattleUIManager").result
    panel.transform:Find("Facts"):GetComponent(Game.Engine.Label).text = FactsOf(result)
    if result.survivor > 0 then -- as when the time is up
        panel.transform:Find("Lose/Title"):GetComponent(Game.Engine.Label).text = "The fight is over"
    end
    panel:ShowResult(result.isWin)
    return result.isWin
end

-- Both sides stand within the width of a 16:9 screen. A narrower one shows as much, and so more above and below.
local function FitCamera()
    local narrowness = 16 / 9 / (Game.Engine.Screen.width / Game.Engine.Screen.height)
    if narrowness <= 1 then return end
    local camera = bus:GetManager("CameraManager").MainCamera
    camera.fieldOfView = 2 * math.deg(math.atan(math.tan(math.rad(camera.fieldOfView / 2)) * narrowness))
end

-- Opens the battle's scene behind the loading screen. `onOpened` may be nil, and so may `onOver`, which gets whether the battle was won.
function Battle.Open(level, onOpened, onOver)
    local replays = bus:GetManager("ReplayManager")
    replays:InitBattle(bus:GetFactory("LevelFactory"):GetCA(level or Battle.level).id, SEED)
    for _, name in ipairs(Battle.crew) do AddRole(replays, name) end
    replays:RegBattleFinishCallback(function()
        local isWon = ShowResult()
        if onOver then onOver(isWon) end
    end)
    local panels = bus:GetManager("UIManager")
    panels:OpenLoading("", "", function()
        if bus.IsClearing then return panels:CloseLoading() end -- the player has left meanwhile
        bus:ChangeScene("Battle", nil, function()
            FitCamera()
            bus:GetManager("UIManager"):CloseLoading()
            if onOpened then onOpened() end
        end)
    end)
end

function Battle.Enter(level)
    Tour.Await("The battle", function(done) Battle.Open(level, done) end)
end

-- Runs `speed` battle steps in each fixed step, without the battle's log, until the returned value is closed.
function Battle.SetSpeed(speed)
    local setting = Game.GameSetting.Instance
    local usualSpeed, isLogged = setting.processSpeed, setting.logSwitch_battle
    setting.processSpeed, setting.logSwitch_battle = speed, false
    return setmetatable({}, {__close = function()
        setting.processSpeed, setting.logSwitch_battle = usualSpeed, isLogged
    end})
end

return Battle
