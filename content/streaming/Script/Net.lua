-- Calls of the game server. A reply is a JSON object whose "rc" is 0 on success.
Net = {}

-- Reads a flat JSON object; all values become strings.
function Net.Decode(json)
    local members = {}
    for name, value in json:gmatch('"([%w_]+)":%s*"?([^",}\n]*)') do members[name] = value end
    return members
end

function Net.Callback(text, onSuccess, onFailure, methodName)
    local reply = Net.Decode(text)
    if reply.rc == "0" then return onSuccess(reply) end
    if onFailure then return onFailure(reply) end
    Game.Engine.Log.Error(("The server refused %s: %s"):format(methodName, reply.msg))
end

function Net.Call(methodName, params, onSuccess, onFailure)
    Game.CBus.Instance:GetManager("ServerConnectManager"):Add(methodName, params, onSuccess, onFailure)
end

-- The server answers with the highest guide number that it has been told.
function Net.SendGuideNO(methodName, guideNO, seconds)
    Net.Call(methodName, {guideNO = guideNO, seconds = seconds}, function(reply)
        PlayerData.guideNO = tonumber(reply.guideNO)
        Game.CBus.Instance:GetManager("GuideManager"):SetGuideNO(PlayerData.guideNO)
    end)
end
