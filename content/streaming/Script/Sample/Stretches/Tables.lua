local bus = Game.CBus.Instance

return function()
    print("-- Tables, read in their form " .. Game.GameSetting.Instance.factoryDataType)
    local items = bus:GetFactory("ItemFactory")
    local ticket = items:GetCA("站台票")
    print("Found by name: the platform ticket, " .. ticket.idCN .. ", is record " .. ticket.id)
    print("Found by id: record 11400001 is the copper coin, " .. bus:GetCA(11400001).idCN)
    local quest = bus:GetCA(98000000)
    print("From a table that only scripts know: " .. quest:GetValue("tons") .. " t of " .. quest:GetValue("goods"))
end
