/*
 * Carries out the small actions of the map: opening a panel, moving the camera, applying another
 * row, storing flags or running Lua. `OnApply` keeps the caller's callbacks and calls `Execute`,
 * which starts the work. Its return value isn't the final answer: that comes through `ReportEnd`,
 * `ReportCancel` or `OnErrorShell`, perhaps much later. Recycling drops the callbacks, so an event
 * has to report before it is recycled.
 */
#include "story/map/map_events.h"

#include "base/text/json_reader.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "records/map_event_apply_product_shell_ca.h"
#include "records/map_event_move_camera_ca.h"
#include "records/map_event_set_flag_ca.h"
#include "records/map_event_uica.h"
#include "story/map/map_session_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::story {

namespace {

// A callback that does nothing once the event has been freed.
template <class Event>
std::function<void()> WhileAlive(Event* event, void (Event::*method)()) {
    return [weak = Ref(event), method] {
        if (weak) (weak.Get()->*method)();
    };
}

}  // namespace

void MapEventBase::RecyclePrivate() {
    HOT_PATCH(MapEventBase, RecyclePrivate);
    ReleaseRes();
    Product::RecyclePrivate();
}

Value MapEventBase::OnApply(const Value&, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                            const OnError& onError) {
    // Stored before `Execute`, which may already report the end, as a camera move without a tween
    // does.
    _onEnd = onEnd;
    _onCancel = onCancel;
    _onError = onError;
    try {
        return Execute(args);
    } catch (const Exception& error) {
        // A bare `throw` keeps the error's own type, whereas `OnErrorShell` would throw a copy as
        // a plain `Exception`.
        if (!_onError) throw;
        OnErrorShell(error);
        return error.Message();
    }
}

Value MapEventBase::Execute(const Value& args) {
    HOT_PATCH(MapEventBase, Execute, args);
    if (args.IsNull()) throw NullArgumentException("the map event " + ca().DebugName().Str() + " needs arguments");
    return _cbus->Get<LuaManager>().MapEventInit(this, ca().id, TextOf(args));
}

// The callbacks are copied before the call, since they may recycle the event.
void MapEventBase::OnErrorShell(const Exception& error) {
    const OnError onError = _onError;
    if (!onError) throw error;
    onError(this, error);
}

bool MapEventBase::ReportEnd(const Value& returnValue) {
    const OnEnd onEnd = _onEnd;
    if (onEnd) onEnd(this, returnValue);
    // Tests the copy, because the callback may have recycled the event and so cleared the member.
    return onEnd != nullptr;
}

bool MapEventBase::ReportCancel() {
    const OnCancel onCancel = _onCancel;
    if (onCancel) onCancel(this, {}, true);
    return onCancel != nullptr;
}

void MapEventBase::ReleaseRes() {
    HOT_PATCH(MapEventBase, ReleaseRes);
    _onEnd = nullptr;
    _onCancel = nullptr;
    _onError = nullptr;
}

Value MapEventUI::Execute(const Value& args) {
    HOT_PATCH(MapEventUI, Execute, args);
    saveArgs = args;
    const String named = TextOf(args);  // tables pass "" for an empty cell
    _cbus->Get<ui::UIManager>().Open(named.IsNullOrEmpty() ? ca().prefabPath : named, ca().uiArgs,
                                     WhileAlive(this, &MapEventUI::OnUIConfirm),
                                     WhileAlive(this, &MapEventUI::OnUICancel));
    return true;
}

void MapEventUI::OnUIConfirm() {
    HOT_PATCH(MapEventUI, OnUIConfirm);
    // With no end callback nobody else would recycle the event, so it does that itself.
    if (!ReportEnd()) Recycle();
}

void MapEventUI::OnUICancel() {
    HOT_PATCH(MapEventUI, OnUICancel);
    if (!ReportCancel()) Recycle();
}

Value MapEventMoveCamera::Execute(const Value& args) {
    HOT_PATCH(MapEventMoveCamera, Execute, args);
    // A value of 2 means two seconds here, whereas a session's `durationFrame` is multiplied by
    // `frameTime`.
    const auto seconds = static_cast<float>(ca().durationFrame);  // despite the column's name
    MapSessionManager::OnBus().MoveTo(ca().cameraPath, ca().cameraUseTween, seconds,
                                      WhileAlive(this, &MapEventMoveCamera::OnMoveCompleted));
    return true;
}

Value MapEventApplyProductShell::Execute(const Value& args) {
    HOT_PATCH(MapEventApplyProductShell, Execute, args);
    MapSessionManager& map = MapSessionManager::OnBus();
    if (ca().disableSessionCamera) map.EnableSessionCameraInput(false);
    // The row is applied without callbacks, so its outcome doesn't come back to this event. `args`
    // is ignored in favour of the record's `calleeArgs`.
    map.ApplyProduct(ca().callee.id, ca().calleeArgs);
    return true;
}

void MapEventProtocol::InitParams() {
    HOT_PATCH(MapEventProtocol, InitParams);
    MapEventBase::InitParams();
    // The counter is shared by all events of this class, so two requests waiting at once have
    // different numbers.
    sid = auto_sid++;
    group = ca().group;
}

Value MapEventProtocol::Execute(const Value& args) {
    HOT_PATCH(MapEventProtocol, Execute, args);
    MapSessionManager::OnBus().SetFlagToServer(*this);
    return true;
}

void MapEventProtocol::Answer(const String& json) {
    Value answer;
    try {
        answer = ReadJson(json);
        // Valid JSON can still be the wrong kind: `5` has no collection and `[1]` isn't a map.
        // Throwing inside the `try` gives this error the same added place as a parsing error.
        if (answer.GetCollection() == nullptr || !answer.GetCollection()->IsMap()) {
            throw FormatException("expected a JSON object");
        }
    } catch (Exception& error) {
        error.AddPlace("the server's answer to " + ca().DebugName().Str());
        return OnErrorShell(error);
    }
    // Outside the `try`, so an exception from the end callback isn't mistaken for a bad answer.
    ReportEnd(answer);
}

}  // namespace rail::story
