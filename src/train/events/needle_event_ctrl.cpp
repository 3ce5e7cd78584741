/*
 * Has the train brake for the stop point it watches, and sends it on once the event has been
 * answered.
 */
#include "train/events/needle_event_ctrl.h"

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

void NeedleEventCtrl::OnUpdate() {
    HOT_PATCH(NeedleEventCtrl, OnUpdate);
    LeavePassedEvent();
    // While the train is held nothing new is started here, though a passed event is still left
    // first.
    if (IsWatching() && !IsTrainHeld()) BrakeOrArrive();
}

void NeedleEventCtrl::EventFinish() {
    HOT_PATCH(NeedleEventCtrl, EventFinish);
    const OpenEvent* open = FindAnswered();
    // Returning here also leaves the journey's state and the train's place as they are.
    if (open == nullptr) return;
    MoveTrainPast(*open);
    engine::Log::Info(Format("事件成功移除...{0}", open->event.id));
    Finish(*open);
    LogNextEvent();
    Journey.ChangeState(TrainState::EventFinish);
}

void NeedleEventCtrl::LogMissingRecord(std::int32_t id) const {
    engine::Log::Error(Format("AFKEventFactory has no stop point {0}; the train will pass it", id));
}

}  // namespace rail::train
