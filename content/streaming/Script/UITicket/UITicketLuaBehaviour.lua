local View = require "UITicket/UITicketView"
local ViewFunction = require "UITicket/UITicketViewFunction"
local Engine = Game.Engine
local Luabehaviour = {
    deserialize = function(initParams)
        -- A unit of the stroke is a pixel of the screen.
        local pen = View.self.transform:Find("Pen")
        pen:GetComponent(Engine.Camera).orthographicSize = Engine.Screen.height / 2 * pen.lossyScale.y
        ViewFunction.ClearPad()
    end,
}
return {Luabehaviour, View, ViewFunction}
