-- Shows the pictures of a guidance order one by one, and confirms after the last.
local View = require "UIBattle_tutorial/UIBattle_tutorialView"

local order, pictures, page

local function TurnPage()
    page = page + 1
    if page < #pictures then return View.Img_Page:SetSprite(pictures[page].path) end
    View.self:Confirm()
    View.self:CloseUI()
end

local Luabehaviour = {
    deserialize = function(orderId)
        order = orderId
        pictures, page = Game.CBus.Instance:GetCA(tonumber(orderId)).list or {}, -1 -- a record's list starts at 0
        TurnPage()
    end,
    serialize = function() return order end,
}
return {Luabehaviour, View, {Battle_tutorial_Btn_Next_Click = TurnPage}}
