#include "train/events/event_ctrl.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "train/coaches/inner_train_ctrl.h"

namespace rail::train {

static FactoryBase& RouteEventTable() { return *CBus::Instance().GetFactory("AFKEventFactory"); }

EventCtrl::EventCtrl(InternalTrainManager& journey) : CtrlBase(journey, "Event", journey.GetTransform()) {}

void EventCtrl::OnUpdate() {
    HOT_PATCH(EventCtrl, OnUpdate);
    BoxCtrl.OnUpdate();
    LevelCtrl.OnUpdate();
    ResidentClickLevelCtrl.OnUpdate();
    PolluteClickEventCtrl.OnUpdate();
    DungeonClickEventCtrl.OnUpdate();
    NeedleEventCtrl.OnUpdate();
}

void EventCtrl::Dispose() {
    HOT_PATCH(EventCtrl, Dispose);
    ClearRouteEvents();
    ResidentClickLevelCtrl.Dispose();
    PolluteClickEventCtrl.Dispose();
    DungeonClickEventCtrl.Dispose();
}

void EventCtrl::ClearRouteEvents() {
    BoxCtrl.Dispose();
    LevelCtrl.Dispose();
    NeedleEventCtrl.Dispose();
}

BaseEventCtrl::BaseEventCtrl(EventCtrl& owner, std::string_view goName)
    : CtrlBase(owner, goName, owner.Go->GetTransform()), Journey(owner.Owner) {}

void BaseEventCtrl::DestroyStreamed(StreamedEvent* object) const {
    if (object == nullptr) return;
    Journey.StreamCtrl->Pop(*object);
    object->Destroy();
}

InnerTrainCtrl& BaseEventCtrl::PlayersTrain() const { return *Journey.InnerTrainCtrl; }

bool BaseEventCtrl::HasRecord(std::int32_t id) { return HasRow(RouteEventTable(), id); }

TrainBaseEvent* BaseEventCtrl::ProduceAny(std::int32_t id) const {
    // The factory would treat an unknown id as fatal, but these come from the server.
    if (!HasRecord(id)) throw MissingKeyException(Format("AFKEventFactory has no record {0}", id));
    return RouteEventTable().Produce<TrainBaseEvent>(id);
}

}  // namespace rail::train
