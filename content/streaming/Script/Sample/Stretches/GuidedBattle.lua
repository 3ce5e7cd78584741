-- A first battle, in which a scripted pointer does what the tutorial asks. See Config/GuildanceFactory.xml.
local SampleBattle = require("Sample/Battle")
local Lesson = require("Sample/Lesson")
local bus = Game.CBus.Instance
local Node, IsShown, Tip, Operations = Lesson.Node, Lesson.IsShown, Lesson.Tip, Lesson.Operations
local Await, AwaitGuidance, IsDone, Drag = Lesson.Await, Lesson.AwaitGuidance, Lesson.IsDone, Lesson.Drag

local control, screen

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
    local page = 0
    while panels:IsPanelOpened(url) do
        page = page + 1
        assert(control.currentState == Game.BattleControlManager.State.FirstGuildance and page < 10)
        print(("Page %d of the rules. The battle waits until the last one has been turned"):format(page))
        Tour.Tap(require("UIBattle_tutorial/UIBattle_tutorialView").Btn_Next)
    end
    AwaitGuidance("Welcome")
end

local function PlayTheCard()
    AwaitGuidance("Ask for a card")
    assert(Game.OEF.Instance.isSysPause and IsShown("Guildance/GuildanceMask") and IsShown("Guildance/Group_Drag"))
    local card, before = screen:GetCard(0), Operations()
    print(("The fight stops, and all goes dark but \"%s\": \"%s\""):format(card.cardProperty.card.ca.name, Tip()))

    Drag(screen:GetCard(1), 400)
    Drag(card, -400)
    assert(not IsDone("Card dropped") and Game.OEF.Instance.isSysPause, "The tutorial accepted a wrong move")
    Drag(card, 400, function() print("While the right card is held over the field, the place for it is marked in red") end)
    assert(IsDone("Card dropped") and Operations() == before + 1 and not IsShown("Guildance/GuildanceMask"))
    print("There the card is played. Another card didn't move, and a drop in the wrong place came back")
end

local function Discard()
    AwaitGuidance("Ask for a discard")
    local before = Operations()
    Tour.Wait(2)
    print(("Now only the button for a new hand is lit: \"%s\""):format(Tip()))
    Tour.Tap(Node("Guildance/GuildanceMask")) -- where the light is
    AwaitGuidance("Hand discarded")
    Await("The discard", function() return Operations() > before end)
    Tour.Wait(90) -- the cards fly to their places
    print("A tap swaps the hand")
end

return function()
    print("-- A first battle, with a tutorial")
    local _ <close> = SampleBattle.SetSpeed(1)
    local _ <close> = Lesson.Enter("First lesson")
    control, screen = bus:GetManager("BattleControlManager"), bus:GetManager("BattleUIManager").battleUI

    HearTheGuard()
    ReadTheRules()
    PlayTheCard()
    Discard()

    AwaitGuidance("Praise")
    Tour.Wait(2)
    print(("The bandits fall: \"%s\""):format(Tip()))
    Await("The end", function() return bus:GetManager("LevelManager").IsGameOver end)
    Lesson.Finish()
    assert(control:GetTeamData(1).battleData.BattleResult.isWin)
end
