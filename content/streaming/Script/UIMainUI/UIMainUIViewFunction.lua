local ViewFunction = {
    MainUI_Btn_Bag_Click = function(btn, str)
        Game.CBus.Instance:GetManager("UIManager"):Open("UI/Bag/Bag")
    end,
}
return ViewFunction
