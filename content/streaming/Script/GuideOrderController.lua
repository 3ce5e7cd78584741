-- Carries out the orders of guides. The sample's only kind waits for a click on one button of a panel.
GuideOrderController = {}

local isFinished = false

function GuideOrderController.ExcuteOrder(id)
    local order = HomeUpdateHandler.GetCA(id, "GuideOrderFactory")
    local guides = Game.CBus.Instance:GetManager("GuideManager")
    isFinished = guides:SetGuide(order.panel, order.handler, function() isFinished = true end)
end

function GuideOrderController.IsCurrentOrderFinish()
    return isFinished
end

function GuideOrderController.GetJumpToOrderId()
    return -1
end
