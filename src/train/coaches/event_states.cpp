#include "core/bus/cbus.h"
#include "engine/log/log.h"
#include "records/train_base_event_ca.h"
#include "train/coaches/inner_states.h"
#include "train/events/event_keys.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"

namespace rail::train {
namespace {

std::optional<PathEvent> EventOn(const Fsm& board, const EventKeys& keys) {
    const Value event = board.FindData(keys.event);
    return event.IsNull() ? std::nullopt : std::optional(Convert<PathEvent>::Unbox(event));
}

// The event with more distance remaining comes first. A level event wins a tie with a stop point.
const EventKeys& FirstEventKeys(const Fsm& board) {
    const std::optional<PathEvent> level = EventOn(board, levelEventKeys), needle = EventOn(board, needleEventKeys);
    return !level || (needle && level->distance < needle->distance) ? needleEventKeys : levelEventKeys;
}

}  // namespace

void TrainEventing::OnEnter() {
    Owner.TargetSpeed = 0;
    _frameAcce = BrakingPerStep();
    _currEvent = EventOn(Board(), FirstEventKeys(Board()));
    if (_currEvent) Lua().TrainEventing(_currEvent->id, _currEvent->areaId);
    // If the script has left this state, nothing would stop the sound.
    if (Owner.StateCtrl.CurrState() == TrainState::Eventing) InnerTrainBase::OnEnter();
}

void TrainEventing::OnUpdate() {
    Journey.rushView.ResertPostProcessVolume();
    if (!(Owner.CurrSpeed() < 0)) {
        Owner.SetCurrSpeed(Owner.CurrSpeed() - _frameAcce);
        if (!_currEvent || !Owner.HasReached(*_currEvent)) return;
    }
    Owner.SetCurrSpeed(0);
    ChangeTo(TrainState::Event);
}

void TrainEventing::OnLeave() {
    InnerTrainBase::OnLeave();
    Journey.SetBrakeEffect(false);
}

void TrainEvent::OnEnter() {
    InnerTrainBase::OnEnter();
    _report.Start();
    OnUpdate();
}

void TrainEvent::OnUpdate() {
    if (!_report.IsOver()) return;
    try {
        SendToLua();
    } catch (const Exception& error) {
        engine::Log::Error(error.Message() + error.Trace());
    }
}

void TrainEvent::SendToLua() const {
    Lua().TrainStrikeDialogClose();
    const EventKeys& keys = FirstEventKeys(Board());
    const std::optional<PathEvent> event = EventOn(Board(), keys);
    const auto row = Board().GetData<Ref<TrainBaseEventCA>>(keys.row);
    if (!event || !row) throw InvalidOperationException("the train has no route event to report");
    if (!row->isAuto) Halt();
    Board().SetData(keys.report, true);
    Lua().TrainEvent(Owner.CurrInfo->targetId, event->id, event->distance, Owner.CurrInfo->lineId, event->areaId,
                     event->lv);
    if (!row->isBgm) return;
    // The music outlasts this state.
    auto& sounds = CBus::Instance().Get<ui::SoundManager>();
    if (ui::Sound* music = sounds.CreateSound(row->bgmId.id, "")) music->Play();
}

void TrainEventFinish::OnEnter() {
    InnerTrainBase::OnEnter();
    CallAndRemove("EventFinish");
}

}  // namespace rail::train
