return function()
    print("-- Each scene has settings of its own, such as fog")
    local scenes = Game.ZR.Core.Settings.SceneRenderSettings.Instance
    local light = Game.Engine.RenderSettings
    for _, name in ipairs({"Main", "Login"}) do
        Tour.GoTo(name)
        print("In " .. name .. " there is " .. (light.fog and "fog from " .. light.fogStartDistance .. " m on" or "no fog"))
    end
    local folder = Game.Engine.Application.persistentDataPath
    local exportBinary, importBinary = 0x2000000, 0x10000
    print("The settings of " .. #scenes.body.list .. " scenes are written to a file")
    scenes:Export(exportBinary, folder)
    scenes:Clear()
    print("They are cleared, which leaves " .. #scenes.body.list)
    scenes:Import(importBinary, folder)
    print("The file brings back " .. #scenes.body.list)
end
