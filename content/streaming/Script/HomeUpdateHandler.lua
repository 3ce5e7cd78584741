HomeUpdateHandler = {}

-- A record as a table, or nil if there is none.
function HomeUpdateHandler.GetCA(id)
    local data = Game.CBus.Instance:GetManager("DataManager")
    return pcall(data.CacheCAToLua, data, id, false) and _dataCache[id] or nil
end
