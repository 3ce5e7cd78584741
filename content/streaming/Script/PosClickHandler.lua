-- Questions about the player's coaches, and touches on what is in them.
PosClickHandler = {}

function PosClickHandler.GetCoachDirtyPercent() return 1 end

function PosClickHandler.IsStopCarriage(skinId) return skinId == PlayerData.coaches[1] end -- the engine has no room

function PosClickHandler.GetFurnitureSkinId() return 0 end

-- A real game shows and hides its prompts here.
for _, name in ipairs({
    "OnHomeRoomIndex", "OnFurnitureClick", "OnReleaseFurniture", "OnFurniturePileUp", "OnSpecialFurnitureClick",
    "OnReleaseSpecialFurniture", "RefreshLiveFurniture",
}) do
    PosClickHandler[name] = function() end
end
