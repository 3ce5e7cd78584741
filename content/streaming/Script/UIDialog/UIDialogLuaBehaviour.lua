local View = require "UIDialog/UIDialogView"
local ViewFunction = require "UIDialog/UIDialogViewFunction"
local Player = require "UIDialog/StoryPlayer"
local Luabehaviour = {
    awake = require("UIDialog/StoryStage").Reset,
    deserialize = function(initParams)
        local params = Net.Decode(initParams)
        Player.Start(tonumber(params.id), params.label)
    end,
    update = Player.Update,
}
return {Luabehaviour, View, ViewFunction}
