local bus = Game.CBus.Instance
local sdk, pay = Game.GameSdkLuaface, Game.PayLuaface

-- Starts something that calls back, and returns what the callback gets.
local function Await(what, start)
    local results
    start(function(...) results = {...} end)
    Tour.WaitUntil(what, function() return results end)
    return table.unpack(results)
end

local function Call(methodName, params)
    return Await("The reply to " .. methodName, function(done) Net.Call(methodName, params, done, done) end)
end

local function SignIn()
    local account = Net.Decode(Await("The sign-in", function(done) sdk.SelectLogin("google", done) end))
    local index = bus:GetFactory("ProtocolFactory"):CreateProtocol(Game.ProtocolType.Index)
    index.openId, index.accessToken, index.timestamp = account.UserName, account.AccessToken, os.time()
    local reply = Net.Decode(Await("The player", function(done)
        index:SetCallback(done)
        bus:GetManager("ServerConnectManager"):Add(index)
    end))
    index:Recycle()
    PlayerData.pid = assert(reply.pid, reply.msg)
    print(("%s signs in with the phone's account on the channel %s, as player %s"):format(account.UserName, sdk.CurChannelIDLower(), reply.pid))
end

local function BuyGems()
    pay.InitMgr({"gems"})
    local order = Call("shop.order", {goodId = "gems"}).orderId
    local result, receipt, signature = Await("The purchase", function(done)
        pay.MainPay(('{"goodId": "gems", "orderId": "%s"}'):format(order), done)
    end)
    local proof = {receipt = receipt, signature = signature}
    local granted = Call("shop.verify", proof)
    pay.MainConsume(result)
    print(("The store is paid for %s, the server checks the receipt, and the player has %s gems"):format(order, assert(granted.gems, granted.msg)))
    print("The same receipt a second time: " .. Call("shop.verify", proof).msg)
end

return function()
    print("-- The game server and the store")
    SignIn()
    print("A signed request tells that the player has " .. Call("main.index", {}).gems .. " gems")
    BuyGems()

    PlayerData.serverTimeOffset = 3600
    print("A request from a clock that is an hour slow: " .. Call("main.index", {}).msg)
    PlayerData.serverTimeOffset = 0
    Tour.Wait(2)
    assert(not Game.Engine.GameObject.Find("NetMask"), "The network mask stays open")
end
