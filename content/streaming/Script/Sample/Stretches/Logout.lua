local Account = require("Sample/Account")

return function()
    print("-- Logging out and in again")
    Tour.GoTo("Main")
    local gems = assert(Account.Call("main.index", {}).gems)
    Account.LogOut()
    assert(not PlayerData.pid, "The scripts still know the player")
    print("Back at the login panel, the game has forgotten the player")

    Account.Enter()
    assert(Account.Call("main.index", {}).gems == gems, "The gems are lost")
    print(("The player signs in again, and still has %s gems"):format(gems))
end
