-- A first battle, in which a scripted pointer does what the tutorial asks. See Config/GuildanceFactory.xml.
local SampleBattle = require("Sample/Battle")
local bus, Engine = Game.CBus.Instance, Game.Engine
local Input = Engine.Input

local control, guidances, screen

local function Node(path) return screen.main.transform:Find(path) end
local function IsShown(path) return Node(path).gameObject.activeInHierarchy end
local function Tip() return Node("Guildance/GuildanceTips/Tip/context"):GetComponent(Engine.Label).text end
local function Operations() return #bus:GetManager("ReplayManager").replay.operationLogList end

local function Await(what, isTrue)
    for _ = 1, 5 * 60 * 60 do
        if isTrue() then return end
        coroutine.yield()
    end
    error(what .. " doesn't come")
end

local function IsDone(name)
    local wanted = bus:GetFactory("GuildanceFactory"):GetCA(name).id
    for _, id in ipairs(guidances.excutedGuildanceID) do
        if id == wanted then return true end
    end
    return false
end

local function AwaitGuidance(name) Await(name, function() return IsDone(name) end) end

local function Drag(widget, x)
    local from = widget.transform.position
    local to = {x = Engine.Screen.width / 2 + x * Engine.Screen.height / 1080, y = Engine.Screen.height / 2 - 70}
    for _, move in ipairs({{from, true}, {to, true}, {to, false}}) do
        Input.MovePointer({x = move[1].x, y = move[1].y})
        Input.SetButton(0, move[2])
        Tour.Wait(2)
    end
    Tour.Wait(30)
end

local function HearTheGuard()
    local panels, url = bus:GetManager("UIManager"), "UI/Dialog/Dialog"
    Await("The guard", function() return panels:IsPanelOpened(url) end)
    Tour.Wait(10)
    local dialogue = require("UIDialog/UIDialogView")
    print(("A story scene comes first, in the battle itself: \"%s\""):format(dialogue.Txt_Line.Txt.text))
    Tour.Tap(dialogue.Btn_Next)
end

local function ReadTheRules()
    local panels, url = bus:GetManager("UIManager"), "UI/Battle/Tutorial/Battle_tutorial"
    Await("The picture tutorial", function() return panels:IsPanelOpened(url) end)
    Tour.Wait(30) -- the panel fades in
    local pages = 0
    while panels:IsPanelOpened(url) do
        assert(control.currentState == Game.BattleControlManager.State.FirstGuildance and pages < 10)
        Tour.Tap(require("UIBattle_tutorial/UIBattle_tutorialView").Btn_Next)
        pages = pages + 1
    end
    AwaitGuidance("Welcome")
    print(("The battle waits until %d pages of pictures have been turned"):format(pages))
end

local function PlayTheCard()
    AwaitGuidance("Ask for a card")
    assert(Game.OEF.Instance.isSysPause and IsShown("Guildance/GuildanceMask") and IsShown("Guildance/Group_Drag"))
    local card, before = screen:GetCard(0), Operations()
    print(("The fight stops, and all goes dark but \"%s\": \"%s\""):format(card.cardProperty.card.ca.name, Tip()))

    Drag(screen:GetCard(1), 400)
    Drag(card, -400)
    assert(not IsDone("Card dropped") and Game.OEF.Instance.isSysPause, "The tutorial accepted a wrong move")
    Drag(card, 400)
    assert(IsDone("Card dropped") and Operations() == before + 1 and not IsShown("Guildance/GuildanceMask"))
    print("Another card doesn't move, and a drop in the wrong place comes back. On the marked ground the card is played")
end

local function Discard()
    AwaitGuidance("Ask for a discard")
    local tip, before = Tip(), Operations()
    Tour.Tap(Node("Guildance/GuildanceMask")) -- where the light is
    AwaitGuidance("Hand discarded")
    Await("The discard", function() return Operations() > before end)
    print(("\"%s\" A tap on the lit button swaps the hand"):format(tip))
end

return function()
    print("-- A first battle, with a tutorial")
    local _ <close> = SampleBattle.SetSpeed(1)
    SampleBattle.Enter("First lesson")
    Engine.GameObject.Find("/Canvas"):GetComponent(Engine.Canvas).scaleFactor = Engine.Screen.height / 1080
    control, guidances = bus:GetManager("BattleControlManager"), bus:GetManager("GuildanceManager")
    screen = bus:GetManager("BattleUIManager").battleUI

    HearTheGuard()
    ReadTheRules()
    PlayTheCard()
    Discard()

    local _ <close> = SampleBattle.SetSpeed(10)
    Await("The end", function() return bus:GetManager("LevelManager").IsGameOver end)
    assert(IsDone("Praise") and control:GetTeamData(1).battleData.BattleResult.isWin)
    print(("The bandits fall: \"%s\""):format(Tip()))
end
