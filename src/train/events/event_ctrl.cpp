/*
 * Drives the event controllers step by step and tells the scripts about route events one at a
 * time. A controller marks an event as reached, or Arrive does so for the nearest stop, and
 * ReportNext passes the first on the route to the scripts. Their answers come back through the
 * controllers and may remove the event even during the report, so the code here works on copies or
 * looks the event up again. The base controller's helpers for records and streamed objects are
 * here too.
 */
#include "train/events/event_ctrl.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/framework/find_record.h"
#include "engine/log/log.h"
#include "records/train_base_event_ca.h"
#include "train/coaches/inner_states.h"
#include "ui/audio/sound.h"
#include "ui/audio/sound_manager.h"

namespace rail::train {

namespace {

FactoryBase& RouteEventTable() { return *CBus::Instance().GetFactory("AFKEventFactory"); }

// A level event wins a tie with a stop point.
OpenEvent* FirstOnRoute(OpenEvent* level, OpenEvent* needle) {
    // Route positions are compared because distances count back from the end of a segment. If it
    // ends at 1000, a level event at distance 300 lies at 700 and a stop point at 350 lies at 650,
    // so the stop point comes first.
    if (level == nullptr || needle == nullptr) return level == nullptr ? needle : level;
    return needle->RoutePosition() < level->RoutePosition() ? needle : level;
}

}  // namespace

EventCtrl::EventCtrl(InternalTrainManager& journey) : CtrlBase(journey, "Event", journey.GetTransform()) {}

void EventCtrl::OnUpdate() {
    HOT_PATCH(EventCtrl, OnUpdate);
    BoxCtrl.OnUpdate();
    LevelCtrl.OnUpdate();
    ResidentClickLevelCtrl.OnUpdate();
    PolluteClickEventCtrl.OnUpdate();
    DungeonClickEventCtrl.OnUpdate();
    NeedleEventCtrl.OnUpdate();
    // Runs every step, so an event that had to wait for the main panel or for an earlier answer
    // gets its turn later.
    ReportNext();
}

OpenEvent* EventCtrl::NextStop() { return FirstOnRoute(LevelCtrl.CurrentStop(), NeedleEventCtrl.CurrentStop()); }

void EventCtrl::Arrive() {
    OpenEvent* reached = NextStop();
    if (reached == nullptr) return engine::Log::Error("the train has no route event to report");
    reached->stage = OpenEvent::Stage::Reached;
    ReportNext();
    // `reached` may be dangling by now, as an answer can erase its entry. If the next stop is
    // still Ahead, the train has yet to get there and isn't halted.
    const OpenEvent* next = NextStop();  // the scripts may have settled it
    const bool isHeld = next != nullptr && next->stage != OpenEvent::Stage::Ahead && next->HoldsTrain();
    if (isHeld && Owner.CurrTrainState() == TrainState::Event) Owner.InnerTrainCtrl->Halt();
}

void EventCtrl::Leave() {
    LevelCtrl.LeaveStops();
    NeedleEventCtrl.LeaveStops();
}

// The scripts show an event in the main panel, and answer without naming it, so they hear of one after the other.
void EventCtrl::ReportNext() {
    OpenEvent* next = FirstOnRoute(LevelCtrl.FindReached(), NeedleEventCtrl.FindReached());
    if (next == nullptr || LevelCtrl.IsAsking() || NeedleEventCtrl.IsAsking() || !IsMainPanelOpen()) return;
    // Marked before the call, so that an answer given during it finds this event, and a nested
    // ReportNext sees that the scripts are being asked.
    next->SetReported();
    try {
        // A copy, because an answer from within the call may erase the entry in the controller's
        // list.
        Report(OpenEvent(*next));
    } catch (const Exception& error) {
        engine::Log::Error(error.Message() + error.Trace());
    }
}

void EventCtrl::Report(const OpenEvent& open) const {
    const LuaManager& lua = Owner.Lua();
    lua.TrainStrikeDialogClose();
    // Holds its own reference, as the row is read again after the scripts have run and may have
    // had the object destroyed.
    const Ref<const TrainBaseEventCA> row = open.object->ca();
    if (!row->isAuto) Owner.InnerTrainCtrl->Halt();
    const PathEvent& event = open.event;
    lua.TrainEvent(open.segment->targetId, event.id, event.distance, open.segment->lineId, event.areaId, event.lv);
    if (!row->isBgm) return;
    // The music outlasts the stop.
    auto& sounds = CBus::Instance().Get<ui::SoundManager>();
    if (ui::Sound* music = sounds.CreateSound(row->bgmId.id, "")) music->Play();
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

// The owner's Go must exist by now. It does for the members of EventCtrl, which are built after
// its base class.
BaseEventCtrl::BaseEventCtrl(EventCtrl& owner, std::string_view goName)
    : CtrlBase(owner, goName, owner.Go->GetTransform()), Journey(owner.Owner) {}

void BaseEventCtrl::DestroyStreamed(StreamedEvent* object) const {
    if (object == nullptr) return;
    // Taken out of the stream first, so that the stream doesn't keep an object that is destroyed.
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
