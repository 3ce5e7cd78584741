-- What the journey asks of the scripts and tells them. Whoever drives the train puts handlers into `Train.on`.
Train = {on = {}}

function Train.GetExtraBoxClickDistance() return 0 end
function Train.GetExtraMonsterClickDistance() return 0 end
function Train.GetIsAutoPickGoods() return true end
function Train.GetStrikePower() return 800 end
function Train.GetTrainAcceleratedSpeedChange() return 0 end

for _, name in ipairs({
    "Stop", "Arriving", "Back", "Eventing", "Event", "Box", "TrailerStop",
    "RushEnter", "RushDelayComplete", "Rush", "RushLeave", "SetRushEffectState",
    "TrainStrikeDisTrigger", "StrikeReadyStep1", "StrikeReadyStep2", "StrikeReadyStep3", "StrikeStart", "Strike",
    "StrikeFail", "StrikeDialogClose",
}) do
    Train[name] = function(...)
        if Train.on[name] then Train.on[name](...) end
    end
end
