local files, downloads = Game.FileTool, Game.MultiThreadAndContinueDowload
local setting, versions = Game.GameSetting.Instance, Game.HotfixSetting.Instance

return function()
    print("-- A script can bring a folder up to date. What a cut connection left there isn't fetched again")
    local device, script = setting:GetPatchPath(), "Sample/Timetable.lua"
    local installed, folder = device .. "/Patch/Script/" .. script, device .. "/Copy"
    local whole, part = files.Read(installed), 40 -- bytes that arrived before the connection was cut
    files.Write(folder .. "/" .. script, whole:sub(1, part))
    -- The list has a line for each file: its path, MD5 digest and size.
    files.Write(folder .. "/list", ("%s#%s#%d"):format(script, downloads.GetMD5Value(installed), #whole))
    print(("%d of the file's %d bytes are there"):format(part, #whole))

    local server = ("%s%s/%s/%s/Script"):format(
        versions.serverPatch, setting.fromRes, setting.platform, versions.serverPatchVersion)
    downloads.DowloadRes(server, folder, folder .. "/list")
    Tour.WaitUntil("The file", function() return downloads.isDownloadFinish end)
    assert(files.Read(folder .. "/" .. script) == whole, "The file is damaged")
    print("The file is whole")
    files.DeleteFolder(folder)
end
