local View = require "UIDialog/UIDialogView"
local ViewFunction = require "UIDialog/UIDialogViewFunction"
local Player = require "UIDialog/StoryPlayer"
local Luabehaviour = {
    awake = Player.Reset,
    deserialize = function(initParams)
        -- Without parameters the panel returns from behind another.
        if not initParams or initParams == "" then return Player.Resume() end
        local params = Net.Decode(initParams)
        Player.Start(tonumber(params.id), params.label)
    end,
    serialize = function() return "" end,
    update = Player.Update,
}
return {Luabehaviour, View, ViewFunction}
