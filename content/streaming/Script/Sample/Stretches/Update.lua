local versions = Game.HotfixSetting.Instance

-- The game must use what it downloaded. An update may lack some of these.
local function Check(fileType, folder, file)
    local downloaded = versions.localPatchPath_l .. folder .. file
    if Game.FileTool.Read(downloaded) == nil then return end
    assert(versions:GetFilePath(fileType, file) == downloaded, "The game doesn't use the downloaded " .. file)
end

-- The packaged game has its first train at 6:30, and 40 t of coal. content/patch changes both.
return function()
    assert(versions.clientPatchVersion == versions.serverPatchVersion, "The update isn't installed")
    Check(Game.FileType.Lua, "Script/", "Sample/Timetable.lua")
    Check(Game.FileType.Binary, "BinaryConfig/", "QuestFactory.bin")
    Check(Game.FileType.Translate, "Translate/", "en/Config/ConfigLanguage.bin")
    print(("Version %s: a script lets the first train leave at %s, and a table loads it with %s t"):format(
        versions.clientPatchVersion, require("Sample/Timetable").firstTrain,
        Game.CBus.Instance:GetCA(98000000):GetValue("tons")))
end
