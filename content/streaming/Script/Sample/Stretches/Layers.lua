-- Added in any order; each layer draws the farthest first.
local bus = Game.CBus.Instance

return function()
    print("-- What is drawn over what: layers first, then distance")
    Tour.GoTo("Main")
    local Engine, Layer = Game.Engine, Game.Enum_Effect.Enum_OrderType
    bus:RegManager("LayerManager", Game.LayerManager, Game.Enum_System.OperationType.Destroy)
    bus:GetManager("LayerManager"):InitParams()
    local card = bus:GetManager("ResManager"):GetRes("OriginPack/UI/Look/Panel", Engine.Sprite, "#tour")
    local things = {}
    local function Place(name, depth, layer, color)
        local thing = Engine.GameObject(name)
        thing.transform.position = Engine.Vector3(2.4 * #things - 5, 10.4 - 1.5 * #things, depth)
        thing.transform.localScale = Engine.Vector3(14, 5, 1)
        local picture = thing:AddComponent(Engine.SpriteRenderer)
        picture.sprite, picture.color = card, color
        local label = Engine.GameObject("label"):AddComponent(Engine.TextMesh)
        label.text = name
        label.transform.position = thing.transform.position + Engine.Vector3(0, 0, -0.1)
        label.transform:SetParent(thing.transform)
        thing:AddComponent(Game.SortedRenderer).orderType = layer
        things[#things + 1] = thing
    end
    Place("passenger", 1, Layer.Battle, Engine.Color(0.4, 0.7, 0.42, 1))
    Place("smoke", 2, Layer.Top, Engine.Color(0.5, 0.55, 0.62, 1))
    Place("signal", 5, Layer.Battle, Engine.Color(0.8, 0.27, 0.25, 1))
    Place("platform", 9, Layer.Ground, Engine.Color(0.6, 0.45, 0.3, 1))
    Place("train", 3, Layer.Battle, Engine.Color(0.3, 0.4, 0.6, 1))
    Tour.Wait(2)
    local function OrderOf(thing) return thing:GetComponent(Engine.SpriteRenderer).sortingOrder end
    table.sort(things, function(a, b) return OrderOf(a) < OrderOf(b) end)
    local orders = {}
    for i, thing in ipairs(things) do orders[i] = thing.name .. " " .. OrderOf(thing) end
    print("From back to front, with their sorting orders: " .. table.concat(orders, ", "))
    for _, thing in ipairs(things) do Engine.GameObject.Destroy(thing) end
end
