-- Tables defined only in Lua.
Game.CBus.Instance:RegFactoryOutside("QuestFactory", "任务", 980)
Game.CBus.Instance:RegFactoryOutside("GuideOrderFactory", "引导命令", 981)
Game.CBus.Instance:RegFactoryOutside("TimeLineFactory", "过场动画", 982)
Game.CBus.Instance:RegFactoryOutside("DataFactory", "词条", 983)
