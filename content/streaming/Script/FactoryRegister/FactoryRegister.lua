-- Tables defined only in Lua.
Game.CBus.Instance:RegFactoryOutside("QuestFactory", "任务", 980)
