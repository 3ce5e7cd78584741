local Account = require("Sample/Account")

return function()
    print("-- Logging out and in again")
    Tour.GoTo("Main")
    local gems = assert(Account.Call("main.index", {}).gems)
    Account.LogOut()
    assert(not PlayerData.pid, "The scripts still know the player")
    print("Back at the login panel, the game has forgotten the player")

    local finished = {}
    for attempt = 1, 2 do
        Account.SignIn(function() finished[#finished + 1] = attempt end)
        Tour.Wait(1) -- the phone's account answers, but not yet the server
    end
    Tour.WaitUntil("The second attempt", function() return finished[#finished] == 2 end)
    assert(#finished == 1, "The first attempt to sign in would enter the game, too")

    Account.Enter()
    assert(Account.Call("main.index", {}).gems == gems, "The gems are lost")
    print(("The player signs in again, and still has %s gems"):format(gems))
end
