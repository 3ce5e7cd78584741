PlayerData = {
    pid = nil, -- while somebody is signed in
    signIn = nil, -- the latest attempt
    platform = "oc",
    serverTimeOffset = 0,
    gems = 0, -- as the server last said
    coaches = {70500001, 70500002, 70500002, 70500002}, -- skin ids, from the engine on
    ram = {id = 83100001, u_bid = "1"},
    rooms = nil, -- the layouts of the home's coaches, once the player has furnished one
    pets = {}, -- the characters in the home, by unique id
    tappedPins = {}, -- on the world map, by record id
    isMale = false,
    hasTicket = false, -- signed, for the train
}

function PlayerData.GetPid()
    return PlayerData.pid or ""
end

-- What panels call the player.
function PlayerData.GetLabel()
    local pid = PlayerData.GetPid()
    return pid == "" and "Guest" or "UID " .. pid
end

function PlayerData.GetPlayerLevel()
    return 1
end

function PlayerData.ClearLua()
    PlayerData.pid, PlayerData.gems, PlayerData.isMale, PlayerData.hasTicket = nil, 0, false, false
    PlayerData.rooms, PlayerData.signIn = nil, nil
    PlayerData.guideNO, PlayerData.pets, PlayerData.tappedPins = nil, {}, {}
    Game.MapSessionManager.globalFlagObj:Clear() -- the map's flags outlive even its manager
    Game.CBus.Instance:GetManager("TrainManager"):TravelOver()
end

function PlayerData.GetIndexCoachWeapon(index)
    return index == 0 and {PlayerData.ram.id} or {}
end

function PlayerData.GetCurrentDurable()
    return 100
end

function PlayerData.IsMale()
    return PlayerData.isMale
end

function PlayerData.GetFurtureStatusIcon() end

function PlayerData.GetRoleInCoachSkinPath()
    return ""
end
