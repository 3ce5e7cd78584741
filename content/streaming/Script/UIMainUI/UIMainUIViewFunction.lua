local ViewFunction = {
    MainUI_Btn_Journey_Click = function(btn, str)
        require("Sample/Line").Open()
    end,
    MainUI_Btn_Home_Click = function(btn, str)
        require("Sample/Home").Open()
    end,
    MainUI_Btn_Battle_Click = function(btn, str)
        require("Sample/Battle").Open()
    end,
    MainUI_Btn_Bag_Click = function(btn, str)
        Game.CBus.Instance:GetManager("UIManager"):Open("UI/Bag/Bag")
    end,
    MainUI_Btn_Furnish_Click = function(btn, str)
        Game.CBus.Instance:GetManager("UIManager"):Open("UI/Furnish/Furnish")
    end,
    MainUI_Btn_Station_Click = function(btn, str)
        require("Sample/Line").Leave()
    end,
    MainUI_Btn_Shop_Click = function(btn, str)
        require("Sample/Shop").BuyGems()
    end,
}
return ViewFunction
