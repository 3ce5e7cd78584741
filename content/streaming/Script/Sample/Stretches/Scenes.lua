return function()
    print("-- There and back")
    local bus = Game.CBus.Instance
    local function Say() print("The main scene shows the scene " .. bus:GetManager("MainManager").curSceneName) end
    Tour.GoTo("Main")
    Say()
    require("Sample/Home").Enter()
    Say()
    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Station)
    Tour.AwaitInnerScene("Station")
    Say()
    Tour.GoTo("Login")
    print("The game is in the scene " .. bus.currentScene)
end
