/*
 * Takes streamed objects through loading, updating and unloading in timed passes. Push queues an
 * object, and the next pass moves the queue to the loaded list, loads it, drops what the camera
 * has left and updates the rest. An object that scripts push during a pass waits for the next one,
 * since the queue is emptied at the start.
 */
#include "train/events/stream_ctrl.h"

#include <algorithm>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/time/clock.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

bool EventPassTimer::IsDue() {
    const double now = engine::Clock::Get().Time();
    // With a last pass at 10 and an interval of 0.5, 10.5 is not yet due but 10.6 is. The next
    // interval then counts from 10.6, so lateness is not made up.
    if (!(now > _currTime + GameSetting::Instance().eventUpdateTime)) return false;
    _currTime = now;
    return true;
}

void StreamCtrl::OnUpdate() {
    HOT_PATCH(StreamCtrl, OnUpdate);
    // IsDue restarts the interval, so it is asked last: a step blocked by a pop leaves the timer
    // due for the next one.
    if (Owner.IsInTrainMap && !_isPop && _timer.IsDue()) RunPass();
    _isPop = false;
}

// The objects call scripts, which may push and pop, so each loop walks a copy.
void StreamCtrl::RunPass() {
    std::vector<Ref<StreamedEvent>> objects = std::exchange(_loadingObjs, {});
    // The newest push loads first: A, B, C are loaded as C, B, A.
    std::ranges::reverse(objects);
    _loadedObjs.insert(_loadedObjs.end(), objects.begin(), objects.end());
    for (const Ref<StreamedEvent>& object : objects) {
        if (object && !object->isRecycled) object->LoadRes();
    }

    objects.clear();
    // This also checks what was loaded just above, so an object already out of range is unloaded
    // in the same pass.
    std::erase_if(_loadedObjs, [&](const Ref<StreamedEvent>& object) {
        const bool isGone = !object || object->IsOutCamera();
        if (isGone && object) objects.push_back(object);
        return isGone;
    });
    for (const Ref<StreamedEvent>& object : objects) object->UnLoadRes();

    objects = _loadedObjs;
    for (const Ref<StreamedEvent>& object : objects) {
        if (object && !object->isRecycled) object->OnUpdate();
    }
}

void StreamCtrl::Dispose() {
    HOT_PATCH(StreamCtrl, Dispose);
    _loadingObjs.clear();
    _loadedObjs.clear();
    _isPop = false;
}

void StreamCtrl::Push(StreamedEvent& obj) {
    HOT_PATCH(StreamCtrl, Push, obj);
    obj.ObjState = ObjState::ReadyLoad;
    _loadingObjs.emplace_back(obj);
}

void StreamCtrl::PushIfSeen(StreamedEvent& obj) {
    if (obj.ObjState == ObjState::UnLoad && obj.IsInCamera()) Push(obj);
}

void StreamCtrl::Pop(StreamedEvent& obj) {
    HOT_PATCH(StreamCtrl, Pop, obj);
    // The model and ObjState stay as they are, so PushIfSeen refuses a popped object that was
    // loaded until its state is UnLoad again.
    std::erase(_loadedObjs, &obj);
    std::erase(_loadingObjs, &obj);
    _isPop = true;
}

}  // namespace rail::train
