-- Both lessons. The second one shows the kinds of orders and conditions that the first one, of the first hour, doesn't
-- need. See Config/GuildanceFactory.xml.
local SampleBattle = require("Sample/Battle")
local Lesson = require("Sample/Lesson")
local bus = Game.CBus.Instance
local Node, IsShown, Await = Lesson.Node, Lesson.IsShown, Lesson.Await
local AwaitGuidance, IsDone = Lesson.AwaitGuidance, Lesson.IsDone

local control, screen, team

local function Names(pile, count)
    local names = {}
    for index = 1, count do names[index] = pile[index].card.ca.name end
    return table.concat(names, ", ")
end

local function WatchTheFilm()
    Tour.Wait(30)
    assert(control.currentState == Game.BattleControlManager.State.FirstGuildance and not IsDone("The film"))
    print("The battle waits for the end of a film")
    AwaitGuidance("The film")
    AwaitGuidance("The scene")
    Tour.Wait(90) -- the smoke rises
    print("Smoke fills the tunnel, and a pillar makes way")
end

local function LookAtTheFlares()
    AwaitGuidance("The flares are dealt")
    Tour.Wait(60) -- the card slides to the hand, and is enlarged
    assert(not IsDone("The flares are taken back"))
    print("\"Signal flares\" is dealt, and enlarged until the next press. Then it is taken back")
    Tour.Tap(screen.main)
    AwaitGuidance("The flares are taken back")
end

local function SwapTheHand()
    local next = Names(team.cardSystem.deck, 2)
    Tour.Wait(30) -- the card goes
    print("A finger points at the button for a new hand")
    Tour.Tap(Node("CardArea/BtnRefresh"))
    AwaitGuidance("The hand is swapped")
    assert(Names(team.cardSystem.hand, 2) == next)
    Tour.Wait(60) -- the cards fly to their places
    print(("The new hand begins with the cards that the tutorial has laid on the deck: %s"):format(next))
    AwaitGuidance("The shovel is raised")
    print("The charged leader card sets off the Stoker, and his shovel the Scout")
end

local function PickTheFuel()
    AwaitGuidance("Fuel is offered")
    Await("The offer", function() return IsShown("TeamCards") end)
    Tour.Wait(2)
    print("The new hand has landed, and there is fuel to pick from")
    local offer = {}
    for index = 0, 3 do
        local entry = Node("TeamCards/TeamCard" .. index)
        local name = entry:Find("SkillName"):GetComponent(Game.Engine.Label).text
        if entry.gameObject.activeInHierarchy then offer[name] = entry end
    end
    Tour.Tap(offer["Lump of coal"])
    assert(not IsDone("Fuel is picked"), "The tutorial accepted a wrong card")
    Tour.Tap(offer["Briquette"])
    AwaitGuidance("Fuel is picked")
    Tour.Wait(2)
    print("Only the briquette could be picked. The tunnel goes dark until the next press")
    Tour.Tap(Node("Guildance/GuildanceMask"))
    AwaitGuidance("The tunnel lights up")
end

local function LightTheFire()
    local briquette
    Await("The briquette", function()
        for index = 0, #team.cardSystem.hand - 1 do
            local widget = screen:GetCard(index)
            if widget and widget.cardProperty.card.ca.name == "Briquette" then briquette = widget end
        end
        return briquette and not briquette.isTweening
    end)
    Lesson.Drag(briquette, 400)
    AwaitGuidance("The fire is lit")
    Await("The end", function() return bus:GetManager("LevelManager").IsGameOver end)
    assert(IsDone("Somebody is hurt") and not IsDone("A drill that never comes"))
    assert(not team.battleData.BattleResult.isWin)
    print("With the briquette played, the lesson is over. It counts as lost")
end

local function CheckThatAllIsShown()
    for _, name in ipairs({"GuildanceConditionFactory", "GuildanceOrderFactory"}) do
        local factory = bus:GetFactory(name)
        for _, kind in ipairs(factory.ModNames) do
            local class = getmetatable(factory:GetMod(kind).classType)
            assert(Lesson.shown[class] or class == "ConditionBase", "The lessons don't show the kind " .. kind)
        end
    end
end

return function()
    require("Sample/Stretches/GuidedBattle")()
    Tour.GoTo("Main")

    print("-- A second lesson")
    local _ <close> = SampleBattle.SetSpeed(1)
    local _ <close> = Lesson.Enter("Second lesson")
    control, screen = bus:GetManager("BattleControlManager"), bus:GetManager("BattleUIManager").battleUI
    team = control:GetTeamData(1)
    WatchTheFilm()
    LookAtTheFlares()
    SwapTheHand()
    PickTheFuel()
    LightTheFire()
    Lesson.Finish()
    CheckThatAllIsShown()
end
