local bus = Game.CBus.Instance

return function()
    print("-- Assets lie in bundles; the loader's log tells which it opens for whom, and which it closes")
    local Engine = Game.Engine
    local resources, setting = bus:GetManager("ResManager"), Game.GameSetting.Instance
    setting.logSwitch_resLoader = true

    local shop = Engine.GameObject("Shop")
    local coal = resources:GetRes("UI/Icon/Goods/Coal", Engine.Sprite, shop)
    print("The shop shows " .. coal.name)
    local isPainted = false
    resources:AddPreload("Train/Paint/GreenPaint", Engine.Texture, Game.ResManager.ResType.Other, "#train",
        function(order) isPainted = true end)
    while not isPainted do coroutine.yield() end
    print("The loader lists the open bundles with who needs them, then what is loaded of them")
    print(resources.resloader:dump(false))

    print("The shop closes. The next time the loader looks, nobody needs its icons")
    Engine.GameObject.Destroy(shop)
    coroutine.yield()
    resources:UnloadRes("Train/Paint/GreenPaint", false, "#train") -- a collection runs only after a load or release
    while resources.resloader:dump(false):find("ui/icon/goods", 1, true) do coroutine.yield() end
    setting.logSwitch_resLoader = false
end
