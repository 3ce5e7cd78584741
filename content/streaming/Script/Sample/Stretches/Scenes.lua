return function()
    print("-- There and back")
    for _, scene in ipairs({"Main", "Login"}) do
        Tour.GoTo(scene)
        print("The game is in the scene " .. Game.CBus.Instance.currentScene)
    end
end
