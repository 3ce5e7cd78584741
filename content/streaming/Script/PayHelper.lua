-- Takes a purchase that no script waits for: the game was closed, or the shop was left, before the store's answer came.
PayHelper = {}

function PayHelper.OnRestoreCharge(result, receipt, signature)
    require("Sample/Shop").TakePurchase(result, receipt, signature)
end
