-- Tables that only the scripts know.
Game.CBus.Instance:RegFactoryOutside("QuestFactory", "任务", 980)
