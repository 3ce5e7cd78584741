-- Buys gems for real money: the server opens an order, the phone's store takes the payment, and the server checks the
-- store's receipt.
local Shop = {}

local pay = Game.PayLuaface

-- Asks the server how many gems the player has. `onAnswer` may be nil.
function Shop.RefreshGems(onAnswer)
    Net.Call("main.index", {}, function(reply)
        PlayerData.gems = tonumber(reply.gems)
        if onAnswer then onAnswer() end
    end)
end

-- The store's result may be a refusal, which names no product.
function Shop.TakePurchase(result, receipt, signature)
    if Net.Decode(result).Success ~= "true" then return end
    Shop.proof = {receipt = receipt, signature = signature}
    Net.Call("shop.verify", Shop.proof, function(granted)
        pay.MainConsume(result)
        PlayerData.gems = tonumber(granted.gems)
    end)
end

function Shop.BuyGems()
    pay.InitMgr({"gems"})
    Net.Call("shop.order", {goodId = "gems"}, function(order)
        local good = ('{"goodId": "gems", "orderId": "%s"}'):format(order.orderId)
        pay.MainPay(good, Shop.TakePurchase)
    end)
end

return Shop
