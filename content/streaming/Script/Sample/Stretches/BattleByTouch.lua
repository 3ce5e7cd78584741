-- Plays the sample battle on its screen with a scripted pointer, and tells what the screen shows.
local SampleBattle = require("Sample/Battle")
local Moments = require("Sample/Moments")
local bus, Engine = Game.CBus.Instance, Game.Engine
local Input, Find = Engine.Input, Engine.GameObject.Find
local State, Say = Game.BattleControlManager.State, Moments.Say

local LONGEST = 5 * 60 * 60 -- steps

local control, levels, units, panels, screen, team

local function Node(path) return screen.main.transform:Find(path) end
local function TextOf(path) return Node(path):GetComponent(Engine.Label).text end
local function IsShown(path) return Node(path).gameObject.activeInHierarchy end
local function Operations() return #bus:GetManager("ReplayManager").replay.operationLogList end

-- Returns what `find` returns, once it does.
local function Await(what, find)
    for _ = 1, LONGEST do
        local found = find()
        if found then return found end
        assert(not levels.IsGameOver, "The battle is over before " .. what)
        coroutine.yield()
    end
    error(what .. " doesn't come")
end

local function Enemy()
    if control.currentState ~= State.Fight then return nil end
    for _, unit in ipairs(units:GetUnitList(2)) do
        if unit.isAlive then return unit end
    end
end

local function PointOn(unit)
    return bus:GetManager("CameraManager").MainCamera:WorldToScreenPoint({x = unit.x_SN / 10000, y = 0, z = unit.z_SN / 10000})
end

local function MoveTo(point)
    Input.MovePointer({x = point.x, y = point.y})
    Tour.Wait(2)
end

local function SetButton(isDown)
    Input.SetButton(0, isDown)
    Tour.Wait(2)
end

local function Press(widget)
    repeat -- a card that was just drawn is still sliding to its place
        local place = widget.transform.position
        MoveTo(place)
    until math.abs(widget.transform.position.x - place.x) < 1
    SetButton(true)
    assert(screen.pressedCard, "The press didn't reach a card")
    return screen.pressedCard.cardProperty.card.ca.name
end

local function Hand()
    local widgets = {}
    for index = 1, #team.cardSystem.hand do widgets[#widgets + 1] = screen:GetCard(index - 1) end
    return widgets
end

local function HandNames()
    local names = {}
    for index, widget in ipairs(Hand()) do names[index] = widget.cardProperty.card.ca.name end
    return table.concat(names, ", ")
end

local function IsHandAtRest()
    for _, widget in ipairs(Hand()) do
        if widget.isTweening then return false end
    end
    return #Hand() == #team.cardSystem.hand and #Hand() > 0
end

local function Playable(isWanted)
    if not Enemy() or not IsHandAtRest() then return nil end
    for _, widget in ipairs(Hand()) do
        local card = widget.cardProperty.card
        if isWanted(card.ca.atkAreaType) and widget.cardProperty:IsEnoughCost() and card:IsReady() and card:IsCanBeUsed() then
            return widget
        end
    end
end
local function Any() return true end

-- Drags a card to the first enemy and drops it there. `whileAimed` may look at the screen before that.
-- Returns its name, or false if it came too late.
local function Play(widget, whileAimed)
    local before, point = Operations(), PointOn(Enemy())
    local name = Press(widget)
    MoveTo(point)
    local isTooLate = not Enemy() -- the wave has ended meanwhile
    if whileAimed and not isTooLate then whileAimed() end
    SetButton(false)
    Tour.Wait(30) -- it flies off
    assert(isTooLate or Operations() > before, name .. " wasn't played")
    return not isTooLate and name
end

-- Plays other cards until `find` finds something.
local function PlayUntil(what, find, isSpare)
    return Await(what, function()
        local found = find()
        local spare = not found and Playable(isSpare or Any)
        if spare then Play(spare) end
        return found
    end)
end

local function CancelACard()
    local widget, before = Await("a card", function() return Playable(Any) end), Operations()
    local place = widget.transform.position
    local name = Press(widget)
    assert(control.isBulletTime and panels:IsPanelOpened("UI/Battle/Prefab/CardDes"))
    Tour.Wait(30) -- the panel fades in
    Say(("Pressing \"%s\" slows the battle and describes the card"):format(name))
    MoveTo(PointOn(Enemy()))
    assert(Find("ArrowUnit(Clone)"), "No arrow follows the pointer")
    Say("An arrow follows the pointer, and a red mark on the energy bar shows what the card will cost")
    MoveTo(place)
    SetButton(false)
    Tour.Wait(30) -- the slow motion runs out, and the card returns
    assert(Operations() == before and not control.isBulletTime, "The card wasn't cancelled")
    Say("Back over the hand, nothing is played")
end

local function PlayAimedCards()
    local aims = {
        {"onto the field", function(area) return area == "VariableArea" or area == "TargetArea" or area == "FixedArea" end},
        {"onto a unit", function(area) return area == "Single" end},
    }
    while #aims > 0 do
        local aim
        local widget = PlayUntil("a card to aim", function()
            for index, wanted in ipairs(aims) do
                local found = Playable(wanted[2])
                if found then
                    aim = index
                    return found
                end
            end
        end, function(area) return not aims[1][2](area) and not aims[#aims][2](area) end)
        local enemy = Enemy().ca.name
        Play(widget, function()
            assert(Find("Attack area"), "The ground shows no area")
            local name = widget.cardProperty.card.ca.name
            Say(("\"%s\" is dragged %s: its area lights up under the %s"):format(name, table.remove(aims, aim)[1], enemy))
        end)
    end
end

local function Discard()
    local button = Node("CardArea/BtnRefresh")
    PlayUntil("the discard button", function() return Enemy() and team:IsDiscardBtnReady() and IsHandAtRest() end)
    local before = HandNames()
    Tour.Tap(button)
    assert(not team:IsDiscardBtnReady(), "The hand wasn't discarded")
    Tour.Wait(60)
    Await("the new hand", IsHandAtRest)
    Say(("The discard button swaps %s for %s"):format(before, HandNames()))
end

local function PlayLeaderCard()
    local name = PlayUntil("the leader card", function()
        return Enemy() and team.cardSystem.isLeaderCardEnable and Play(screen.leaderCard)
    end)
    Say(("The leader card lights up, and is dragged out: \"%s\""):format(name))
end

local function Pause()
    Tour.Tap(Node("Other/BtnConfig"))
    local frame = control:GetBattleFrame()
    Tour.Wait(30)
    assert(control:GetBattleFrame() == frame, "The battle goes on behind the pause panel")
    Say("The pause panel holds the battle until its button is tapped")
    Tour.Tap(require("UIBattlePause/UIBattlePauseView").Btn_Resume)
    Tour.Wait(30) -- the panel fades out
    assert(control:GetBattleFrame() > frame, "The battle doesn't resume")
end

local weatherIcon = "WeatherEnv/Environment/Group_Icon/WeatherIconList"

local function LookAtTheWeather()
    if not IsShown(weatherIcon) then return Tour.Miss("This battle has no weather") end -- a hot patch may skip it
    local icon = Node(weatherIcon)
    local description = Node("WeatherEnv/Environment/Group_WeatherDes/WeatherDesList"):GetComponent(Engine.CanvasGroup)
    assert(description.alpha == 0, "The weather is described before the player asks")
    Tour.Tap(icon)
    assert(description.alpha == 1, "The weather isn't described")
    Say("A tap on the weather's icon describes it, and another hides that again")
    Tour.Tap(icon)
    assert(description.alpha == 0, "The weather's description stays")
end

local function LookAtTheDeck()
    Tour.Tap(Node("CardArea/Deck/ScaleUnit/BtnIcon"))
    Tour.Wait(30) -- the panel fades in
    assert(panels:IsPanelOpened("UI/CardYardOnBattle/CardYard"))
    Say("A tap on the deck lists its cards, and those that have been played")
    Tour.Tap(require("UICardYard/UICardYardView").Btn_Close)
    Tour.Wait(30) -- the panel fades out
end

local function CountShown(root)
    local count = 0
    for index = 0, root.childCount - 1 do
        if root:GetChild(index).gameObject.activeSelf then count = count + 1 end
    end
    return count
end

-- Each returns a line once its thing is on the screen.
local sights = {
    weather = function()
        return IsShown(weatherIcon) and Find("Draught")
            and "Dust blows through the tunnel, and the weather has an icon"
    end,
    ground = function()
        local icons = Node("WeatherEnv/Environment/Group_Icon/IconList")
        if CountShown(icons) == 0 then return nil end
        Tour.Wait(2) -- the icon moves to its place
        Tour.Tap(icons:GetChild(0))
        assert(screen.environment.isDesShow, "What is on the ground isn't described")
        Tour.Wait(30) -- the description unfolds
        return "Coals burn on the ground, and a tap on their icon says what they do"
    end,
    totals = function()
        local root = Find("/DmgNumber/Combo")
        return root and CountShown(root.transform) > 0 and "The hits of one card add up in a larger number"
    end,
    numbers = function()
        local root = Find("/DmgNumber/NA")
        return root and CountShown(root.transform) > 2 and Find("Spark") and "Sparks fly, and damage numbers float up"
    end,
    trail = function()
        if not Find("Comet") then return nil end
        Tour.Wait(18) -- it is half-way
        return "A played card sends a trail of light to the pile of played cards"
    end,
    boss = function()
        local display = "Group_BossStatus/BossStatus"
        return IsShown(display) and ("The boss display appears in wave %s: %s")
            :format(TextOf("Group_Count/Img_Wave/Txt_Wave"), TextOf(display .. "/Name/Text"))
    end,
}

local function WatchAutomaticPlay()
    Tour.Tap(Node("Other/Btn_AutoBattle"))
    assert(control.isUseCardAI and IsShown("Other/Btn_AutoBattle/Group_On"), "Automatic play didn't start")
    Say("Automatic play is switched on")
    local seen = {}
    Await("the end", function()
        for name, Look in pairs(sights) do
            if not seen[name] then
                seen[name] = Look()
                if seen[name] then Say(seen[name]) end
            end
        end
        return levels.IsGameOver
    end)
    for name in pairs(sights) do
        if not seen[name] then Tour.Miss("The screen never showed the " .. name) end
    end
end

local function LeaveByTheResult()
    local isWon = team.battleData.BattleResult.isWin
    if not isWon then Tour.Miss("This time the battle is lost") end
    local button = bus:GetManager("BattleUIManager").result.transform:Find("Next")
    Tour.WaitUntil("The result's button", function() return button.gameObject.activeInHierarchy end)
    assert(not screen.main.activeInHierarchy)
    Tour.Wait(120) -- the button lights up
    Say("The result panel replaces the screen: " .. (isWon and "won" or "lost"))
    Tour.Tap(button)
    Tour.WaitUntil("The main scene", function() return panels:IsPanelOpened("UI/MainUI/MainUI") end)
    Tour.Wait(30) -- the panel fades in
    print("Its button leads back to the train")
end

-- `Enter` leads to the battle in another way than the usual one.
return function(Enter)
    print(("-- A battle: \"%s\""):format(SampleBattle.level))
    local _ <close> = SampleBattle.SetSpeed(1)
    Enter = Enter or SampleBattle.Enter
    Enter()
    control, levels = bus:GetManager("BattleControlManager"), bus:GetManager("LevelManager")
    units, panels = bus:GetManager("UnitManager"), bus:GetManager("UIManager")
    screen, team = bus:GetManager("BattleUIManager").battleUI, control:GetTeamData(1)
    local StopWatching = Moments.Watch({})

    Await("the fight", function() return Enemy() and IsHandAtRest() end)
    Say(("%d figures with %d health bars face each other. The hand fans out: %s; the deck says %s")
        :format(#Engine.GameObject.FindAll(Engine.SkeletonAnimation), #Engine.GameObject.FindAll(Game.HpBar),
            HandNames(), TextOf("CardArea/Deck/CardNum")))
    CancelACard()
    Pause()
    LookAtTheWeather()
    PlayAimedCards()
    LookAtTheDeck()
    Discard()
    PlayLeaderCard()
    WatchAutomaticPlay()
    StopWatching()
    LeaveByTheResult()
end
