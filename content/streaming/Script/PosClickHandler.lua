-- Questions about the player's coaches, and touches on what is in them.
PosClickHandler = {}

function PosClickHandler.GetCoachDirtyPercent() return 1 end

function PosClickHandler.IsStopCarriage(skinId) return skinId == PlayerData.coaches[1] end -- the engine has no room

function PosClickHandler.GetFurnitureSkinId() return 0 end

-- The player lets go of a character. If it was carried, it stays in the air until it is set down here.
function PosClickHandler.CharacterClick(id)
    local character = Game.CBus.Instance:GetManager("HomeCharacterManager"):GetCharacterById(id)
    character.stateMachine:GotoState(Game.oriv.home.enCharacterStates.normal)
end

-- A real game shows and hides its prompts here.
for _, name in ipairs({
    "OnHomeRoomIndex", "OnFurnitureClick", "OnReleaseFurniture", "OnFurniturePileUp", "OnSpecialFurnitureClick",
    "OnReleaseSpecialFurniture", "RefreshLiveFurniture",
}) do
    PosClickHandler[name] = function() end
end
