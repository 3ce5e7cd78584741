-- What the world map asks of the scripts.
local bus = Game.CBus.Instance

MapNeedleData = {tapped = {}}

function MapNeedleData.CheckNeedleShow(id) return not (MapNeedleData.tapped[id] and bus:GetCA(id).justOnce) end
function MapNeedleData.NeedClickCheck(id) MapNeedleData.tapped[id] = true end

-- For the next player. The flags would outlive even the manager.
function MapNeedleData.Clear()
    MapNeedleData.tapped = {}
    Game.MapSessionManager.globalFlagObj:Clear()
end

MapEventController = {}

-- The sample keeps its flags on the phone, and answers in the server's place.
function MapEventController.SetFlag(sid, id)
    local operations = bus:GetCA(id).opes
    for _, operation in pairs(operations) do
        Game.MapSessionManager.SetGlobalFlag(operation.flagKey, operation.flagValue)
    end
    bus:GetManager("MapSessionManager"):ProtocolCallback(sid, "SetFlag", "{}")
end
