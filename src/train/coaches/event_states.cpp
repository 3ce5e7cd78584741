/*
 * Handles the player's train around an event on the route: it brakes towards the event, stands at
 * it while EventCtrl deals with it, and then runs the script's follow-up. Scripts called on the
 * way may change the state or settle the event, so the code looks again after them.
 */
#include "train/coaches/inner_states.h"
#include "train/events/event_ctrl.h"

namespace rail::train {

void TrainEventing::OnEnter() {
    Owner.TargetSpeed = 0;
    _frameAcce = BrakingPerStep();
    const OpenEvent* next = Journey.EventCtrl->NextStop();
    _currEvent = next != nullptr ? std::optional(next->event) : std::nullopt;
    if (_currEvent) Lua().TrainEventing(_currEvent->id, _currEvent->areaId);
    // If the script has left this state, nothing would stop the sound.
    if (Owner.StateCtrl.CurrState() == TrainState::Eventing) InnerTrainBase::OnEnter();
}

void TrainEventing::OnUpdate() {
    Journey.rushView.ResertPostProcessVolume();
    // Braking ends when the speed has dropped below zero or the event is reached, whichever is
    // first. Without an event only the speed counts.
    if (!(Owner.CurrSpeed() < 0)) {
        Owner.SetCurrSpeed(Owner.CurrSpeed() - _frameAcce);
        if (!_currEvent || !Owner.HasReached(*_currEvent)) return;
    }
    Owner.SetCurrSpeed(0);
    // The scripts may have settled it meanwhile, and the next may be far ahead.
    const OpenEvent* next = Journey.EventCtrl->NextStop();
    // The event is settled if it is no longer the next stop and the new next stop, if any, is not
    // reached yet. If that one is reached too, the train goes on to Event for it.
    const bool isSettled =
        _currEvent && (next == nullptr || (next->event != _currEvent && !Owner.HasReached(next->event)));
    ChangeTo(isSettled ? TrainState::Stop : TrainState::Event);
}

void TrainEventing::OnLeave() {
    InnerTrainBase::OnLeave();
    Journey.SetBrakeEffect(false);
}

void TrainEvent::OnEnter() {
    InnerTrainBase::OnEnter();
    Journey.EventCtrl->Arrive();
}

void TrainEvent::OnLeave() {
    InnerTrainBase::OnLeave();
    Journey.EventCtrl->Leave();
}

void TrainEventFinish::OnEnter() {
    InnerTrainBase::OnEnter();
    CallAndRemove("EventFinish");
}

}  // namespace rail::train
