/*
 * Carries one session through its visit: applying it stores the caller's callbacks and hands it to
 * the manager, which puts it on the stack and reads those callbacks back later. Its pins are
 * destroyed when another session is pushed over it or when it is recycled.
 */
#include "story/map/map_session.h"

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "records/map_needle_info.h"
#include "records/map_session_ca.h"
#include "story/map/map_session_manager.h"

namespace rail::story {

void MapSessionBase::InitParams() {
    HOT_PATCH(MapSessionBase, InitParams);
    Product::InitParams();
    durationFrame = ca().durationFrame;
}

void MapSessionBase::RecyclePrivate() {
    HOT_PATCH(MapSessionBase, RecyclePrivate);
    parent = nullptr;
    OnEnd = nullptr;
    OnCancel = nullptr;
    OnError = nullptr;
    ClearChildNeddles();
    Product::RecyclePrivate();
}

Value MapSessionBase::OnApply(const Value&, const Value&, const Product::OnEnd& onEnd,
                              const Product::OnCancel& onCancel, const Product::OnError& onError) {
    // Stored before the push, because the manager calls them from the session later, after this
    // call is over.
    OnEnd = onEnd;
    OnCancel = onCancel;
    OnError = onError;
    try {
        MapSessionManager::OnBus().ShowSession(*this);
    } catch (const Exception& error) {
        if (onError) {
            onError(this, error);
        } else {
            engine::Log::Error(Format("the session {0} can't be shown: {1}", ca().DebugName(), error.Message()));
        }
    }
    return {};
}

void MapSessionBase::SetChildrenNeddles() {
    HOT_PATCH(MapSessionBase, SetChildrenNeddles);
    for (const MapNeedleInfo& pin : ca().mapNeedleList) {
        // False means an icon that can't be loaded, and ends the placing. A skipped pin returns
        // true but gets no entry in the list.
        if (!MapSessionManager::OnBus().PlacePin(pin.id.id, _childNeddleList)) return;
    }
}

void MapSessionBase::ClearChildNeddles() {
    HOT_PATCH(MapSessionBase, ClearChildNeddles);
    for (const MapPin& pin : std::exchange(_childNeddleList, {})) engine::GameObject::Destroy(pin.object.Get());
}

bool MapSessionBase::SetNeddleVisible(std::int32_t index, bool value) {
    HOT_PATCH(MapSessionBase, SetNeddleVisible, index, value);
    if (index >= std::ssize(_childNeddleList)) return false;
    // A copy, since ShowPin asks a script that may change the list. With 3 pins, 2 picks the last,
    // 3 was refused above, and -1 picks all.
    const std::vector<MapPin> pins = index < 0 ? _childNeddleList : std::vector{_childNeddleList[index]};
    for (const MapPin& pin : pins) MapSessionManager::OnBus().ShowPin(pin, value);
    return true;
}

void MapSessionBase::NeddlesLookAt(const engine::Transform& target) {
    for (const MapPin& pin : _childNeddleList) pin.Face(target.Position());
}

}  // namespace rail::story
