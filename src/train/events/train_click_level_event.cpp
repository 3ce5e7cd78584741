/*
 * Handles taps on monsters and other fixed places on the map. OnClickDown checks the reach and
 * passes a valid tap to OnTapInReach, which reports to scripts; spots override it to stop the
 * train as well. Reach is the direct distance between the front coach and the holder, not a
 * distance along the route. ModelPath lets a subclass choose the model that LoadModel spawns.
 */
#include "train/events/train_click_level_event.h"

#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/level_list_fvo.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"

namespace rail::train {

void TrainClickLevelEvent::SetInfo(std::int32_t eventId, std::int32_t index, std::int32_t areaId,
                                   engine::Transform* parent) {
    HOT_PATCH(TrainClickLevelEvent, SetInfo, eventId, index, areaId, parent);
    EventId = eventId;
    Index = index;
    AreaId = areaId;
    // PushIfSeen accepts an object only in this state.
    ObjState = train::ObjState::UnLoad;
    GetTran().SetParent(parent);
}

void TrainClickLevelEvent::LoadModel() {
    SpawnModel(ModelPath());
    EnableAnimator();
}

void TrainClickLevelEvent::OnUpdate() {
    HOT_PATCH(TrainClickLevelEvent, OnUpdate);
    const InternalTrainManager& journey = Journey();
    const engine::Transform* label = UI();
    // A hidden label ends the requests below; until then they are repeated in each pass.
    if (label == nullptr || !label->Owner().IsActiveSelf() || !journey.IsInTrainMap) return;
    // IsOutOfReach is also true without a train, so the front coach is tested separately to keep
    // that case from closing the UI.
    if (journey.InnerTrainCtrl->FirstTrain && IsOutOfReach()) journey.Lua().TrainCloseClickLevelEventUI();
}

void TrainClickLevelEvent::OnClickDown([[maybe_unused]] const Value& obj) {
    HOT_PATCH(TrainClickLevelEvent, OnClickDown, obj);
    if (Journey().EventCtrl->IsMaskEvent) return;
    IsOutOfReach() ? Journey().Lua().OpenTips("80602088", false) : OnTapInReach();
}

void TrainClickLevelEvent::OnTapInReach() {
    // Scripts get null for the label when no model is loaded or the model has none.
    Journey().Lua().TrainClickLevelEvent(EventId, Index, AreaId, Key, UI() != nullptr ? &UI()->Owner() : nullptr);
}

float TrainClickLevelEvent::MonsterClickDistance() const {
    return static_cast<float>(ca().getBoxDis) + Journey().ExtraMonsterClickDistance;
}

bool TrainClickLevelEvent::IsOutOfReach() const {
    const Train* head = Journey().InnerTrainCtrl->FirstTrain.Get();
    // A train at exactly the click distance is still in reach.
    return head == nullptr ||
           Distance(head->Controller->GetTransform().Position(), GetTran().Position()) > MonsterClickDistance();
}

void TrainSpotEvent::LoadRes() {
    HOT_PATCH(TrainSpotEvent, LoadRes);
    // ObjState is not set to Loaded here, and UnLoadRes destroys a model only in that state, so it
    // is Destroy that removes this one.
    LoadAndConnect();
}

void TrainSpotEvent::OnTapInReach() {
    // Scripts hear of the tap before the train's state changes.
    ReportTap();
    Journey().InnerTrainCtrl->StateCtrl.ChangeState(TrainState::Stopping);
}

void TrainPolluteClickLevelEvent::ReportTap() const { Journey().Lua().TrainPolluteEvent(EventId, Index, AreaId); }

void TrainDungeonClickLevelEvent::ReportTap() const { Journey().Lua().TrainDungeonEvent(EventId, Index, AreaId); }

String TrainDungeonClickLevelEvent::ModelPath() const {
    // The list needs at least one level. The first is the fallback when Num is below every count.
    String path = ca().levelList[0].modePath;
    for (const LevelListFVO& level : ca().levelList) {
        // The last level that fits wins, so counts must ascend: with 0, 5 and 10, a Num of 7
        // selects the level with 5. Set Num before loading, as a later change does not replace the
        // model.
        if (level.count <= Num) path = level.modePath;
    }
    return path;
}

}  // namespace rail::train
