-- Columns that scripts add to tables: the factory's name, then its columns.
Game.LuaCommands.FactoryRegisterBatchCommand("PropertyRegister", {
    [0] = "ConfigFactory",
    {
        {mod = "默认设置", name = "startAlpha", type = "Double", des = "开场透明度", arg0 = "1"},
        {mod = "默认设置", name = "endAlpha", type = "Double", des = "结束透明度", arg0 = "0"},
        {mod = "默认设置", name = "alphaTime", type = "Double", des = "透明时间", arg0 = "0.5"},
        {mod = "列车配置", name = "accelerationRatio", type = "Double", des = "冲刺加速倍数", arg0 = "2"},
    },
    [2] = "QuestFactory",
    [3] = {
        {name = "goods", type = "String", des = "货物"},
        {name = "tons", type = "Int", des = "吨数", arg0 = "1"},
    },
    [4] = "HomeLineFactory",
    [5] = {
        {name = "eventHpRatio", type = "Double", des = "事件血量系数", arg0 = "1"},
    },
    [6] = "HomeWeaponFactory",
    [7] = {
        {mod = "车厢撞角", name = "configWinPercent", type = "Double", des = "撞击胜率系数", arg0 = "0.5"},
        {mod = "车厢撞角", name = "configNumMax", type = "Double", des = "耐久损失上限系数", arg0 = "1"},
        {mod = "车厢撞角", name = "configNumPer", type = "Double", des = "耐久损失比例", arg0 = "0.1"},
    },
    [8] = "GuideOrderFactory",
    [9] = {
        {mod = "点击按钮", name = "panel", type = "String", des = "界面"},
        {mod = "点击按钮", name = "handler", type = "String", des = "按钮的点击方法"},
        {mod = "等待动画", name = "key", type = "String", des = "关键帧"},
    },
    [10] = "TimeLineFactory",
    [11] = {
        {name = "path", type = "String", des = "预制体"},
        {name = "profile", type = "String", des = "后处理"},
        {name = "sky", type = "String", des = "环境光|红,绿,蓝"},
        {name = "distance", type = "Double", des = "镜头距离", arg0 = "10"},
        {name = "height", type = "Double", des = "镜头高度", arg0 = "1"},
        {name = "angle", type = "Double", des = "镜头俯角"},
        {name = "fov", type = "Double", des = "视野", arg0 = "60"},
    },
    [12] = "DataFactory",
    [13] = {
        {name = "text", type = "String", des = "词条"},
    },
})
