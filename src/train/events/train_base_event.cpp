/*
 * Gives a route event its body and its animation. The body has two levels: View is the holder that
 * gets placed, and _instance is the model inside it. InitParams registers the animation update,
 * LoadRes spawns the model and hands over its animator, and Destroy undoes both. The animation
 * controller is made only for a record with isPlay, so code here must cope with a null _animCtrl.
 */
#include "train/events/train_base_event.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "resources/loading/held_assets.h"
#include "train/world/train_manager.h"

namespace rail::train {

using engine::GameObject;
using engine::Vector3;

void TrainBaseEvent::InitParams() {
    HOT_PATCH(TrainBaseEvent, InitParams);
    Product::InitParams();
    // Removing first keeps a repeated call from registering twice, and ends the updates if the
    // record has no isPlay.
    OEF::Instance().Remove(*this);
    if (!ca().isPlay) return;
    if (_animCtrl == nullptr) {
        _animCtrl = std::make_unique<TrainEventAnimCtrl>(*this);
        _animCtrl->Init();
    }
    OEF::Instance().Add(*this, {"TrainBaseEvent.InnerUpdate", [this] { InnerUpdate(); }});
}

void TrainBaseEvent::Destroy() {
    HOT_PATCH(TrainBaseEvent, Destroy);
    OEF::Instance().Remove(*this);
    DestroyModel();
    // DestroyModel releases the template by this path, so it is cleared only afterwards. A box
    // would otherwise reuse it as its chosen model.
    resPath = "";
    if (_animCtrl != nullptr) _animCtrl->Destroy();
    // View is emptied before the object is destroyed, so a second call passes null.
    GameObject::DestroyImmediate(std::exchange(View, nullptr).Get());
    Recycle();
    Product::Destroy();
}

void TrainBaseEvent::LoadRes() {
    HOT_PATCH(TrainBaseEvent, LoadRes);
    // UnLoadRes only hides the holder, so the model and its animator are still connected.
    if (View) return View->SetActive(true);
    // The holder must exist before SpawnModel, which uses its transform as the parent.
    View = GameObject::Create("model");
    SpawnModel(ca().ModePath);
    if (_animCtrl == nullptr) return;
    EnableAnimator();
    _animCtrl->SetAnimator(Anim.Get());
}

void TrainBaseEvent::UnLoadRes() {
    HOT_PATCH(TrainBaseEvent, UnLoadRes);
    if (View && View->IsActiveInHierarchy()) View->SetActive(false);
}

void TrainBaseEvent::InnerUpdate() {
    if (_animCtrl != nullptr) _animCtrl->OnUpdate();
}

void TrainBaseEvent::ChangeState(TrainEventState state) {
    HOT_PATCH(TrainBaseEvent, ChangeState, state);
    if (!ca().isPlay) return engine::Log::Error(Format("{0}:{1}这个状态不播", ca().id, state));
    if (_animCtrl != nullptr) _animCtrl->ChangeState(state);
}

void TrainBaseEvent::PlaceOnRoad(const engine::Spline& spline, Direction direction, float remaining) {
    const auto pointAt = [&](float distance) {
        return spline.PointAt(RemainingAt(distance, spline.Length(), direction));
    };
    // The point with one more unit remaining lies where the train comes from, so the heading
    // points at the train.
    const Vector3 point = pointAt(remaining), heading = pointAt(remaining + 1) - point;
    // Only the yaw is set, so the model stays upright on a slope. A heading along x gives 90
    // degrees, one along z gives 0.
    GetTran().SetLocalEulerAngles({0, engine::Atan2(heading.x, heading.z) * engine::radiansToDegrees, 0});
    GetTran().SetPosition(point);
}

TrainEventState TrainBaseEvent::CurrEventState() const {
    return _animCtrl != nullptr ? _animCtrl->CurrState() : TrainEventState::None;
}

InternalTrainManager* TrainBaseEvent::FindJourney() const {
    if (!_journey) {
        if (const auto* facade = CBus::Instance().Find<TrainManager>()) {
            _journey = facade->InternalTrainManager;
        }
    }
    // A null result is not kept for good: the next call looks again.
    return _journey.Get();
}

// Needs a running journey, as the result is dereferenced unchecked. Use FindJourney where there
// may be none.
InternalTrainManager& TrainBaseEvent::Journey() const {
    FindJourney();
    return *_journey;
}

void TrainBaseEvent::SpawnModel(const String& path) {
    resPath = path;
    _instance = Spawn(path, this, &GetTran());
    _instance->name = "event";
    GetChild().SetLocalScale(Vector3::one);
    GetChild().SetLocalPosition({});
    GetChild().SetLocalRotation({});
    // The scale sits on the holder, so it also stretches any local offset given to the model.
    GetTran().SetLocalScale(Vector3::one * static_cast<float>(ca().modelScale));
}

void TrainBaseEvent::EnableAnimator() {
    Anim = _instance->GetComponent<engine::Animator>();
    if (!Anim) Anim = _instance->AddComponent<engine::Animator>();
    Anim->SetEnabled(true);
}

void TrainBaseEvent::DestroyModel() {
    ReleaseTemplate(resPath, this);
    // With _instance null, UI() reports no label and LoadAndConnect spawns afresh.
    GameObject::Destroy(std::exchange(_instance, nullptr).Get());
    Anim = nullptr;
}

}  // namespace rail::train
