local View = require "UIBattlePause/UIBattlePauseView"
local ViewFunction = {
    BattlePause_Btn_Resume_Click = function(btn, str)
        View.self:CloseUI()
        Game.CBus.Instance:GetManager("BattleUIManager").battleUI:QuitCancel()
    end,
}
return ViewFunction
