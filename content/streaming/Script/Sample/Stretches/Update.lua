-- What the sources of the update say. Nil if it leaves this as it is packaged.
local function InUpdate(file, pattern)
    local text = Game.FileTool.Read(Game.Engine.Application.dataPath .. "/patch/" .. file)
    return text and text:match(pattern)
end

-- The packaged game has its first train at 6:30, and 40 t of coal. content/patch changes both.
return function()
    local firstTrain = require("Sample/Timetable").firstTrain
    local tons = Game.CBus.Instance:GetCA(98000000):GetValue("tons")
    local newTrain = InUpdate("Script/Sample/Timetable.lua", 'firstTrain = "(.-)"')
    local newTons = InUpdate("Config/QuestFactory.xml", 'id="98000000"[^\n]*<tons>(%d+)')
    assert(firstTrain == (newTrain or firstTrain) and tons == tonumber(newTons or tons),
        "The game doesn't use the downloaded files")
    print(("Version %s: a script lets the first train leave at %s, and a table loads it with %s t"):format(
        Game.HotfixSetting.Instance.clientPatchVersion, firstTrain, tons))
end
