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

-- Taps a button of the design mode that adds a piece.
local function Add(button)
    Tour.Tap(button)
    return Home.newest
end

local function FillUp(home, lounge, panel)
    local saved, tables = home:GetRoomJson(0), 0
    while Add(panel.Btn_Table) do tables = tables + 1 end
    assert(panel.Btn_Done.gameObject.activeSelf, "the player can't leave the full coach")
    Home.PrintFloor(lounge, ("With %d more tables the coach is full, and another isn't added"):format(tables))
    home:LoadJson(0, saved)
    Tour.Wait(130) -- the tip closes
end

local function Design(home, lounge)
    local panel = require("UIFurnish/UIFurnishView")
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Furnish)
    Tour.WaitUntil("The design view", function() return home.lockRoomIndex == 0 and not home.isTween end)
    FillUp(home, lounge, panel)
    local first = Add(panel.Btn_Crate)
    Drag(home, first, first.BoxBounds.center + Engine.Vector3(4.8, 0, 0))
    local second = Add(panel.Btn_Crate)
    Drag(home, second, first.BoxBounds.center)
    assert(second.PosZ == 1, "the crates aren't stacked")

    local bench = Add(panel.Btn_Bench)
    Drag(home, bench, home:GetFurnitureByUfid("2").BoxBounds.center + Engine.Vector3(0, 0.5, 0))
    assert(home:IsRoomTileError(0), "the bench isn't in the table's way")
    Home.PrintFloor(lounge, "The player stacks two crates and drags a bench into the table")

    Tour.Tap(panel.Btn_Remove)
    home:ChangeFurnitureSkin(0, "2", laidTable)
    assert(not home:IsRoomTileError(0))
    Tour.Tap(panel.Btn_Done)
end

local function SaveAndLoad(home, lounge)
    local saved = home:GetRoomJson(0)
    home:CleanRoom(0)
    home:LoadJson(0, saved)
    home:RefreshSpecialRoomPileUpData(0)
    Tour.Wait(2)
    assert(#home:GetRoomJson(0) == #saved and home:GetFurnitureByUfid("2").SkinId == laidTable)
    Home.PrintFloor(lounge, "The bench goes, the table is laid, and the room comes back from " .. #saved .. " bytes of JSON")
end

-- Prints a picture, brighter pixels as denser characters.
local function PrintPicture(picture)
    local shades, drawn, rows = ".:-=+*#%@", 0, {}
    for y = picture.height - 1, 0, -1 do
        local row = ""
        for x = 0, picture.width - 1 do
            local pixel = picture:GetPixel(x, y)
            local shade = math.ceil((pixel.r + pixel.g + pixel.b) / 3 * #shades)
            if pixel.a > 0 then drawn = drawn + 1 end
            row = row .. (pixel.a > 0 and shades:sub(shade, shade) or " ")
        end
        rows[#rows + 1] = "    " .. row
    end
    assert(drawn > 0, "the picture is empty")
    print("The room's thumbnail, in characters:\n" .. table.concat(rows, "\n"))
end

-- Shows a picture with a white border over the main panel, 500 units high, and returns it.
local function Show(picture)
    local parent, shown = require("UIMainUI/UIMainUIView").self.transform
    for _, border in ipairs({30, 0}) do
        local place = Engine.GameObject("Photograph"):AddComponent(Engine.RectTransform)
        place.gameObject.layer = parent.gameObject.layer -- "UI", so its drags don't move the home behind it
        place:SetParent(parent, false)
        place.sizeDelta = Engine.Vector2(500 * picture.width / picture.height + border, 500 + border)
        local image = place.gameObject:AddComponent(Engine.RawImage)
        if border == 0 then image.texture = picture end
        parent, shown = place, shown or place.gameObject
    end
    return shown
end

local function Photograph(home)
    local json = home:GetRoomJson(0)
    local photograph = Show(home:GetThumbnailByRoomJson(json, 1000, 500, 6, 2, 0, 0))
    PrintPicture(home:GetThumbnailByRoomJson(json, 1000, 500, 6, 2, 80, 18))
    Engine.GameObject.Destroy(photograph)
end

-- Through a camera of its own, which a drag on its picture turns.
local function LookAround(home)
    local x = home.cam.transform.position.x
    local view = Show(home:CameraViewCoach(Engine.Vector3(x, 2.4, -10)))
    local function DragTo(offset)
        Engine.Input.MovePointer({x = view.transform.position.x + offset, y = view.transform.position.y})
        Tour.Wait(2)
    end
    DragTo(-50)
    Engine.Input.SetButton(0, true)
    DragTo(-50)
    DragTo(50)
    Engine.Input.SetButton(0, false)
    local turned = Engine.GameObject.Find("tempCamera").transform.eulerAngles.y - 360
    assert(math.abs(turned + 20) < 0.1, "the view has turned to " .. turned)
    print("The player steps into the coach and looks around, towards the fish tank")
    home:EndCameraViewCoach()
    Engine.GameObject.Destroy(view)
end

local function WatchTheFish(home)
    bus:GetManager("HomeCreatureManager"):AddFurCreatureNum("1", goldfish, 3)
    local tank = home:GetFurnitureByUfid("1")
    Tour.Await("The close-up", function(done)
        home:CamFocusToFurniture("1", Engine.Vector3(0, -0.3, -2), 1, false, false, done)
    end)
    local swum, last = 0, {}
    for _ = 1, 60 * 60 do
        coroutine.yield()
        for i, fish in ipairs(tank.viewPart.lstCreatures) do
            local position = fish:GetTran().position
            assert(tank.BoxBounds:Contains(position), "a fish has left the tank")
            swum, last[i] = swum + Engine.Vector3.Distance(position, last[i] or position), position
        end
    end
    assert(swum > 1)
    print("Three goldfish swim about their tank for a minute")
    Tour.Await("The way back", function(done) home:CamFocusEnd(done) end)
end

return function()
    print("-- The home: furnishing the lounge (~ fish tank, T table, c crate, B bench)")
    local home = Home.Enter()
    Design(home, home:GetRoom(0))
    SaveAndLoad(home, home:GetRoom(0))
    Photograph(home)
    LookAround(home)
    WatchTheFish(home)
end
