-- Added in any order; each layer draws the farthest first.
local bus = Game.CBus.Instance

return function()
    print("-- What is drawn over what: layers first, then distance")
    local Engine, Layer = Game.Engine, Game.Enum_Effect.Enum_OrderType
    bus:RegManager("LayerManager", Game.LayerManager, Game.Enum_System.OperationType.Destroy)
    bus:GetManager("LayerManager"):InitParams()
    local things = {}
    local function Place(name, depth, layer)
        local thing = Engine.GameObject(name)
        thing.transform.position = Engine.Vector3(0, 0, depth)
        thing:AddComponent(Engine.SpriteRenderer)
        thing:AddComponent(Game.SortedRenderer).orderType = layer
        things[#things + 1] = thing
    end
    Place("passenger", 1, Layer.Battle)
    Place("smoke", 2, Layer.Top)
    Place("signal", 5, Layer.Battle)
    Place("platform", 9, Layer.Ground)
    Place("train", 3, Layer.Battle)
    Tour.Wait(2)
    local function OrderOf(thing) return thing:GetComponent(Engine.SpriteRenderer).sortingOrder end
    table.sort(things, function(a, b) return OrderOf(a) < OrderOf(b) end)
    for i, thing in ipairs(things) do things[i] = thing.name .. " " .. OrderOf(thing) Engine.GameObject.Destroy(thing) end
    print("From back to front, with their sorting orders: " .. table.concat(things, ", "))
end
