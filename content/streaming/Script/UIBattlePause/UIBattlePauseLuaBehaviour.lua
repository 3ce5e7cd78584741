local View = require "UIBattlePause/UIBattlePauseView"
local ViewFunction = require "UIBattlePause/UIBattlePauseViewFunction"
local Luabehaviour = {
    deserialize = function(initParams)
        View.Btn_Leave.gameObject:SetActive(Game.CBus.Instance:GetManager("LevelManager").currentLevel.isCanQuit)
    end,
}
return {Luabehaviour, View, ViewFunction}
