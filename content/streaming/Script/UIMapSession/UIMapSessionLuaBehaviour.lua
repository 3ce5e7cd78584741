-- Leads through a session of the world map: its init event, the camera's move, its enter event, and the way back.
local View = require "UIMapSession/UIMapSessionView"
local map = Game.CBus.Instance:GetManager("MapSessionManager")

local Luabehaviour = {
    deserialize = function(initParams)
        -- Without parameters the panel returns from behind another.
        if not initParams or initParams == "" or map:SessionOnInit() == "break" then return end
        map:MoveTo(function()
            local ca = map.currentSession.ca
            map:EnableSessionCameraInput(true, ca.rotationMinX, ca.rotationMaxX, ca.rotationMinY, ca.rotationMaxY)
            map:SessionOnEnd()
        end)
    end,
    serialize = function() return "" end,
}
local ViewFunction = {
    MapSession_Btn_Back_Click = function()
        local ca = map.currentSession.ca
        if ca.onLeaveId.id < 1 or map:ApplyProduct(ca.onLeaveId.id, ca.onLeaveArgs) ~= "break" then map:Goback() end
    end,
}
return {Luabehaviour, View, ViewFunction}
