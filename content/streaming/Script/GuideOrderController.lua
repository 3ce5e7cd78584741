-- Carries out the orders of guides. The sample has two kinds: they wait for a click on one button of a panel, or for a
-- key frame of an animation.
GuideOrderController = {}

local isFinished, awaitedKey = false, nil

function GuideOrderController.ExcuteOrder(id)
    local order = HomeUpdateHandler.GetCA(id, "GuideOrderFactory")
    isFinished, awaitedKey = false, order.key
    if order.key then return end
    local guides = Game.CBus.Instance:GetManager("GuideManager")
    isFinished = guides:SetGuide(order.panel, order.handler, function() isFinished = true end)
end

function GuideOrderController.AnimatorTrigger(key)
    isFinished = isFinished or key == awaitedKey
end

function GuideOrderController.IsCurrentOrderFinish()
    return isFinished
end

function GuideOrderController.GetJumpToOrderId()
    return -1
end
