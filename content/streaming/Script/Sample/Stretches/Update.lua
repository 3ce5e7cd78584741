-- The packaged game has its first train at 6:30, and 40 t of coal. content/patch changes both.
return function()
    local firstTrain = require("Sample/Timetable").firstTrain
    local tons = Game.CBus.Instance:GetCA(98000000):GetValue("tons")
    assert(firstTrain == "5:45" and tonumber(tons) == 45, "The game doesn't use the downloaded files")
    print(("Version %s: a script lets the first train leave at %s, and a table loads it with %s t"):format(
        Game.HotfixSetting.Instance.clientPatchVersion, firstTrain, tons))
end
