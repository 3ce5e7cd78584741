/*
 * Answers questions about the player's train for code outside the journey. The queries share one
 * helper that looks for a started journey; without one they return null or 0, or do nothing.
 */
#include "train/world/player_train.h"

#include "core/bus/cbus.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/world/train_manager.h"

namespace rail::train {

// Null until the journey has its controllers.
static const InternalTrainManager* StartedJourney() {
    const auto* facade = CBus::Instance().Find<TrainManager>();
    const InternalTrainManager* journey = facade != nullptr ? facade->InternalTrainManager.Get() : nullptr;
    // InnerTrainCtrl stands for both controllers here: DisplayedTrainIndex relies on
    // DisplayTrainCtrl being set by the time this pointer is.
    return journey != nullptr && journey->InnerTrainCtrl ? journey : nullptr;
}

engine::SplineFollower* FrontCoachFollower() {
    const InternalTrainManager* journey = StartedJourney();
    // A started journey may still have no first coach, hence the second null check below.
    const Train* head = journey != nullptr ? journey->InnerTrainCtrl->FirstTrain.Get() : nullptr;
    return head != nullptr ? head->Controller.Get() : nullptr;
}

float PlayerTrainSpeed() {
    const InternalTrainManager* journey = StartedJourney();
    return journey != nullptr ? journey->InnerTrainCtrl->CurrSpeed() : 0;
}

std::int32_t DisplayedTrainIndex() {
    const InternalTrainManager* journey = StartedJourney();
    return journey != nullptr ? journey->DisplayTrainCtrl->CurrLuaIndex : 0;
}

void FaceMapCamera(engine::Transform& label) {
    const InternalTrainManager* journey = StartedJourney();
    if (journey != nullptr && journey->IsInTrainMap) journey->FaceCamera(label);
}

}  // namespace rail::train
