local bus = Game.CBus.Instance

return function()
    print("-- The tables, in the form " .. Game.GameSetting.Instance.factoryDataType)
    local items = bus:GetFactory("ItemFactory")
    local ticket = items:GetCA("站台票")
    print("By name: " .. ticket.idCN .. " is record " .. ticket.id)
    print("By id: " .. bus:GetCA(11400001).idCN)
    local quest = bus:GetCA(98000000)
    print("From a table that only scripts know: " .. quest:GetValue("tons") .. " t of " .. quest:GetValue("goods"))
end
