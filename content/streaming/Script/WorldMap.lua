-- What the world map asks of the scripts.
local bus = Game.CBus.Instance

MapNeedleData = {}

function MapNeedleData.CheckNeedleShow(id) return not (PlayerData.tappedPins[id] and bus:GetCA(id).justOnce) end
function MapNeedleData.NeedClickCheck(id) PlayerData.tappedPins[id] = true end

MapEventController = {}

-- The sample keeps its flags on the phone, and answers in the server's place.
function MapEventController.SetFlag(sid, id)
    local operations = bus:GetCA(id).opes
    for _, operation in pairs(operations) do
        Game.MapSessionManager.SetGlobalFlag(operation.flagKey, operation.flagValue)
    end
    bus:GetManager("MapSessionManager"):ProtocolCallback(sid, "SetFlag", "{}")
end
