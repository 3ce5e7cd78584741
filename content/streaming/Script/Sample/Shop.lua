-- Buys gems for real money: the server opens an order, the phone's store takes the payment, and the server checks the
-- store's receipt.
local Shop = {}

local pay = Game.PayLuaface

-- Sends the last purchase's receipt to the server. If the player has logged out meanwhile, the next sign-in does.
function Shop.Redeem()
    local purchase = Shop.purchase
    if not PlayerData.pid or not purchase or purchase.isSettled then return end
    local function Settle(reply)
        purchase.isSettled = true
        pay.MainConsume(purchase.result)
        if PlayerData.pid and reply.gems then PlayerData.gems = tonumber(reply.gems) end
    end
    Net.Call("shop.verify", purchase.proof, Settle, Settle) -- it refuses a receipt that has counted
end

-- The store's result may be a refusal, which names no product.
function Shop.TakePurchase(result, receipt, signature)
    if Net.Decode(result).Success ~= "true" then return end
    Shop.purchase = {result = result, proof = {receipt = receipt, signature = signature}}
    Shop.Redeem()
end

function Shop.BuyGems()
    pay.InitMgr({"gems"})
    Net.Call("shop.order", {goodId = "gems"}, function(order)
        local good = ('{"goodId": "gems", "orderId": "%s"}'):format(order.orderId)
        pay.MainPay(good, Shop.TakePurchase)
    end)
end

return Shop
