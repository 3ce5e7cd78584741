-- The places that the main scene shows one at a time: "Station", "Home" and the "TrainMap".
local Places = {}

local bus = Game.CBus.Instance

function Places.IsShown(place)
    return bus:GetManager("MainManager").curSceneName:sub(1, #place) == place -- the map's scene has a number
end

-- Shows a place behind the loading screen, and then calls `onShown`, which may be nil.
function Places.Show(place, onShown)
    local panels, loading = bus:GetManager("UIManager"), bus:GetManager("LoadingManager")
    local function Finish()
        if onShown then onShown() end
        panels:CloseLoading()
    end
    if Places.IsShown(place) then return Finish() end -- it doesn't load again, and so wouldn't call back
    local function Load() bus:GetManager("MainManager"):SetTrainMode(false, place, 0, Finish) end
    if loading.isLoading then Load() else panels:OpenLoading("", "", Load) end
end

return Places
