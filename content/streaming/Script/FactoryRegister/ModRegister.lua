-- Their kinds of records.
Game.CBus.Instance:GetFactory("QuestFactory"):RegModOutside("运输")
