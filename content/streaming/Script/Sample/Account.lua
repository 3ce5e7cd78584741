-- Signing in to the sample's game server, and out again.
local Shop = require("Sample/Shop")

local Account = {}

local bus = Game.CBus.Instance

-- Returns the server's reply, which may be a refusal.
function Account.Call(methodName, params)
    return Tour.Await("The reply to " .. methodName, function(done) Net.Call(methodName, params, done, done) end)
end

-- Signs in with the phone's account. `onDone` gets the reason if the server refuses it.
function Account.SignIn(onDone)
    local attempt = {}
    PlayerData.signIn = attempt
    local function IsOver() return PlayerData.signIn ~= attempt end -- the player has logged out or tried again
    Game.GameSdkLuaface.SelectLogin("google", function(answer)
        if IsOver() then return end
        local account = Net.Decode(answer)
        local index = bus:GetFactory("ProtocolFactory"):CreateProtocol(Game.ProtocolType.Index)
        index.openId, index.accessToken, index.timestamp = account.UserName, account.AccessToken, os.time()
        index:SetCallback(function(text)
            index:Recycle()
            if IsOver() then return end
            local reply = Net.Decode(text)
            PlayerData.pid = reply.pid
            if not reply.pid then return onDone(reply.msg) end
            Shop.Redeem()
            Net.Call("main.index", {}, function(player)
                if IsOver() then return end
                PlayerData.gems = tonumber(player.gems)
                onDone()
            end, function(refusal)
                if IsOver() then return end
                PlayerData.pid = nil
                onDone(refusal.msg)
            end)
        end)
        bus:GetManager("ServerConnectManager"):Add(index)
    end)
end

-- Taps the login panel's button, and waits for the main panel. `whileLoading` may look at the screen before that.
function Account.Enter(whileLoading)
    local panels, loading = bus:GetManager("UIManager"), bus:GetManager("LoadingManager")
    Tour.Tap(require("UILogin/UILoginView").Btn_Enter)
    Tour.WaitUntil("The loading screen", function() return loading.isLoading end)
    if whileLoading then whileLoading() end
    Tour.WaitUntil("The main panel", function() return panels:IsPanelOpened("UI/MainUI/MainUI") end)
    assert(loading.loadingPercent > 0, "The scene reported no progress")
    Tour.Wait(10)
end

function Account.AwaitLoginPanel()
    Tour.WaitUntil("The login panel", function()
        local isOpen = bus.currentScene == "Login" and bus:GetManager("UIManager"):IsPanelOpened("UI/Login/Login")
        return isOpen and require("UILogin/UILoginView").self:GetComponent(Game.Engine.CanvasGroup).alpha == 1
    end)
    Tour.Wait(10) -- the loading screen closes
end

function Account.LogOut()
    local sounds = bus:GetManager("SoundManager") -- music outlasts scenes, and the login panel has none to replace it
    sounds:Clear()
    sounds:InitParams()
    bus:Logout(0)
    Account.AwaitLoginPanel()
end

return Account
