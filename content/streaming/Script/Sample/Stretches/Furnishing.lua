local Home = require("Sample/Home")

local bus = Game.CBus.Instance
local Engine = Game.Engine
local laidTable, goldfish = 90400012, 70800001

-- Drags a piece with the pointer, from its middle to where a point in the world is seen.
local function Drag(home, piece, to)
    local lens = home.cam:GetComponent(Engine.Camera)
    local function PointAt(position)
        local pixel = lens:WorldToScreenPoint(position)
        Engine.Input.MovePointer({x = pixel.x, y = pixel.y})
        Tour.Wait(2)
    end
    PointAt(piece.BoxBounds.center)
    Engine.Input.SetButton(0, true)
    Tour.Wait(2)
    PointAt(to)
    Engine.Input.SetButton(0, false)
    Tour.Wait(2)
end

-- Puts a new piece into the middle of the lounge.
local function Add(home, id, ufid)
    home:AddFurniture(0, id, ufid, false)
    home:ReleaseMoveFurniture()
    Tour.Wait(2)
    return home:GetFurnitureByUfid(ufid)
end

local function Design(home, lounge)
    home:DesignMode()
    Tour.WaitUntil("The design view", function() return not home.isTween end)
    local first = Add(home, Home.crate, "11")
    Drag(home, first, first.BoxBounds.center + Engine.Vector3(-3.5, 0, 0))
    local second = Add(home, Home.crate, "12")
    Drag(home, second, first.BoxBounds.center)
    assert(second.PosZ == 1, "the crates aren't stacked")

    local bench = Add(home, Home.bench, "13")
    Drag(home, bench, home:GetFurnitureByUfid("2").BoxBounds.center + Engine.Vector3(0, 0.5, 0))
    assert(home:IsRoomTileError(0), "the bench isn't in the table's way")
    print("The player stacks two crates and drags a bench into the table:")
    Home.PrintFloor(lounge)

    home:RemoveSelectFurniture(0)
    home:ChangeFurnitureSkin(0, "2", laidTable)
    assert(not home:IsRoomTileError(0))
    home:FreeMode()
end

local function SaveAndLoad(home, lounge)
    local saved = home:GetRoomJson(0)
    home:CleanRoom(0)
    home:LoadJson(0, saved)
    Tour.Wait(2)
    assert(#home:GetRoomJson(0) == #saved and home:GetFurnitureByUfid("2").SkinId == laidTable)
    print("The bench goes, the table is laid, and the room comes back from " .. #saved .. " bytes of JSON:")
    Home.PrintFloor(lounge)
end

-- Prints a picture, brighter pixels as denser characters.
local function PrintPicture(picture)
    local shades, drawn = ".:-=+*#%@", 0
    for y = picture.height - 1, 0, -1 do
        local row = ""
        for x = 0, picture.width - 1 do
            local pixel = picture:GetPixel(x, y)
            local shade = math.ceil((pixel.r + pixel.g + pixel.b) / 3 * #shades)
            if pixel.a > 0 then drawn = drawn + 1 end
            row = row .. (pixel.a > 0 and shades:sub(shade, shade) or " ")
        end
        print("    " .. row)
    end
    assert(drawn > 0, "the picture is empty")
end

local function Photograph(home)
    print("The room's thumbnail, in characters:")
    PrintPicture(home:GetThumbnailByRoomJson(home:GetRoomJson(0), 1100, 500, 6, 1.5, 80, 18))
end

local function WatchTheFish(home)
    bus:GetManager("HomeCreatureManager"):AddFurCreatureNum("1", goldfish, 3)
    local tank = home:GetFurnitureByUfid("1")
    local fish, swum, last = tank.viewPart.lstCreatures[1], 0
    for _ = 1, 60 * 60 do
        coroutine.yield()
        local position = fish:GetTran().position
        assert(tank.BoxBounds:Contains(position), "a fish has left the tank")
        swum, last = swum + Engine.Vector3.Distance(position, last or position), position
    end
    assert(swum > 1)
    print("Three goldfish swim about their tank for a minute")
end

return function()
    print("-- The home: furnishing the lounge (~ fish tank, T table, c crate, B bench)")
    local home = Home.Enter()
    Design(home, home:GetRoom(0))
    SaveAndLoad(home, home:GetRoom(0))
    Photograph(home)
    WatchTheFish(home)
end
