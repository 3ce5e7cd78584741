return function()
    print("-- Settings")
    local scenes = Game.ZR.Core.Settings.SceneRenderSettings.Instance
    local light = Game.Engine.RenderSettings
    for _, name in ipairs({"Main", "Login"}) do
        Tour.GoTo(name)
        print("There is " .. (light.fog and "fog from " .. light.fogStartDistance .. " on" or "no fog"))
    end
    local folder = Game.Engine.Application.persistentDataPath
    local exportBinary, importBinary = 0x2000000, 0x10000
    scenes:Export(exportBinary, folder)
    scenes:Clear()
    print("Without their settings there are " .. #scenes.body.list .. " scenes")
    scenes:Import(importBinary, folder)
    print("Read again: " .. #scenes.body.list)
end
