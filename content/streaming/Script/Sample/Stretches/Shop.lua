local Account = require("Sample/Account")
local Shop = require("Sample/Shop")

local Call = Account.Call

return function()
    print("-- A purchase")
    Tour.GoTo("Main")
    local before = PlayerData.gems
    print(("The player has %d gems, and taps the shop's button"):format(before))
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Shop)
    Tour.WaitUntil("The purchase", function() return PlayerData.gems > before end)
    print(("The store is paid, the server checks the receipt, and %d gems become %d"):format(before, PlayerData.gems))

    assert(not Call("shop.verify", Shop.purchase.proof).gems, "The receipt counted twice")
    PlayerData.serverTimeOffset = 3600
    local stale = Call("main.index", {})
    PlayerData.serverTimeOffset = 0
    assert(not stale.gems, "The server doesn't check signatures")
    print("The server refuses that receipt a second time, and a request that was signed an hour ago")
    Tour.Wait(2)
    assert(not Game.Engine.GameObject.Find("NetMask"), "The network mask stays open")
end
