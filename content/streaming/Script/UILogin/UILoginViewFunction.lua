local View = require "UILogin/UILoginView"
local ViewFunction = {
    Login_Btn_Enter_Click = function(btn, str)
        btn:SetBtnInteractable(false)
        require("Sample/Account").SignIn(function(refusal)
            if not refusal then
                return CommonTips.OpenLoadingCB(function() Game.CBus.Instance:ChangeScene("Main") end)
            end
            View.Txt_Player:SetText("Sorry, " .. refusal)
            btn:SetBtnInteractable(true)
        end)
    end,
}
return ViewFunction
