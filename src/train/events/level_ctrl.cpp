/*
 * Adds to the route events what level events need: a model beside the track, an entrance animation
 * and the ram. Each step first leaves an event that was passed, then plays the entrance, then
 * triggers the ram, and only then brakes or arrives, because the earlier steps can change the
 * selection or make braking needless. Scripts finish an event, hide it until they are sure, or
 * bring it back.
 */
#include "train/events/level_ctrl.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/log/log.h"
#include "engine/scene/scene_manager.h"
#include "records/train_config_ca.h"
#include "records/train_level_event_ca.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/journey/failure_text.h"

namespace rail::train {

using engine::Log;

static bool IsMapTheActiveScene() {
    return engine::SceneManager::Get().ActiveScene().name == TrainScenes::TRAIN_MAP_SCENE_NAME();
}

void LevelCtrl::OnUpdate() {
    HOT_PATCH(LevelCtrl, OnUpdate);
    LeavePassedEvent();
    if (!IsWatching()) return;
    // If the train comes near while the map is hidden, the event skips its entrance.
    if (_currObject->ca().isPlay && _currObject->CurrEventState() != TrainEventState::Stand) {
        SetEventAnim(Journey.IsInTrainMap ? TrainEventState::Play : TrainEventState::Stand);
    }
    if (!IsWatching() || IsTrainHeld()) return;
    TriggerRamInRange();
    // While the ram runs on the visible map, the train neither brakes for the event nor arrives at
    // it.
    const bool isRamming = Journey.CurrStrikeState() == StrikeState::Start && IsMapTheActiveScene();
    if (!isRamming && IsWatching()) BrakeOrArrive();  // the ram's scripts may have finished the event
}

void LevelCtrl::TriggerRamInRange() {
    if (Journey.CurrStrikeState() != StrikeState::None) return;
    const double range = static_cast<TrainLevelEvent&>(*_currObject).ca().weaponDistance;
    const float braking = DecelerationDistance();
    // The longer of the two distances counts, so the ram is triggered no later than braking would
    // begin: with a weaponDistance of 30 and a braking distance of 45, it starts below 45.
    if (IsWithin(range > braking ? static_cast<float>(range) : braking) && IsMapTheActiveScene()) {
        Journey.ChangeStrikeState(StrikeState::Trigger);
    }
}

void LevelCtrl::SetEventIndex(int index) {
    // SelectNext comes through here as well, so each newly selected event can trigger the ram
    // again.
    Journey.ChangeStrikeState(StrikeState::None);
    DistanceEventCtrl::SetEventIndex(index);
}

void LevelCtrl::SetUpObject(const PathEvent& event) {
    InitSingleRoad(event);
    // SetEventAnim ignores a train that is farther off than disAnim. This therefore only affects
    // an event selected when the train is already close, which then stands at once without its
    // entrance.
    if (_currObject && _currObject->ca().isPlay) SetEventAnim(TrainEventState::Stand);
}

void LevelCtrl::InitSingleRoad(const PathEvent& event) {
    // A model that fails to load is logged, and the event stays open, so it still stops the train.
    try {
        TrainBaseEvent& object = *_currObject;
        object.LoadRes();
        object.GetTran().SetParent(&Go->GetTransform());
        // Distance counts down, so a modelOffset of 5 moves the model from 120 to 115, farther
        // along the route.
        object.PlaceOnRoad(*Journey.Spline, PlayersTrain().Direction,
                           event.distance - static_cast<float>(object.ca().modelOffset));
        object.GetChild().SetLocalPosition({-static_cast<float>(Journey.TrainCA->offset), 0, 0});
        object.View->name = Format("{0}:{1}", event.id, event.distance);
    } catch (const Exception& error) {
        Log::Error(Format("LevelFactory中{0} 中资源有问题，{1} \n {2}", event.id, error.Message(), error.Trace()));
    }
}

void LevelCtrl::LogMissingRecord(std::int32_t id) const {
    Log::Error(Format("LevelCtrl::无法从AfkEventFactory找到产品{0}，请检查配置", id));
}

void LevelCtrl::SetEventAnim(TrainEventState state) {
    HOT_PATCH(LevelCtrl, SetEventAnim, state);
    if (!IsWatching()) return;
    const TrainBaseEventCA& row = _currObject->ca();
    const PathEvent event = *CurrEvent();
    if (!IsWithin(static_cast<float>(row.disAnim))) return;
    try {
        _currObject->ChangeState(state);
    } catch (const Exception& error) {
        Log::Error(Format("前端事件id：{0}事件路径{1}服务器事件id：{2}报错日志 + 堆栈{3}", row.id, row.ModePath,
                          event.id, MessageAndTrace(error)));
    }
}

void LevelCtrl::EventFinish() {
    HOT_PATCH(LevelCtrl, EventFinish);
    const OpenEvent* open = FindAnswered();
    if (open == nullptr) return;
    // The move comes before Finish, which destroys the object whose record holds the distance.
    if (open->stage != OpenEvent::Stage::Hidden) MoveTrainPast(*open);  // a hidden one has moved it already
    Finish(*open);
}

void LevelCtrl::EventMaybeFinish() {
    HOT_PATCH(LevelCtrl, EventMaybeFinish);
    // Hidden events are left out, so a repeated answer doesn't hide the same one twice.
    OpenEvent* open = FindAnswered(OpenEvent::Stage::Reported);
    if (open == nullptr) return;
    MoveTrainPast(*open);
    // Set before SelectNext, which would otherwise choose this event again. The entry and its
    // object remain for the final answer.
    open->stage = OpenEvent::Stage::Hidden;
    if (open->object) open->object->UnLoadRes();
    SelectNext();
    LogNextEvent();
}

void LevelCtrl::EventNotFinish() {
    HOT_PATCH(LevelCtrl, EventNotFinish);
    // The model is loaded before the base call, which looks up the same event and changes its
    // stage; afterwards the lookup could give another one.
    if (const OpenEvent* open = FindAnswered(); open != nullptr && open->object) open->object->LoadRes();
    DistanceEventCtrl::EventNotFinish();
}

void LevelCtrl::BugReport() const {
    Journey.Lua().BugReporterTail.CallIfBound(
        1, Format("LevelCtrl: dataNull:[{0}] trainNull:[{1}] curTrainState:[{2}] ", !_currObject,
                  !PlayersTrain().FirstTrain, Journey.CurrTrainState()));
}

}  // namespace rail::train
