-- Columns that scripts add to tables: the factory's name, then its columns.
Game.LuaCommands.FactoryRegisterBatchCommand("PropertyRegister", {
    [0] = "ConfigFactory",
    {
        {mod = "默认设置", name = "startAlpha", type = "Double", des = "开场透明度", arg0 = "1"},
        {mod = "默认设置", name = "endAlpha", type = "Double", des = "结束透明度", arg0 = "0"},
        {mod = "默认设置", name = "alphaTime", type = "Double", des = "透明时间", arg0 = "0.5"},
    },
    [2] = "QuestFactory",
    [3] = {
        {name = "goods", type = "String", des = "货物"},
        {name = "tons", type = "Int", des = "吨数", arg0 = "1"},
    },
})
