// The session manager's pins: placing, showing and tapping them.

#include "base/registry/convert.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "engine/render/camera.h"
#include "records/map_needle_ca.h"
#include "records/train_needle_event_ca.h"
#include "resources/loading/held_assets.h"
#include "story/map/map_session.h"
#include "story/map/map_session_manager.h"
#include "train/touch/touch_handler.h"

namespace rail::story {

using engine::GameObject;

namespace {

using PinTouch = Convert<MapSessionManager::TouchCallbackArgs>;

// Looked up by name on each call, so a scene without the root gets one with its first pin.
engine::Transform& PinRoot() {
    GameObject* root = GameObject::Find("Env_UI");
    return (root != nullptr ? *root : GameObject::Create("Env_UI")).GetTransform();
}

// The handler sits on the icon's first child, not on the pin itself. A pin that is gone or has no
// child gives null.
train::TouchHandler* TouchHandlerOf(const GameObject* pin) {
    if (pin == nullptr || pin->GetTransform().ChildCount() == 0) return nullptr;
    return pin->GetTransform().GetChild(0).GetComponent<train::TouchHandler>();
}

// Viewport coordinates run from 0 to 1 across the screen, and z is the distance ahead. A point
// behind the camera can still have x and y in range, so z is needed: (0.5, 0.5, 10) is in view,
// (0.5, 0.5, -10) isn't.
bool IsInView(const engine::Camera& camera, engine::Vector3 position) {
    const engine::Vector3 point = camera.WorldToViewportPoint(position);
    return point.z > 0 && point.x > 0 && point.x < 1 && point.y > 0 && point.y < 1;
}

}  // namespace

GameObject* MapSessionManager::CreateNeddle(const MapNeedleCA& mapNeedleCA) {
    HOT_PATCH(MapSessionManager, CreateNeddle, mapNeedleCA);
    const String& icon = mapNeedleCA.neddleUrl.IsNullOrEmpty() ? defaultNeddlePath : mapNeedleCA.neddleUrl;
    GameObject* pin = TrySpawn(icon, "#MapSession");
    if (pin == nullptr) return nullptr;
    train::TouchHandler* touch = TouchHandlerOf(pin);
    if (touch == nullptr) {
        // Destroyed before the throw, or the unusable icon would stay in the scene with nobody
        // holding it.
        GameObject::Destroy(pin);
        throw InvalidOperationException(
            Format("the pin {0}: the first child of {1} has no TouchHandler", mapNeedleCA.DebugName(), icon));
    }
    // PlacePin finds duplicates by this name below the root, so both the name and the parent must
    // be set.
    pin->name = mapNeedleCA.neddleName;
    pin->GetTransform().SetPosition({mapNeedleCA.neddlePosX, mapNeedleCA.neddlePosY, mapNeedleCA.neddlePosZ});
    pin->GetTransform().SetParent(&PinRoot());
    // `type` stays 0, so ClearGlobalNeedles leaves a pin made here in the scene unless its data is
    // replaced.
    touch->data = PinTouch::Box(
        {.needleId = mapNeedleCA.id, .caid = mapNeedleCA.triggerOrder.id, .args = mapNeedleCA.triggerArgs});
    touch->clickUpAction = [self = Ref(this)](const Value& data) {
        if (self) self->OnClickNeddle(data);
    };
    return pin;
}

bool MapSessionManager::PlacePin(std::int32_t mapNeedleId, std::vector<MapPin>& pins) {
    // The cases without a pin return true, so that a caller placing a whole list goes on to the
    // next one.
    if (mapNeedleId == -1) return true;
    const auto& record = _cbus->GetFactory("MapNeedleFactory")->GetCA<MapNeedleCA>(mapNeedleId);
    if (record.neddleName.IsNullOrEmpty() || record.neddlePos.IsNullOrEmpty()) return true;
    // Compares names, not ids, and a skipped pin gets no entry. If the second of three records is
    // skipped, the third has index 1 in `pins`.
    if (PinRoot().Find(record.neddleName) != nullptr) return true;
    const MapPin pin{.object = CreateNeddle(record), .id = mapNeedleId};
    if (!pin.object) return false;
    // Added before ShowPin, whose script may already look for the pin or change the list; the
    // local copy stays valid.
    pins.push_back(pin);
    ShowPin(pin, record.defaultVisible);
    return true;
}

void MapSessionManager::ShowPin(const MapPin& pin, bool visible) {
    const Ref<GameObject> object = pin.object;  // the script may change the list that holds `pin`
    // Hiding needs no consent: the script is asked just for a live pin that is to be shown.
    const bool isShown = object && visible && CheckNeedleShow(pin.id);
    // Tested again, since the script may have destroyed the object.
    if (object) object->SetActive(isShown);
}

void MapSessionManager::SetGlobalNeedle(std::int32_t mapNeedleId) {
    HOT_PATCH(MapSessionManager, SetGlobalNeedle, mapNeedleId);
    std::erase_if(_globalNeddles, [](const MapPin& pin) { return !pin.object; });  // from an earlier visit of the map
    PlacePin(mapNeedleId, _globalNeddles);
}

GameObject* MapSessionManager::GetGlobalNeddleByIndex(std::int32_t index) const {
    return index < 0 || index >= std::ssize(_globalNeddles) ? nullptr : _globalNeddles[index].object.Get();
}

void MapSessionManager::SetGlobalNeddlesVisibleByIndex(std::int32_t index, bool visible) {
    HOT_PATCH(MapSessionManager, SetGlobalNeddlesVisibleByIndex, index, visible);
    if (GetGlobalNeddleByIndex(index) != nullptr) ShowPin(_globalNeddles[index], visible);
}

void MapSessionManager::SetGlobalNeddlesVisible(bool visible) {
    HOT_PATCH(MapSessionManager, SetGlobalNeddlesVisible, visible);
    // Goes by index and rereads the size, because a script called by ShowPin may add or clear
    // pins, which would break iterators.
    for (std::size_t i = 0; i < _globalNeddles.size(); ++i) ShowPin(_globalNeddles[i], visible);
}

void MapSessionManager::ClearGlobalNeedles() {
    HOT_PATCH(MapSessionManager, ClearGlobalNeedles);
    // The list is emptied first. Pins that stay in the scene lose their tap action here, and are
    // no longer shown, hidden or turned by the manager.
    for (const MapPin& pin : std::exchange(_globalNeddles, {})) {
        train::TouchHandler* touch = TouchHandlerOf(pin.object.Get());
        if (touch == nullptr) continue;
        touch->clickUpAction = nullptr;
        if (!touch->data.IsNull() && PinTouch::Unbox(touch->data).type == 1) GameObject::Destroy(pin.object.Get());
    }
}

bool MapSessionManager::CheckNeedleShow(std::int32_t mapNeedleId) {
    HOT_PATCH(MapSessionManager, CheckNeedleShow, mapNeedleId);
    return Lua().CheckNeedleShow(mapNeedleId);
}

void MapSessionManager::OnClickNeddle(const Value& o_args) {
    HOT_PATCH(MapSessionManager, OnClickNeddle, o_args);
    // Unboxed into a copy, because applying the record may clear the pin that holds the data.
    const TouchCallbackArgs touch = PinTouch::Unbox(o_args);
    if (touch.caid > 0) ApplyProduct(touch.caid, touch.args);
    // Runs for taps without a record too, but not if applying one throws.
    Lua().NeedClickCheck(touch.needleId);
}

void MapSessionManager::InvokeNeedleEvent(std::int32_t eventId) {
    HOT_PATCH(MapSessionManager, InvokeNeedleEvent, eventId);
    if (eventId == -1) return;
    const auto& stop = _cbus->GetFactory("AFKEventFactory")->GetCA<TrainNeedleEventCA>(eventId);
    ApplyProduct(stop.triggerOrder.id, stop.triggerArgs);
}

void MapSessionManager::onEnterFrame() {
    HOT_PATCH(MapSessionManager, onEnterFrame);
    // Comes before the map test, so a session's panel that waits for the main panel still opens
    // while the map is inactive.
    CheckLeavingMainPanel();
    if ((currentSession || !_globalNeddles.empty()) && IsMapActive()) LookAt();
}

void MapSessionManager::LookAt() {
    HOT_PATCH(MapSessionManager, LookAt);
    const Ref<engine::Camera> camera = MainCamera();
    if (!camera) return;
    for (std::size_t i = 0; i < _globalNeddles.size(); ++i) {
        const MapPin pin = _globalNeddles[i];
        if (!pin.object) continue;
        // A pin out of view is hidden without asking the script; one in view needs its consent
        // again on each frame.
        ShowPin(pin, IsInView(*camera, pin.object->GetTransform().Position()));
        pin.Face(camera->GetTransform().Position());
    }
    // The session's pins are turned but not tested against the view, so their visibility stays as
    // it was set.
    if (currentSession) currentSession->NeddlesLookAt(camera->GetTransform());
}

}  // namespace rail::story
