local Account = require("Sample/Account")

return function()
    print("-- Signing in")
    Account.Enter()
    print(("A tap on \"Get on board\" signs in with the phone's account, as player %s, and brings the main panel")
        :format(PlayerData.pid))
end
