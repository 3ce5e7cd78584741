local Account = require("Sample/Account")

return function()
    print("-- Signing in")
    Account.Enter(function()
        local percentage = require("UILoading/UILoadingView").Txt_Percent.transform.position
        assert(percentage.y > 0, "The loading screen's texts are below the screen")
        print("The loading screen shows how far the train is")
    end)
    print(("A tap on \"Get on board\" signs in with the phone's account, as player %s, and brings the main panel")
        :format(PlayerData.pid))
end
