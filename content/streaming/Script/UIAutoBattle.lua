-- Whether the card AI may play for the player, and whether it does so from the start of a battle.
UIAutoBattle = {isAvailable = true}

function UIAutoBattle.IsAutoBattleAvailable()
    return UIAutoBattle.isAvailable
end

function UIAutoBattle.IsAutoBattle()
    return false
end
