local bus = Game.CBus.Instance

return function()
    print("-- A passenger changes clothes")
    local Engine, resources = Game.Engine, bus:GetManager("ResManager")
    local template = resources:GetRes("Figures/Passenger", Engine.GameObject, "#tour")
    local passenger = Engine.GameObject.Instantiate(template)
    local figure = passenger:GetComponent(Engine.SkeletonAnimation)
    local function Look()
        local coat, hat = figure:GetAttachment("coat"), figure:GetAttachment("hat")
        return "a " .. coat.path .. " and " .. (hat and "a " .. hat.path or "no hat")
    end
    local before = Look()
    local winter = string.format('{"1": {"resPath": "%s", "skinPath": "%s"}}', "Figures/Clothes", "winter")
    Game.CharacterUtil.ChangeSpineSkin(figure, passenger, winter, true)
    print("The passenger came in " .. before .. ", and leaves in " .. Look())
    Engine.GameObject.Destroy(passenger)
    resources:UnloadRes("Figures/Passenger", true, "#tour")
end
