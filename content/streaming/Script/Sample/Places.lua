-- The places that the main scene shows one at a time: "Station", "Home" and the "TrainMap".
local Places = {}

local bus = Game.CBus.Instance

local function IsShown(place)
    local shown = bus:GetManager("MainManager").curSceneName -- or loading
    return shown:find("^" .. place) and Game.Engine.SceneManager.GetActiveScene().name == shown
end

-- Shows a place behind the loading screen, and then calls `onShown`, which may be nil.
function Places.Show(place, onShown)
    local panels = bus:GetManager("UIManager")
    local function Finish()
        local camera = bus:GetManager("TrainCameraManager"):GetCameraObj(Game.oriv.home.enCameraType.Env)
        -- A store at home or the world map may have switched off the station's camera.
        if camera and place == "Station" then camera:SetActive(true) end
        if onShown then onShown() end
        panels:CloseLoading()
    end
    local function Load()
        if bus.IsClearing then return panels:CloseLoading() end -- the main scene has gone meanwhile
        if IsShown(place) then return Finish() end -- it wouldn't load again, and so not call back
        bus:GetManager("MainManager"):SetTrainMode(false, place, 0, Finish)
    end
    if IsShown(place) or bus:GetManager("LoadingManager").isLoading then Load() else panels:OpenLoading("", "", Load) end
end

return Places
