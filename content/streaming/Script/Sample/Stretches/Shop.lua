local Account = require("Sample/Account")

local pay, Call = Game.PayLuaface, Account.Call

return function()
    print("-- A purchase")
    if not PlayerData.pid then Account.SignIn() end
    local before = assert(Call("main.index", {}).gems)
    pay.InitMgr({"gems"})
    local order = Call("shop.order", {goodId = "gems"}).orderId
    local result, receipt, signature = Tour.Await("The purchase", function(done)
        pay.MainPay(('{"goodId": "gems", "orderId": "%s"}'):format(order), done)
    end)
    local proof = {receipt = receipt, signature = signature}
    local granted = Call("shop.verify", proof)
    pay.MainConsume(result)
    assert(tonumber(assert(granted.gems, granted.msg)) > tonumber(before), "The gems weren't granted")
    print(("The store is paid, the server checks the receipt, and %s gems become %s"):format(before, granted.gems))

    assert(not Call("shop.verify", proof).gems, "The receipt counted twice")
    PlayerData.serverTimeOffset = 3600
    local stale = Call("main.index", {})
    PlayerData.serverTimeOffset = 0
    assert(not stale.gems, "The server doesn't check signatures")
    print("The server refuses that receipt a second time, and a request that was signed an hour ago")
    Tour.Wait(2)
    assert(not Game.Engine.GameObject.Find("NetMask"), "The network mask stays open")
end
