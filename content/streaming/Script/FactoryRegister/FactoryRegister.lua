-- Tables that only the scripts know.
print("Scripts add a table, a kind of record and columns")
Game.CBus.Instance:RegFactoryOutside("QuestFactory", "任务", 980)
