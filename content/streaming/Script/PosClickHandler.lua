-- Questions about the player's coaches, and touches on what is in them.
PosClickHandler = {}

function PosClickHandler.GetCoachDirtyPercent() return 1 end

function PosClickHandler.IsStopCarriage(skinId) return skinId == PlayerData.coaches[1] end -- the engine has no room

function PosClickHandler.GetFurnitureSkinId() return 0 end

local function People() return Game.CBus.Instance:GetManager("HomeCharacterManager") end

-- The player lets go of a character. If it was carried, it stays in the air until it is set down here.
local function SetDown(character)
    local States = Game.oriv.home.enCharacterStates
    if character.stateMachine.curState.staType == States.pick then character.stateMachine:GotoState(States.normal) end
end

function PosClickHandler.CharacterClick(id) SetDown(People():GetCharacterById(id)) end

-- A passenger or a pet also waits for `confirm`, which a real game calls when its bubble closes.
function PosClickHandler.PassengerClick(_, uid, confirm)
    SetDown(People():GetPassenger(uid))
    confirm()
end

function PosClickHandler.PetClick(_, uid, confirm)
    SetDown(PlayerData.pets[uid])
    confirm()
end

-- A real game shows and hides its prompts here.
for _, name in ipairs({
    "OnHomeRoomIndex", "OnFurnitureClick", "OnReleaseFurniture", "OnFurniturePileUp", "OnSpecialFurnitureClick",
    "OnReleaseSpecialFurniture", "RefreshLiveFurniture",
}) do
    PosClickHandler[name] = function() end
end
