local View = require "UICardYard/UICardYardView"
local ViewFunction = {
    CardYard_Btn_Close_Click = function(btn, str)
        View.self:CloseUI()
    end,
}
return ViewFunction
