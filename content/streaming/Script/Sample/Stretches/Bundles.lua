local bus = Game.CBus.Instance

return function()
    print("-- Assets from bundles")
    local Engine = Game.Engine
    local resources, setting = bus:GetManager("ResManager"), Game.GameSetting.Instance
    setting.logSwitch_resLoader = true -- the loader tells what it opens for whom, and what it closes

    local shop = Engine.GameObject("Shop")
    local coal = resources:GetRes("UI/Icon/Goods/Coal", Engine.Sprite, shop)
    print("The shop shows " .. coal.name)
    local isPainted = false
    resources:AddPreload("Train/Paint/GreenPaint", Engine.Texture, Game.ResManager.ResType.Other, "#train",
        function(order) isPainted = true end)
    while not isPainted do coroutine.yield() end
    print(resources.resloader:dump(false))

    print("The shop closes; the next time the loader looks, nobody holds the icons any more")
    Engine.GameObject.Destroy(shop)
    coroutine.yield()
    resources:UnloadRes("Train/Paint/GreenPaint", false, "#train") -- it only looks when something was loaded or released
    while resources.resloader:dump(false):find("ui/icon/goods", 1, true) do coroutine.yield() end
    setting.logSwitch_resLoader = false
end
