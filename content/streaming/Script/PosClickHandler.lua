-- Questions about the player's coaches.
PosClickHandler = {}

function PosClickHandler.GetCoachDirtyPercent() return 1 end

function PosClickHandler.IsStopCarriage(skinId) return skinId == PlayerData.coaches[1] end -- the engine has no room
