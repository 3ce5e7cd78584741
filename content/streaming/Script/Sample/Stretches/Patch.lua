local bus = Game.CBus.Instance

-- This is how a bug is fixed without waiting for the next build.
return function()
    print("-- A script takes the place of one of the program's operations")
    local ticket = bus:GetFactory("ItemFactory"):GetCA("站台票")
    local function Print(when) print(when .. " record 11400001 is " .. bus:GetCA(11400001).idCN) end
    Print("Before,")
    Game.HotPatch.FillSlot("CBus", "GetCA", function() return ticket end)
    Print("Patched,")
    Game.HotPatch.FillSlot("CBus", "GetCA", nil)
    Print("Given back,")
end
