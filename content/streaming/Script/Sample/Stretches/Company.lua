-- The behaviour trees of the people at the train are in Res/AI/Passenger_New.txt, the others in Life.txt beside it.
local Home = require("Sample/Home")
local Watch, IsIn = Home.Watch, Home.IsIn

local bus = Game.CBus.Instance
local States = Game.oriv.home.enCharacterStates
local steward, traveller, neighbour, captain = 70000101, 70000102, 70000103, 70000063
local dinerRoom, diner = 81200002, 81400001
local benchInCoach2 = "6"
local uninterruptible = "不能打断" -- the tag of a character that follows an order

local function PassByTheTrain()
    Tour.GoTo("Main")
    local crowd, Find = bus:GetManager("MainSceneCharacterManager"), Game.Engine.GameObject.Find
    crowd:InitNpcPos()
    for action = 0, 4 do crowd:CreateNpc(steward, action, true) end -- talk, run, walk, and stand in two places
    crowd:CreatePassengers({traveller, neighbour, traveller, captain, traveller}, true)
    assert(Find("Traveller"), "the passengers aren't there")
    Tour.Wait(60)
    print("Five passengers walk or run past the train and out of sight, while others stay there to talk")
    Watch("The passengers' leaving", function() return not Find("Traveller") end)
    assert(Find("Steward"), "nobody stays")
    crowd:RecycleAll()
end

local function UseByOrder(people)
    local guest = people:CreateCharacter(traveller, 2, -1)
    people:StartOp(guest, benchInCoach2, 0, 8) -- with the way there
    Watch("The ordered use", function() return IsIn(guest, States.work) end)
    people:ChangeOpFurniture(traveller, benchInCoach2, 1)
    assert(guest.curTile == guest.workPart.opTile and guest.tagPart:Find(uninterruptible) == 1)
    print("A guest is sent to a bench, and moves up a seat")
    Watch("Its end", function() return guest.tagPart:Find(uninterruptible) == 0 end)
    print("Then it is its own master again")
    return guest
end

local function SitDownTogether(people, guest)
    local host = people:CreateCharacter(neighbour, 2, -1)
    host.aiPart:Play("Life:Gather")
    Watch("Sitting down together", function() return IsIn(host, States.work) and IsIn(guest, States.work) end)
    Home.PrintFloor(bus:GetManager("HomeManager"):GetRoom(2), "A neighbour fetches the guest, and they sit down at the table together")
    Watch("Their parting", function() return not host.groupPart.group and not guest.groupPart.group end)
end

local function EatInTheStore()
    local store = bus:GetManager("HomeStationStoreManager")
    store:Create(dinerRoom)
    store:Load(diner)
    store.effectPath = "Home/Prefabs/Yum"
    local customer = store:CreateCustom(traveller, 0, true, 0, 0, "Life:Dine")
    Tour.Wait(10) -- for the furniture
    store:HideAll()
    store:CreateRole({traveller, captain})
    store:CreatFoodList(2, "Home/Prefabs/Dish")
    store:CreateNPC({steward})
    assert(not customer.view.activeSelf)
    store:ShowEffect(true)
    store:TempCharacterPlay("dorm_sit", true, nil)
    Tour.Await("The end of the meal", function(done)
        store:PlayGenerAni("dorm_sit", false, done)
        Tour.Wait(10)
        print("The captain and a guest eat in the store while its customers are out of the way")
    end)
    store:AfterStorePlay()
    assert(customer.view.activeSelf)
    store:QuitStationStore()
end

return function()
    print("-- Company: people pass the train, sit down together, and eat in the store")
    PassByTheTrain()
    Home.Enter():OpenHome(2)
    local people = bus:GetManager("HomeCharacterManager")
    SitDownTogether(people, UseByOrder(people))
    EatInTheStore()
end
