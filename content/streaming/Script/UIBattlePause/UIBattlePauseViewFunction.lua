local View = require "UIBattlePause/UIBattlePauseView"
local bus = Game.CBus.Instance
local ViewFunction = {
    BattlePause_Btn_Resume_Click = function(btn, str)
        View.self:CloseUI()
        bus:GetManager("BattleUIManager").battleUI:QuitCancel()
    end,
    BattlePause_Btn_Leave_Click = function(btn, str)
        View.self:CloseUI()
        bus:GetManager("BattleUIManager").battleUI:QuitConfirm()
        bus:GetManager("LevelManager"):GameOver(false, true)
    end,
}
return ViewFunction
