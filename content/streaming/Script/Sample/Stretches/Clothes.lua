local bus = Game.CBus.Instance

return function()
    print("-- A passenger changes clothes")
    Tour.GoTo("Main")
    local Engine, resources = Game.Engine, bus:GetManager("ResManager")
    local template = resources:GetRes("Figures/Passenger", Engine.GameObject, "#tour")
    local passenger = Engine.GameObject.Instantiate(template)
    passenger.transform.position, passenger.transform.localScale = Engine.Vector3(0, 0, -6), Engine.Vector3(2, 2, 1)
    local figure = passenger:GetComponent(Engine.SkeletonAnimation)
    local function Look()
        local coat, hat = figure:GetAttachment("coat"), figure:GetAttachment("hat")
        return "a " .. coat.path .. " and " .. (hat and "a " .. hat.path or "no hat")
    end
    print("The passenger comes in " .. Look())
    local winter = string.format('{"1": {"resPath": "%s", "skinPath": "%s"}}', "Figures/Clothes", "winter")
    Game.CharacterUtil.ChangeSpineSkin(figure, passenger, winter, true)
    print("In the cold it is " .. Look())
    Engine.GameObject.Destroy(passenger)
    resources:UnloadRes("Figures/Passenger", true, "#tour")
end
