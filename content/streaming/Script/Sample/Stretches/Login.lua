return function()
    print("-- The login panel")
    local bus = Game.CBus.Instance
    local panels, loading = bus:GetManager("UIManager"), bus:GetManager("LoadingManager")
    local view = require("UILogin/UILoginView")
    Tour.Wait(10) -- the loading screen closes
    print(panels:GetCurrentPanelURL() .. " is open and shows " .. view.Txt_Player.Txt.text)

    Tour.Tap(view.Btn_Enter)
    assert(loading.isLoading, "The tap didn't reach the button's script")
    Tour.WaitUntil("The main panel", function() return panels:IsPanelOpened("UI/MainUI/MainUI") end)
    assert(loading.loadingPercent > 0, "The scene reported no progress")
    print("A tap on its button loads the main scene behind the loading screen, and opens " .. panels:GetCurrentPanelURL())
    Tour.Wait(10)
    Tour.GoTo("Login")
end
