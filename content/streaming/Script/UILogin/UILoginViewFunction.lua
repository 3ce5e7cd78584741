local ViewFunction = {
    Login_Btn_Enter_Click = function(btn, str)
        CommonTips.OpenLoadingCB(function() Game.CBus.Instance:ChangeScene("Main") end)
    end,
}
return ViewFunction
