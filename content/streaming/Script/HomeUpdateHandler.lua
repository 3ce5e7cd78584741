HomeUpdateHandler = {}

_dataCache = {} -- the data manager exports records into it

-- A record as a table, or nil if there is none.
function HomeUpdateHandler.GetCA(id, factoryName)
    local bus = Game.CBus.Instance
    local data = bus:GetManager("DataManager")
    if id > 0 and not _dataCache[id] and bus:HasFactory(factoryName) then pcall(data.CacheCAToLua, data, id, false) end
    return _dataCache[id]
end
