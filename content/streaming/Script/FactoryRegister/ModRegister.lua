-- The record kinds of the tables defined in Lua.
Game.CBus.Instance:GetFactory("QuestFactory"):RegModOutside("运输")
Game.CBus.Instance:GetFactory("GuideOrderFactory"):RegModOutside("点击按钮")
Game.CBus.Instance:GetFactory("GuideOrderFactory"):RegModOutside("等待动画")
Game.CBus.Instance:GetFactory("TimeLineFactory"):RegModOutside("过场动画")
Game.CBus.Instance:GetFactory("DataFactory"):RegModOutside("词条")
