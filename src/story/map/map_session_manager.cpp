/*
 * Keeps the visited places as a chain linked through `parent`, with `currentSession` on top, and
 * applies the events that their records name. Showing a session locks the camera, pushes the
 * session and opens its panel, at once or after the main panel has left; the init, end and leave
 * steps then work on the current session. Callbacks and scripts may change the stack in mid-call,
 * so state is detached or copied before they run.
 */
#include "story/map/map_session_manager.h"

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "data/framework/find_record.h"
#include "records/map_event_set_flag_ca.h"
#include "records/map_session_ca.h"
#include "records/map_session_factory.h"
#include "script/logic/logic_base.h"
#include "story/map/map_event_logic_cpu.h"
#include "story/map/map_events.h"
#include "story/map/map_session.h"
#include "train/cameras/train_camera_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

// The stack of sessions, their events, and flags.
namespace rail::story {

namespace {

constexpr const char* mainPanelUrl = "UI/MainUI/MainUI";

// A flag that was never set reads as 0.
Shared<as3r::AS3DynamicObject> NewMapFlags() {
    auto flags = MakeShared<as3r::AS3DynamicObject>();
    flags->undefinedValue = 0;
    return flags;
}

struct GlobalMapFlags {
    Shared<as3r::AS3DynamicObject> flags = NewMapFlags();
};

// The cast to a reference throws std::bad_cast if the record's factory produces something that
// isn't a session.
MapSessionBase& NewSession(MapSessionCA& record) {
    return dynamic_cast<MapSessionBase&>(record.factory->ProduceOnce(record));
}

// Null and undefined pass too, so a script can overwrite a flag with either. Objects are refused.
bool CanBeFlag(const Value& value) {
    return value.IsNull() || value.IsUndefined() || value.Kind() == ValueKind::Text || value.Holds<bool>() ||
           value.Holds<std::int32_t>() || value.Holds<std::int64_t>() || value.Holds<float>() || value.Holds<double>();
}

// Null unless it is the current panel.
ui::LuaBehaviour* ShownMainPanel(const ui::UIManager* panels) {
    if (panels == nullptr || panels->GetCurrentPanelURL() != mainPanelUrl) return nullptr;
    return panels->GetPanel(mainPanelUrl);
}

}  // namespace

MapSessionManager& MapSessionManager::OnBus() { return CBus::Instance().Get<MapSessionManager>(); }

void MapSessionManager::Init() {
    HOT_PATCH(MapSessionManager, Init);
    ManagerBase::Init();
    sessionFlagObj = NewMapFlags();
    logic::LogicBase::createAppliedCpu = []() -> Shared<logic::LogicCpu> { return MakeShared<MapEventLogicCpu>(); };
}

void MapSessionManager::InitParams() {
    HOT_PATCH(MapSessionManager, InitParams);
    FindCamera();
    OEF::Instance().Add(*this, {"MapSessionManager.onEnterFrame", [this] { onEnterFrame(); }});
    sessionFlagObj = NewMapFlags();
}

void MapSessionManager::Clear() {
    HOT_PATCH(MapSessionManager, Clear);
    ClearSessions();
    ClearGlobalNeedles();
    StopMove();
    _visitTimeDic.clear();
    _waitingMapEvents.clear();
    // The animation's callback may still arrive after this. With the flag down,
    // OpenAwaitedSessionUI ignores it.
    _isMainPanelLeaving = false;
    ManagerBase::Clear();
}

void MapSessionManager::ShowSession(MapSessionBase& mapSession) {
    LockCamera();
    PushMapSession(mapSession);
    OpenSessionUIAfterMainPanel();
}

void MapSessionManager::PushMapSession(MapSessionBase& mapSession) {
    HOT_PATCH(MapSessionManager, PushMapSession, mapSession);
    // Pushing a session that is already in the chain would close it into a ring: with A below B,
    // pushing A again makes B its parent, and a walk like this one would never end.
    for (const MapSessionBase* below = currentSession.Get(); below != nullptr; below = below->parent.Get()) {
        if (below != &mapSession) continue;
        throw InvalidOperationException(
            "MapSessionManager::加入会话堆栈的节点已存在于堆栈中，可能事件存在循环引用且没有创建会话副本");
    }
    // ReturnToParent recycles the old bottom session without resetting `rootSession`, so a
    // recycled root counts as none and the renewed session takes its place.
    if (!rootSession || rootSession->isRecycled) rootSession = mapSession;
    // Only the covered session's pins go; the session itself stays on the stack, and
    // ReturnToParent later replaces it with a new one.
    if (currentSession) currentSession->ClearChildNeddles();
    // The exchange yields the old top: with B on top, pushing C sets C's parent to B and makes C
    // current.
    mapSession.parent = std::exchange(currentSession, mapSession);
    SetGlobalNeddlesVisible(false);
}

void MapSessionManager::Goback() {
    HOT_PATCH(MapSessionManager, Goback);
    using Leave = MapSessionFactory::Enum_leaveAction;
    if (!currentSession) return;
    const Leave action = currentSession->ca().onLeaveActon;
    // Both pops go to the parent and differ in the camera's move. The bottom session has no
    // parent, so popping it leads to the world view, and an action not tested here leaves the
    // stack as it is.
    const bool pops = action == Leave::POP || action == Leave::DIRECT_POP;
    if (pops && currentSession->parent) {
        ReturnToParent(action == Leave::POP);
    } else if (pops || action == Leave::RETURN_TO_WORLD) {
        GobackToMainScene();
    }
}

// The parent is shown as a new session, so the old one's callbacks aren't called.
void MapSessionManager::ReturnToParent(bool useTween) {
    MapSessionBase& left = *currentSession;
    MapSessionBase& parent = *left.parent;
    // For a stack A, B, C this makes A current, recycles C, and lets a new B push itself onto A.
    // The parent links must be read first, because recycling a session clears its own.
    currentSession = parent.parent;
    left.Recycle();
    MapSessionBase& renewed = NewSession(parent.ca());
    parent.Recycle();
    // A direct pop replaces the duration from the record with zero frames. It must be set before
    // OnApply, which starts the showing.
    if (!useTween) renewed.durationFrame = 0;
    renewed.OnApply(this, {}, {}, {}, {});
}

void MapSessionManager::GobackToMainScene() {
    HOT_PATCH(MapSessionManager, GobackToMainScene);
    if (!currentSession) return;
    StopMove();
    // These counts are what holds back single-shot events, so clearing them lets the events run
    // again on the next visit.
    _visitTimeDic.clear();
    ClearSessions();
    SetGlobalNeddlesVisible(true);
    EnableSessionCameraInput(false);
    ResetCamera(false, 0);
    EnableFreeCameraInput(true);
    if (GameSetting::Instance().runMode == "default") _cbus->Get<ui::UIManager>().Open(mainPanelUrl);
}

void MapSessionManager::ClearSessions() {
    HOT_PATCH(MapSessionManager, ClearSessions);
    if (!currentSession) return;
    // The stack is emptied before the first Recycle, so code that runs during the walk finds no
    // current session.
    for (Ref<MapSessionBase> session = std::exchange(currentSession, nullptr); session;) {
        // Moves `session` to its parent and recycles the one it left, from the top down: C, B, A.
        // The link is taken out first, since RecyclePrivate clears it and the rest of the chain
        // would be lost.
        std::exchange(session, std::exchange(session->parent, nullptr))->Recycle();
    }
    rootSession = nullptr;
    sessionFlagObj = MakeShared<as3r::AS3DynamicObject>();
}

void MapSessionManager::ExitToSession(std::int32_t sessionId) {
    HOT_PATCH(MapSessionManager, ExitToSession, sessionId);
    // For -1 or an id without a record, nothing changes and the present session stays.
    auto* record = sessionId == -1 ? nullptr : FindCA<MapSessionCA>(*_cbus->GetFactory("MapSessionFactory"), sessionId);
    if (record == nullptr) return;
    // Bypasses PushMapSession, so the new session isn't linked to the old stack and has no
    // callbacks from a caller. With a pop as its leave action, Goback takes it straight to the
    // world view.
    currentSession = NewSession(*record);
    LockCamera();
    OpenSessionUIAfterMainPanel();
}

void MapSessionManager::OpenSessionUI() {
    HOT_PATCH(MapSessionManager, OpenSessionUI);
    if (auto* panels = _cbus->Find<ui::UIManager>()) {
        // Needs a current session. The panel learns which one from a small JSON text: record 42
        // gives {"id":42}.
        panels->Open(defaultSessionUIPath, "{\"id\":" + std::to_string(currentSession->ca().id) + "}");
    }
    _cbus->Get<train::TrainCameraManager>().OpenCamera(train::enCameraType::World);
}

void MapSessionManager::OpenSessionUIAfterMainPanel() {
    ui::LuaBehaviour* mainPanel = ShownMainPanel(_cbus->Find<ui::UIManager>());
    if (mainPanel == nullptr || !mainPanel->CanPlayAnim("Out")) return OpenSessionUI();
    // Raised before the animation starts, so that a callback made within PlayAnim would still find
    // it.
    _isMainPanelLeaving = true;
    mainPanel->PlayAnim("Out", [self = Ref(this)] {
        if (self) self->OpenAwaitedSessionUI();
    });
}

void MapSessionManager::OpenAwaitedSessionUI() {
    // The animation's callback and the check on each frame can both get here. Whichever comes
    // first lowers the flag, so the panel opens once, and not at all if the session has been left
    // meanwhile.
    if (std::exchange(_isMainPanelLeaving, false) && currentSession) OpenSessionUI();
}

// The animation of a panel that was closed or covered never completes.
void MapSessionManager::CheckLeavingMainPanel() {
    if (_isMainPanelLeaving && ShownMainPanel(_cbus->Find<ui::UIManager>()) == nullptr) OpenAwaitedSessionUI();
}

Value MapSessionManager::SessionOnInit() {
    HOT_PATCH(MapSessionManager, SessionOnInit);
    const MapSessionCA& record = currentSession->ca();
    CABase* event = DueEvent(record.onInitId, record.singleOnInit);
    const Product::OnError onError = currentSession->OnError;  // a copy: the event may leave the session
    return event == nullptr ? Value() : ApplyProduct(*event, record.onInitArgs, {}, {}, onError);
}

Value MapSessionManager::SessionOnEnd(const Value& returnValue) {
    HOT_PATCH(MapSessionManager, SessionOnEnd, returnValue);
    MapSessionBase& session = *currentSession;
    // Copied, because the event or the callback may recycle the session, which clears its members.
    // For the same reason the other two are copied below.
    const Product::OnEnd onEnd = session.OnEnd;
    // The enter event inherits the session's callbacks, so its outcome is reported as the
    // session's own, and `returnValue` is used just when no event is due.
    if (CABase* event = DueEvent(session.ca().onEnterId, session.ca().singleOnEnter)) {
        return ApplyProduct(*event, session.ca().onEnterArgs, onEnd, Product::OnCancel(session.OnCancel),
                            Product::OnError(session.OnError));
    }
    if (onEnd) onEnd(&session, returnValue);
    return {};
}

CABase* MapSessionManager::DueEvent(const FactoryOrder& event, bool isSingleShot) const {
    // An id below 1 means no event. A single-shot event counts as done once its record was applied
    // inside any session since the counts were cleared, whoever applied it: after one run of event
    // 7 the map holds 7, and the next request gets null.
    if (event.id < 1 || (isSingleShot && _visitTimeDic.contains(event.id))) return nullptr;
    FactoryBase* table = event.factory();
    return table == nullptr ? nullptr : FindCA<CABase>(*table, event.id);
}

Value MapSessionManager::ApplyProduct(std::int32_t id, const Value& args, const Product::OnEnd& onEnd,
                                      const Product::OnCancel& onCancel, const Product::OnError& onError) {
    CABase* record = _cbus->GetCA(id);
    if (record == nullptr) throw MissingKeyException(Format("the map can't apply {0}: there is no such record", id));
    return ApplyProduct(*record, args, onEnd, onCancel, onError);
}

Value MapSessionManager::ApplyProduct(CABase& ca, const Value& args, const Product::OnEnd& onEnd,
                                      const Product::OnCancel& onCancel, const Product::OnError& onError) {
    const logic::LogicDepthGuard nesting;  // rows may apply each other in a circle
    if (ca.factory == nullptr) throw ArgumentException("the map can't apply a record that belongs to no table");
    // Counted before it is applied, so a single-shot event that leads back to its own session
    // finds itself done. Without a current session nothing is counted.
    if (currentSession) ++_visitTimeDic[ca.id];
    return ca.factory->ProduceOnce(ca).OnApply(this, args, onEnd, onCancel, onError);
}

Shared<as3r::AS3DynamicObject> MapSessionManager::globalFlagObj() { return OneInstance<GlobalMapFlags>::Get().flags; }

Value MapSessionManager::SetGlobalFlag(const String& key, const Value& value) {
    HOT_PATCH_STATIC(MapSessionManager, SetGlobalFlag, key, value);
    // A null key stores nothing and returns an empty value, before the value is even checked.
    if (key.IsNull()) return {};
    if (!CanBeFlag(value)) throw ArgumentException("MapSessionManager::能保存到前台FLAG中的内容只能是数字或者字符串！");
    globalFlagObj()->Set(key, value);
    return value;
}

void MapSessionManager::SetFlagToServer(MapEventProtocol& protocol) {
    HOT_PATCH(MapSessionManager, SetFlagToServer, protocol);
    // Queued before the script is called, so an answer that arrives within the call finds its
    // event.
    _waitingMapEvents.emplace_back(protocol);
    Lua().MapEventSetFlag(protocol.sid, protocol.ca().id);
}

void MapSessionManager::GetGroup(MapEventProtocol& protocol) {
    HOT_PATCH(MapSessionManager, GetGroup, protocol);
    Lua().MapEventGetGroup(protocol.sid, protocol.group);
}

void MapSessionManager::ProtocolCallback(std::int32_t sid, const String& method, const String& json) {
    HOT_PATCH(MapSessionManager, ProtocolCallback, sid, method, json);
    // Must come before the search, which reads `sid` through each entry and would fail on an empty
    // one.
    std::erase_if(_waitingMapEvents, [](const auto& event) { return !event || event->isRecycled; });
    if (_waitingMapEvents.empty()) return;
    const auto asked = std::ranges::find(_waitingMapEvents, sid, [](const auto& event) { return event->sid; });
    // With events 5, 8 and 9 waiting, an answer for 8 goes to 8, while one for 6 recycles 9
    // without answering it.
    const bool isKnown = asked != _waitingMapEvents.end();
    // Taken first: the answer may resume a script whose next line is another flag event.
    const Ref<MapEventProtocol> event = isKnown ? *asked : _waitingMapEvents.back();
    std::erase(_waitingMapEvents, event);
    if (isKnown) event->Answer(json);
    if (event) event->Recycle();
}

MapEventProtocol* MapSessionManager::waitingMapEvent() const {
    return _waitingMapEvents.empty() ? nullptr : _waitingMapEvents.back().Get();
}

LuaManager& MapSessionManager::Lua() {
    if (!_lua) _lua = _cbus->Get<LuaManager>();
    return *_lua;
}

}  // namespace rail::story
