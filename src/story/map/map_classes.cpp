/*
 * Registers the map's classes under the names by which scripts reach them. `DescribeMap` is the
 * entry point: it includes the session manager's description, then adds sessions, events, the
 * logic CPU and the draggable camera, each with its base class. The names are strings apart from
 * the member pointers, so renaming a C++ member leaves scripts working, while changing a string,
 * even a misspelt one, breaks the scripts that use it.
 */
#include "base/registry/class_builder.h"
#include "data/framework/ca_base.h"
#include "data/framework/product_rows.h"
#include "records/map_needle_ca.h"
#include "story/describe.h"
#include "story/map/map_event_logic_cpu.h"
#include "story/map/map_events.h"
#include "story/map/map_session.h"
#include "story/map/map_session_manager.h"
#include "story/map/session_camera.h"

namespace rail::story {

namespace {

using MapCallback = MapSessionManager::Callback;

// Exceptions reach the script's error callback as their message.
template <class Row>
Value ApplyMapProduct(MapSessionManager& map, Row row, const Value& args, const Product::OnEnd& onEnd,
                      const Product::OnCancel& onCancel, const std::function<void(Value, std::string)>& onError) {
    // Captures `onError` by value, because a product may fail long after this call has returned.
    const auto report = [onError](const Value& where, const Exception& error) { onError(where, error.Message()); };
    // Without a script callback the product must get a null one, not the wrapper.
    // `MapEventBase::OnApply` tests for null to decide whether to rethrow; a wrapper around an
    // empty function would look like a real handler and fail when called.
    return map.ApplyProduct(row, args, onEnd, onCancel, onError ? Product::OnError(report) : nullptr);
}

void DescribeSessionManager(ClassRegistry& classes) {
    using Map = MapSessionManager;
    using Touch = Map::TouchCallbackArgs;
    // Has a constructor here, unlike the manager below, so scripts can create these arguments
    // themselves and fill in the fields.
    classes.Add<Touch>("TouchCallbackArgs")
        .Constructor<>()
        .Field("needleId", &Touch::needleId)
        .Field("caid", &Touch::caid)
        .Field("args", &Touch::args)
        .Field("type", &Touch::type)
        .Field("debugInfo", &Touch::debugInfo);
    // Values in braces stand in for trailing arguments: `ApplyProduct` needs only the row, and
    // `EnableSessionCameraInput` only the switch, with all four limits 0. `ApplyProduct` appears
    // twice, for a row's number and for the record itself. `MoveTo` is overloaded in C++, so a
    // cast has to pick each version. The sessions and their flag object are read-only, which
    // leaves replacing them to C++. Inner steps such as `StopMove`, `LeaveTrain` and `BoardTrain`
    // aren't registered; scripts trigger them through the public moves.
    classes.Add<Map, ManagerBase>("MapSessionManager")
        .StaticField("DefaultCameraSystemPath", &Map::DefaultCameraSystemPath)
        .StaticField("defaultNeddlePath", &Map::defaultNeddlePath)
        .StaticProperty("globalFlagObj", &Map::globalFlagObj)
        .ReadOnlyField("rootSession", &Map::rootSession)
        .ReadOnlyField("currentSession", &Map::currentSession)
        .ReadOnlyField("sessionFlagObj", &Map::sessionFlagObj)
        .Property("waitingMapEvent", &Map::waitingMapEvent)
        .Field("defaultSessionUIPath", &Map::defaultSessionUIPath)
        .Method("PushMapSession", &Map::PushMapSession)
        .Method("Goback", &Map::Goback)
        .Method("GobackToMainScene", &Map::GobackToMainScene)
        .Method("ClearSessions", &Map::ClearSessions)
        .Method("ExitToSession", &Map::ExitToSession)
        .Method("OpenSessionUI", &Map::OpenSessionUI)
        .Method("SessionOnInit", &Map::SessionOnInit)
        .Method("SessionOnEnd", &Map::SessionOnEnd, {nullptr})
        .Method("ApplyProduct", ApplyMapProduct<std::int32_t>, {nullptr, nullptr, nullptr, nullptr})
        .Method("ApplyProduct", ApplyMapProduct<CABase&>, {nullptr, nullptr, nullptr, nullptr})
        .Static("SetGlobalFlag", &Map::SetGlobalFlag)
        .Method("SetFlagToServer", &Map::SetFlagToServer)
        .Method("GetGroup", &Map::GetGroup)
        .Method("ProtocolCallback", &Map::ProtocolCallback)
        .Method("FindCamera", &Map::FindCamera)
        .Method("EnableFreeCameraInput", &Map::EnableFreeCameraInput)
        .Method("EnableSessionCameraInput", &Map::EnableSessionCameraInput, {0, 0, 0, 0})
        .Method("MoveTo", static_cast<void (Map::*)(MapCallback)>(&Map::MoveTo))
        .Method("MoveTo", static_cast<void (Map::*)(const String&, bool, float, MapCallback)>(&Map::MoveTo))
        .Method("ResetCamera", &Map::ResetCamera)
        .Method("SetPosition", &Map::SetPosition)
        .Method("SetRotation", &Map::SetRotation)
        .Method("SetLoacalPosition", &Map::SetLoacalPosition)
        .Method("SetLocalRotation", &Map::SetLocalRotation)
        .Method("SetFieldOfView", &Map::SetFieldOfView)
        .Method("SetFarClipPlane", &Map::SetFarClipPlane)
        .Method("DoKillTween", &Map::DoKillTween)
        .Method("OnMoveCompeleted", &Map::OnMoveCompeleted)
        .Method("CreateNeddle", &Map::CreateNeddle)
        .Method("SetGlobalNeedle", &Map::SetGlobalNeedle)
        .Method("GetGlobalNeddleByIndex", &Map::GetGlobalNeddleByIndex)
        .Method("SetGlobalNeddlesVisibleByIndex", &Map::SetGlobalNeddlesVisibleByIndex)
        .Method("SetGlobalNeddlesVisible", &Map::SetGlobalNeddlesVisible)
        .Method("ClearGlobalNeedles", &Map::ClearGlobalNeedles)
        .Method("CheckNeedleShow", &Map::CheckNeedleShow)
        .Method("OnClickNeddle", &Map::OnClickNeddle)
        .Method("InvokeNeedleEvent", &Map::InvokeNeedleEvent)
        .Method("LookAt", &Map::LookAt);
}

}  // namespace

void DescribeMap(ClassRegistry& classes) {
    classes.Include(DescribeSessionManager);
    // `durationFrame` is writable, and the manager's `MoveTo` reads it from the session, so a
    // script can change the length of a move before it starts. With 0 the camera jumps.
    classes.Add<MapSessionBase, Product>("MapSessionBase")
        .ReadOnlyField("parent", &MapSessionBase::parent)
        .Field("durationFrame", &MapSessionBase::durationFrame)
        .Method("SetChildrenNeddles", &MapSessionBase::SetChildrenNeddles)
        .Method("OnAfterMove", &MapSessionBase::OnAfterMove)
        .Method("ClearChildNeddles", &MapSessionBase::ClearChildNeddles)
        .Method("SetNeddleVisible", &MapSessionBase::SetNeddleVisible)
        .Method("NeddlesLookAt", &MapSessionBase::NeddlesLookAt);
    // `Execute` is virtual, so this one entry also runs the versions of the derived events below,
    // which don't list it again. Its argument may be left out, but the base version throws on
    // null.
    classes.Add<MapEventBase, Product>("MapEventBase")
        .Method("Execute", &MapEventBase::Execute, {nullptr})
        .Method("ReleaseRes", &MapEventBase::ReleaseRes);
    classes.Add<MapEventUI, MapEventBase>("MapEventUI")
        .ReadOnlyField("saveArgs", &MapEventUI::saveArgs)
        .Method("OnUIConfirm", &MapEventUI::OnUIConfirm)
        .Method("OnUICancel", &MapEventUI::OnUICancel);
    // Both are read-only: `sid` has to stay as `InitParams` set it, or the server's answer
    // couldn't be matched to this event.
    classes.Add<MapEventProtocol, MapEventBase>("MapEventProtocol")
        .ReadOnlyField("sid", &MapEventProtocol::sid)
        .ReadOnlyField("group", &MapEventProtocol::group);
    classes.Add<MapEventMoveCamera, MapEventBase>("MapEventMoveCamera")
        .Method("OnMoveCompleted", &MapEventMoveCamera::OnMoveCompleted);
    AddProducts<WorldMapSession, MapEventApplyProductShell>(classes);
    // `CopyFlags` already runs when a machine is set, and the flags are copied again before a
    // paused script resumes. Scripts need it only to see flags that changed in between.
    classes.Add<MapEventLogicCpu, logic::LogicCpu>("MapEventLogicCpu")
        .Constructor<>()
        .Method("CopyFlags", &MapEventLogicCpu::CopyFlags);
    // The four limits are the ones that `EnableSessionCameraInput` writes, so values set here last
    // until its next call.
    classes.Add<SessionCamera, engine::Behaviour>("SessionCamera")
        .Field("minX", &SessionCamera::minX)
        .Field("maxX", &SessionCamera::maxX)
        .Field("minY", &SessionCamera::minY)
        .Field("maxY", &SessionCamera::maxY)
        .Field("needDumpling", &SessionCamera::needDumpling)
        .Field("sensitivity", &SessionCamera::sensitivity)
        .Field("dampling", &SessionCamera::dampling)
        .Method("ReleaseInput", &SessionCamera::ReleaseInput);
}

}  // namespace rail::story
