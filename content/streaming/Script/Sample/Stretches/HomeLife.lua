-- The characters' behaviour trees are in Res/AI/Life.txt.
local Home = require("Sample/Home")
local Watch, IsIn = Home.Watch, Home.IsIn

local bus = Game.CBus.Instance
local Engine = Game.Engine
local States = Game.oriv.home.enCharacterStates
local steward, traveller, neighbour, cat, teacher = 70000101, 70000102, 70000103, 70000104, 70000105
local dinerRoom, diner = 81200002, 81400001

local function Chat(people, home)
    home:OpenHome(1)
    local host = people:CreateCharacter(neighbour, 1, 3) -- on the tile (0, 3)
    local function Bubble(part)
        local bubble = host.view.transform:Find("talkBubble(Clone)/" .. part)
        return bubble and bubble.gameObject.activeInHierarchy and bubble
    end
    Watch("The offer of a chat", function() return Bubble("Button") end)
    print("A neighbour walks up to the steward, and a bubble offers a chat")
    Tour.Tap({transform = {position = home.cam:GetComponent(Engine.Camera):WorldToScreenPoint(Bubble("Button").position)}})
    Watch("The chat", function() return Bubble("Text") end)
    print("The player taps it, and they talk")
    Watch("The end of the chat", function() return host.aiPart.curTree == "Life:Rest" end)
end

local function Carry(character, home)
    local lens, from = home.cam:GetComponent(Engine.Camera), character.curTile
    home.cam:SetCameraPosx(from.centerPosition.x)
    Tour.Wait(2)
    local function PointAt(offset)
        local pixel = lens:WorldToScreenPoint(from.centerPosition + offset)
        Engine.Input.MovePointer({x = pixel.x, y = pixel.y})
        Tour.Wait(2)
    end
    PointAt(Engine.Vector3(0, 2, 0))
    Engine.Input.SetButton(0, true)
    Watch("The long press", function() return IsIn(character, States.pick) end)
    PointAt(Engine.Vector3(-3.5, 2, 0))
    Engine.Input.SetButton(0, false)
    Tour.Wait(2)
    assert(character.curTile.x < from.x, "the character wasn't carried")
    Watch("Its next walk", function() return IsIn(character, States.move) end)
end

local function LiveInTheCoaches(home)
    local people = bus:GetManager("HomeCharacterManager")
    people:CreateAll({"", string.format('{"%d": [true, true]}', steward)})
    Chat(people, home)
    people:RecycleCharacterById(neighbour)

    people:SetSitNum(2) -- so many stay seated
    local guest = people:CreateCharacter(traveller, 1, home.TileIdxParam + 2)
    local passenger = people:CreatePassengerCharacter("p1", teacher, "", -1, 2)
    Watch("Sitting down", function() return people.curPassengerSitNum == 2 end)
    assert(IsIn(guest, States.work) and IsIn(passenger, States.work))
    Home.PrintFloor(home:GetRoom(1), "The steward is at the reception; a traveller and a passenger find the benches")

    Carry(guest, home)
    Carry(passenger, home)
    print("The player picks each of them up and sets them down to the left; they go on with their day")
    people:SetSitNum(0)

    local tom, visited, count = people:CreatePet("tom", cat, 0, false, 9 * home.TileIdxParam + 4), {}, 0
    PlayerData.pets.tom = tom
    Carry(tom, home)
    print("The cat is carried a little way too")
    Watch("The cat's round", function()
        if not visited[tom.RoomIdx] then visited[tom.RoomIdx], count = true, count + 1 end
        return count == 3
    end)
    home.cam:SetCameraPosx(tom.view.transform.position.x)
    Tour.Wait(2)
    print("Then it goes through all three coaches")
end

local function DineAtTheStation()
    local store = bus:GetManager("HomeStationStoreManager")
    store:Create(dinerRoom)
    store:Load(diner)
    store:CreateSpeicalCharacter(steward, dinerRoom, 0)
    local customers, fed = {}, {}
    for i, guest in ipairs({traveller, teacher, neighbour}) do
        customers[i] = store:CreateCustom(guest, 0, false, 7 + i, 5, "Life:Dine")
    end
    Watch("A queue of three", function()
        for x = 4, 6 do
            if #store.room.floorMap:GetTileVO(x, 2).homeCharacter == 0 then return false end
        end
        return true
    end)
    Home.PrintFloor(store.room, "In the station's diner, three customers queue at the counter")
    Watch("The last one's leaving", function()
        for i, customer in pairs(customers) do
            if IsIn(customer, States.work) and customer.pickPart.foodObj then
                fed[#fed + 1], customers[i] = i, nil
                if #fed == 1 then print("Each orders, collects a dish and eats it at the table") end
            end
        end
        return store:GetCustomNum() == 0
    end)
    assert(#fed == 3, "a customer left hungry")
    print("Then they leave")
    store:QuitStationStore()
end

return function()
    print("-- Life in the home (@ a character, R reception, B bench, T table)")
    LiveInTheCoaches(Home.Enter())
    DineAtTheStation()
end
