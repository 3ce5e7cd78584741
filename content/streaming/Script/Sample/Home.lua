-- The sample's home: three coaches, of which the first is the lounge.
local Home = {table = 81300010, crate = 81300011, reception = 81300016, tank = 81300017, bench = 81300018,
    dinerTable = 81300019}
local lastUfid = 6 -- of the pieces below

local bus = Game.CBus.Instance
local saloon = 81200001
local letters = {[Home.table] = "T", [Home.dinerTable] = "T", [Home.crate] = "c", [Home.reception] = "R",
    [Home.tank] = "~", [Home.bench] = "B"}

-- Each piece is {record id, ufid, column, row}.
local function Layout(pieces)
    for i, piece in ipairs(pieces) do
        pieces[i] = string.format('"%d":[{"id":%d,"ufid":%d,"skinId":0,"x":%d,"y":%d,"z":0}]', i - 1, table.unpack(piece))
    end
    return "{" .. table.concat(pieces, ",") .. "}"
end

-- Shows the home in the main scene.
function Home.Open()
    require("Sample/Places").Show("Home", function()
        local home = bus:GetManager("HomeManager")
        home:RefreshData({saloon, saloon, saloon}, PlayerData.rooms or {
            Layout({{Home.tank, 1, 1, 0}, {Home.table, 2, 8, 1}}),
            Layout({{Home.reception, 3, 5, 1}, {Home.bench, 4, 9, 0}}),
            Layout({{Home.table, 5, 2, 1}, {Home.bench, 6, 8, 0}}),
        })
        home:RefreshRoomPileUpData()
        home:OpenHome(0)
    end)
end

-- Puts a new piece near the middle of the coach that is being furnished, if there is room. `Home.newest` is nil if not.
function Home.Add(id)
    local home = bus:GetManager("HomeManager")
    lastUfid = lastUfid + 1
    home:AddFurniture(home.lockRoomIndex, id, tostring(lastUfid), false)
    Home.newest = home:GetFurnitureByUfid(tostring(lastUfid))
    if Home.newest.isBlock then -- it stands in other pieces
        home:RemoveSelectFurniture(home.lockRoomIndex)
        Home.newest = nil
        CommonTips.OpenTips("There is no room for that.", true)
    end
    home:ReleaseMoveFurniture()
end

-- Ends the furnishing, and remembers it.
function Home.Keep()
    local home = bus:GetManager("HomeManager")
    home:FreeMode()
    PlayerData.rooms = {home:GetRoomJson(0), home:GetRoomJson(1), home:GetRoomJson(2)}
end

-- Taps the main panel's button for the home, unless that is open, and returns its manager.
function Home.Enter()
    Tour.GoTo("Main")
    if bus:GetManager("MainManager").curSceneName ~= "Home" then
        Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Home)
        Tour.AwaitInnerScene("Home")
    end
    return bus:GetManager("HomeManager")
end

-- Tells what happened, with a plan of the room's floor from the back wall on. A stack shows its height, a conflict
-- "!", a character "@".
function Home.PrintFloor(room, story)
    local floor, rows = room.floorMap, {}
    for y = 0, room.ca.CoachZ - 1 do
        local row = ""
        for x = 0, room.ca.CoachX - 1 do
            local tile = floor:GetTileVO(x, y)
            local pieces = tile.homeFurniture
            row = row .. " " .. (tile.isError and "!" or #tile.homeCharacter > 0 and "@" or #pieces > 1 and #pieces or
                pieces[1] and letters[pieces[1].ca.id] or ".")
        end
        rows[#rows + 1] = "   " .. row
    end
    print(story .. ":\n" .. table.concat(rows, "\n"))
end

-- Waits for something that characters do. Their behaviour trees draw lots, so this takes up to five minutes of the
-- game's time.
function Home.Watch(what, isTrue)
    for _ = 1, 5 * 60 * 60 do
        if isTrue() then return end
        coroutine.yield()
    end
    error(what .. " doesn't happen", 2)
end

function Home.IsIn(character, state) return character.stateMachine.curState.staType == state end

return Home
