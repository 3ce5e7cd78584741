local Home = require "Sample/Home"
local bus = Game.CBus.Instance
local home = bus:GetManager("HomeManager")
local ViewFunction = {
    Furnish_Btn_Crate_Click = function(btn, str)
        Home.Add(Home.crate)
    end,
    Furnish_Btn_Bench_Click = function(btn, str)
        Home.Add(Home.bench)
    end,
    Furnish_Btn_Table_Click = function(btn, str)
        Home.Add(Home.table)
    end,
    Furnish_Btn_Remove_Click = function(btn, str)
        home:RemoveSelectFurniture(home.lockRoomIndex)
    end,
    Furnish_Btn_Done_Click = function(btn, str)
        Home.Keep()
        bus:GetManager("UIManager"):GoBack()
    end,
}
return ViewFunction
