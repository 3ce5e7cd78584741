local Account = require("Sample/Account")

return function()
    print("-- Signing in")
    local name = Account.SignIn()
    print(("%s signs in with the phone's account on the channel %s, as player %s")
        :format(name, Game.GameSdkLuaface.CurChannelIDLower(), PlayerData.pid))
    Account.Enter()
    print("A tap on the login panel's button brings the loading screen, then the main panel")
end
