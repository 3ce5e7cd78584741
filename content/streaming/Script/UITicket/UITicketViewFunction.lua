local View = require "UITicket/UITicketView"
local Line = require "Sample/Line"

local function SetSigned(isSigned)
    View.Btn_Again.gameObject:SetActive(isSigned)
    View.Btn_Board.gameObject:SetActive(isSigned)
end

local function ClearPad()
    local pad = View.self.transform:Find("Img_Pad"):GetComponent(Game.UIBrush)
    pad.enabled = false
    pad.enabled = true
    SetSigned(false)
end

-- A tap leaves points, too, but all in one place. Their coordinates are fractions of the screen.
local function IsSignature(stroke)
    for _, point in ipairs(stroke) do
        if Game.Engine.Vector2.Distance(point, stroke[1]) > 0.05 then return true end
    end
    return false
end

local ViewFunction = {
    ClearPad = ClearPad,
    -- The pad clicks this button, which nobody sees, when a stroke ends.
    Ticket_Btn_Signed_Click = function(btn, str)
        local pad = View.self.transform:Find("Img_Pad"):GetComponent(Game.UIBrush)
        if IsSignature(pad.allPoints[1]) then SetSigned(true) else ClearPad() end
    end,
    Ticket_Btn_Back_Click = function(btn, str)
        Game.CBus.Instance:GetManager("UIManager"):GoBack()
    end,
    Ticket_Btn_Again_Click = function(btn, str)
        ClearPad()
    end,
    Ticket_Btn_Board_Click = function(btn, str)
        PlayerData.hasTicket = true
        Game.CBus.Instance:GetManager("UIManager"):GoBack()
        Line.Depart()
    end,
}
return ViewFunction
