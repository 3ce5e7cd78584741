PlayerData = {uid = "1001"}

function PlayerData.GetPid()
    return PlayerData.uid
end

function PlayerData.ClearLua()
    PlayerData.uid = ""
end
