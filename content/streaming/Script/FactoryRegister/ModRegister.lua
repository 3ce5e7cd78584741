-- The record kinds of the tables defined in Lua.
Game.CBus.Instance:GetFactory("QuestFactory"):RegModOutside("运输")
