-- Carries out the orders of guides. The sample has two kinds: they wait for a click on one button of a panel, or for a
-- key frame of an animation.
GuideOrderController = {}

local bus, Engine = Game.CBus.Instance, Game.Engine
local isFinished, awaitedKey, pointer = false, nil, nil

-- Shows an arrow above the button, or below one at the top of the screen.
local function PointAt(order)
    local panel, button = order.panel:match("[^/]*$"), order.handler:match("_(.*)_Click$")
    local target = require("UI" .. panel .. "/UI" .. panel .. "View")[button].transform
    local template = bus:GetManager("ResManager"):GetRes("UI/Guide/Pointer", Engine.GameObject, "#guide")
    pointer = Engine.GameObject.Instantiate(template, target)
    if target.position.y < Engine.Screen.height / 2 then return end
    local arrow, hint = pointer.transform:Find("Arrow"), pointer.transform:Find("Hint")
    arrow.localEulerAngles = Engine.Vector3(0, 0, 180)
    for part, distance in pairs({[arrow] = -75, [hint] = -180}) do
        part.anchorMin, part.anchorMax = Engine.Vector2(0.5, 0), Engine.Vector2(0.5, 0)
        part.anchoredPosition = Engine.Vector2(0, distance)
    end
end

local function HidePointer()
    if pointer then Engine.GameObject.Destroy(pointer) end
    pointer = nil
end

local function Finish()
    isFinished = true
    HidePointer()
end

function GuideOrderController.ExcuteOrder(id)
    local order = HomeUpdateHandler.GetCA(id, "GuideOrderFactory")
    isFinished, awaitedKey = false, order.key
    HidePointer()  -- of a guide that was dropped
    if order.key then return end
    isFinished = bus:GetManager("GuideManager"):SetGuide(order.panel, order.handler, Finish)
    if not isFinished then PointAt(order) end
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
