/*
 * Enters the route events, their controllers and the data they are built from in the class
 * registry, under the names that scripts use. Those names are plain strings, separate from the C++
 * ones, so renaming a member here leaves scripts working while changing a string does not. Members
 * are listed on the class that introduces them, and derived classes add just their own. Scripts
 * hand area data to the click controllers, have them load it, and answer route events through the
 * event controller or through its parts.
 */
#include "base/registry/class_builder.h"
#include "data/framework/product_rows.h"
#include "train/describe.h"
#include "train/events/event_ctrl.h"
#include "train/journey/member_object.h"

namespace rail::train {

// Having no current event is a normal state, after the last one of a segment for instance, and
// reads as an empty value.
static Value CurrEventOf(const DistanceEventCtrl& events) {
    return events.CurrEvent() ? Convert<PathEvent>::Box(*events.CurrEvent()) : Value();
}

// Null clears the selection. This goes straight to SetCurrEvent, so EventIndex keeps its old
// value, and a level controller doesn't reset its strike state as it does when the index is
// written.
static void SetCurrEventOf(DistanceEventCtrl& events, const Value& event) {
    events.SetCurrEvent(event.IsNull() ? std::nullopt : std::optional(Convert<PathEvent>::Unbox(event)));
}

// A base class that is added here comes before the classes that name it, such as TrainBaseEvent,
// StreamedEvent and then TrainBoxEvent. Keep to this order when adding a class.
void DescribeRouteEvents(ClassRegistry& classes) {
    classes.Include(DescribeJourney);
    classes.AddEnumeration<ObjState>(
        "Dravn.ObjState",
        {{"ReadyLoad", ObjState::ReadyLoad}, {"Loaded", ObjState::Loaded}, {"UnLoad", ObjState::UnLoad}});
    classes.Add<TrainEventAnimCtrl, Ctrl>("Dravn.TrainEventAnimCtrl")
        .Property("CurrFsm", memberObject<&TrainEventAnimCtrl::CurrFsm>)
        .Method("SetAnimator", &TrainEventAnimCtrl::SetAnimator)
        .Method("ChangeState", &TrainEventAnimCtrl::ChangeState, {false});
    // ChangeState acts on the object directly. LevelCtrl's SetEventAnim reaches the same method,
    // but only for the current event and once the train is within the record's disAnim.
    classes.Add<TrainBaseEvent, Product>("TrainBaseEvent")
        .ReadOnlyField("View", &TrainBaseEvent::View)
        .ReadOnlyField("Anim", &TrainBaseEvent::Anim)
        .ReadOnlyField("resPath", &TrainBaseEvent::resPath)
        .Property("AnimCtrl", &TrainBaseEvent::AnimCtrl)
        .Property("CurrEventState", &TrainBaseEvent::CurrEventState)
        .Method("LoadRes", &TrainBaseEvent::LoadRes)
        .Method("UnLoadRes", &TrainBaseEvent::UnLoadRes)
        .Method("ChangeState", &TrainBaseEvent::ChangeState)
        .Method("GetView", &TrainBaseEvent::GetView)
        .Method("GetTran", &TrainBaseEvent::GetTran)
        .Method("GetChild", &TrainBaseEvent::GetChild);
    // These kinds are added by type alone, with no members of their own; the streamed kinds below
    // have some and are described one by one.
    AddProducts<TrainStationEvent, TrainLevelEvent, TrainRewardEvent, TrainNeedleEvent, TrainRobEvent>(classes);
    // The registered name differs from the C++ one, so a search for StreamedEvent won't find its
    // uses in scripts.
    classes.Add<StreamedEvent, TrainBaseEvent>("Dravn.IStreamObj")
        .Field("Index", &StreamedEvent::Index)
        .Field("ObjState", &StreamedEvent::ObjState)
        .Property("IsInCamera", &StreamedEvent::IsInCamera)
        .Property("IsOutCamera", &StreamedEvent::IsOutCamera)
        .Property("UI", &StreamedEvent::UI)
        .Method("OnUpdate", &StreamedEvent::OnUpdate)
        .Method("OnClickDown", &StreamedEvent::OnClickDown);
    classes.Add<TrainBoxEvent, StreamedEvent>("TrainBoxEvent")
        .Field("IsClick", &TrainBoxEvent::IsClick)
        .Property("PathID", &TrainBoxEvent::PathID)
        .Property("SID", &TrainBoxEvent::SID)
        .Property("Distance", &TrainBoxEvent::Distance)
        .Property("BoxClickDistance", &TrainBoxEvent::BoxClickDistance)
        .Method("SetInfo", &TrainBoxEvent::SetInfo);
    classes.Add<TrainClickLevelEvent, StreamedEvent>("TrainClickLevelEvent")
        .Field("EventId", &TrainClickLevelEvent::EventId)
        .Field("AreaId", &TrainClickLevelEvent::AreaId)
        .Field("Key", &TrainClickLevelEvent::Key)
        .Property("MonsterClickDistance", &TrainClickLevelEvent::MonsterClickDistance)
        .Method("SetInfo", &TrainClickLevelEvent::SetInfo)
        .Method("SetBounds", &TrainClickLevelEvent::SetBounds);
    // The common base of the polluted spots and the dungeons, so SetAreaId is listed once for
    // both.
    classes.Add<TrainSpotEvent, TrainClickLevelEvent>("TrainSpotEvent").Method("SetAreaId", &TrainSpotEvent::SetAreaId);
    classes.Add<TrainPolluteClickLevelEvent, TrainSpotEvent>("TrainPolluteClickLevelEvent");
    classes.Add<TrainDungeonClickLevelEvent, TrainSpotEvent>("TrainDungeonClickLevelEvent")
        .Field("Num", &TrainDungeonClickLevelEvent::Num)
        .Method("SetNum", &TrainDungeonClickLevelEvent::SetNum);

    // Scripts fill these two records and pass them to the Add methods of the click controllers.
    // Both have a `click`, but of different shape: here a place leads straight to an event id, as
    // "5:2" to "301" for a resident.
    classes.Add<ClickData>("Dravn.ClickData").Field("areaId", &ClickData::areaId).Field("click", &ClickData::click);
    // Here a place leads to a second map, as "3" to {"id": 12, "num": 2}, so the two records can't
    // stand in for each other.
    classes.Add<DungeonData>("Dravn.DungeonData")
        .Field("areaId", &DungeonData::areaId)
        .Field("click", &DungeonData::click);
    classes.Add<StreamCtrl, Ctrl>("Dravn.StreamCtrl").Method("Push", &StreamCtrl::Push).Method("Pop", &StreamCtrl::Pop);
    // SetEventIndex and EventNotFinish are virtual, so on a level controller these entries run its
    // overrides: writing the index also resets the strike state, and EventNotFinish first loads
    // the model again. A negative index throws.
    classes.Add<DistanceEventCtrl, Ctrl>("Dravn.DistanceEventCtrl")
        .Property("EventIndex", &DistanceEventCtrl::EventIndex, &DistanceEventCtrl::SetEventIndex)
        .Property("DecelerationDistance", &DistanceEventCtrl::DecelerationDistance)
        .Method("EventNotFinish", &DistanceEventCtrl::EventNotFinish)
        .Property("CurrEvent", CurrEventOf, SetCurrEventOf);
    // The base has no EventFinish, so both derived controllers list their own. Only level events
    // can be hidden while the answer is open, hence EventMaybeFinish here alone.
    classes.Add<LevelCtrl, DistanceEventCtrl>("Dravn.LevelCtrl")
        .Method("SetEventAnim", &LevelCtrl::SetEventAnim)
        .Method("EventFinish", &LevelCtrl::EventFinish)
        .Method("EventMaybeFinish", &LevelCtrl::EventMaybeFinish)
        .Method("BugReport", &LevelCtrl::BugReport);
    classes.Add<NeedleEventCtrl, DistanceEventCtrl>("Dravn.NeedleEventCtrl")
        .Method("EventFinish", &NeedleEventCtrl::EventFinish);
    classes.Add<BoxCtrl, Ctrl>("Dravn.BoxCtrl")
        .Property("Boxes", &BoxCtrl::Boxes)
        .Method("LoadAllBox", &BoxCtrl::LoadAllBox)
        .Method("DeleteBoxByIndex", &BoxCtrl::DeleteBoxByIndex)
        .Method("ClearAllBoxSkin", &BoxCtrl::ClearAllBoxSkin)
        .Method("DeleteAllBox", &BoxCtrl::DeleteAllBox);
    classes.Add<ClickLevelCtrl, Ctrl>("Dravn.ClickLevelCtrl").Property("Objects", &ClickLevelCtrl::Objects);
    // AddData and ClearData come from a template that isn't registered itself, so each click
    // controller lists them under its own names. Adding only appends to the data: the same area
    // added twice is kept twice, and no object appears before the load. Clearing the data leaves
    // the objects in place.
    classes.Add<ResidentClickLevelCtrl, ClickLevelCtrl>("Dravn.ResidentClickLevelCtrl")
        .Method("AddResidentData", &ResidentClickLevelCtrl::AddData)
        .Method("ClearResidentData", &ResidentClickLevelCtrl::ClearData)
        .Method("LoadAllResident", &ResidentClickLevelCtrl::LoadAll)
        .Method("ClearResidentSkin", &ResidentClickLevelCtrl::ClearSkin)
        .Method("DeleteClickEventByIndex", &ResidentClickLevelCtrl::DeleteClickEventByIndex)
        .Method("CloseEventIndexUI", &ResidentClickLevelCtrl::CloseEventIndexUI);
    classes.Add<PolluteClickEventCtrl, ClickLevelCtrl>("Dravn.PolluteClickEventCtrl")
        .Method("AddPolluteData", &PolluteClickEventCtrl::AddData)
        .Method("ClearPolluteData", &PolluteClickEventCtrl::ClearData)
        .Method("LoadAllPollute", &PolluteClickEventCtrl::LoadAll)
        .Method("ClearPolluteSkin", &PolluteClickEventCtrl::ClearSkin);
    // Takes DungeonData, unlike the two controllers above, and its Add method has no "Data" at the
    // end of its name.
    classes.Add<DungeonClickEventCtrl, ClickLevelCtrl>("Dravn.DungeonClickEventCtrl")
        .Method("AddDungeon", &DungeonClickEventCtrl::AddData)
        .Method("ClearDungeonData", &DungeonClickEventCtrl::ClearData)
        .Method("LoadAllDungeon", &DungeonClickEventCtrl::LoadAll)
        .Method("ClearDungeonSkin", &DungeonClickEventCtrl::ClearSkin);
    // The controllers are held by value inside EventCtrl, so they are exposed as properties
    // without a setter. IsMaskEvent is a plain field, and MaskAllEvent does no more than assign
    // it. The finish methods forward to the controllers, which scripts can also call directly.
    classes.Add<EventCtrl, Ctrl>("Dravn.EventCtrl")
        .Property("BoxCtrl", memberObject<&EventCtrl::BoxCtrl>)
        .Property("LevelCtrl", memberObject<&EventCtrl::LevelCtrl>)
        .Property("ResidentClickLevelCtrl", memberObject<&EventCtrl::ResidentClickLevelCtrl>)
        .Property("PolluteClickEventCtrl", memberObject<&EventCtrl::PolluteClickEventCtrl>)
        .Property("DungeonClickEventCtrl", memberObject<&EventCtrl::DungeonClickEventCtrl>)
        .Property("NeedleEventCtrl", memberObject<&EventCtrl::NeedleEventCtrl>)
        .Field("IsMaskEvent", &EventCtrl::IsMaskEvent)
        .Method("LevelEventFinish", &EventCtrl::LevelEventFinish)
        .Method("LevelEventNotFinish", &EventCtrl::LevelEventNotFinish)
        .Method("LevelEventMaybeFinish", &EventCtrl::LevelEventMaybeFinish)
        .Method("NeedleEventFinish", &EventCtrl::NeedleEventFinish)
        .Method("DeleteBoxByIndex", &EventCtrl::DeleteBoxByIndex)
        .Method("MaskAllEvent", &EventCtrl::MaskAllEvent);
}

}  // namespace rail::train
