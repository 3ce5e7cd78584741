return function()
    print("-- Clothes")
    local Engine = Game.Engine
    local passenger = Engine.GameObject.Instantiate(Engine.Resources.Load("Figures/Passenger", Engine.GameObject))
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
end
