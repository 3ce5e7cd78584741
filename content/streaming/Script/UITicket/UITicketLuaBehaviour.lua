local View = require "UITicket/UITicketView"
local ViewFunction = require "UITicket/UITicketViewFunction"
local Engine = Game.Engine
local Luabehaviour = {
    deserialize = function(initParams)
        -- The stroke's points are in pixels of the screen, its width is in units of this panel.
        local pen = View.self.transform:Find("Pen")
        local scale = pen.lossyScale.y
        pen:GetComponent(Engine.Camera).orthographicSize = Engine.Screen.height / 2 * scale
        pen:Find("Line"):GetComponent(Engine.LineRenderer).widthMultiplier = scale * scale
        ViewFunction.ClearPad()
    end,
}
return {Luabehaviour, View, ViewFunction}
