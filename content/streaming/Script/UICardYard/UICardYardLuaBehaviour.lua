-- Lists the cards of the player's deck, in alphabetical order so as not to give away the next one, and the played ones.
local View = require "UICardYard/UICardYardView"
local ViewFunction = require "UICardYard/UICardYardViewFunction"

local function NamesIn(pile)
    local counts, names = {}, {}
    for _, card in ipairs(pile) do
        local name = card.card.ca.name
        if not counts[name] then names[#names + 1] = name end
        counts[name] = (counts[name] or 0) + 1
    end
    table.sort(names)
    for index, name in ipairs(names) do
        if counts[name] > 1 then names[index] = ("%s  x %d"):format(name, counts[name]) end
    end
    return table.concat(names, "\n")
end

local Luabehaviour = {
    deserialize = function()
        local cards = Game.CBus.Instance:GetManager("BattleControlManager"):GetTeamData(1).cardSystem
        View.Txt_Deck:SetText(NamesIn(cards.deck))
        View.Txt_Played:SetText(NamesIn(cards.graveyard))
    end,
}
return {Luabehaviour, View, ViewFunction}
