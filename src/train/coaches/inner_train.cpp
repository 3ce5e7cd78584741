/*
 * Moves one coach of the player's train along the route and hangs the camera, the effects and a
 * spot light on its model. When a coach reaches the end of its spline, OnEndReach takes it into
 * the next or the previous segment, depending on _isAstern. Coaches cross one at a time, and the
 * one that crosses last updates the journey. The mounting is done from LoadSkin, since it needs a
 * model to attach to.
 */
#include "train/coaches/inner_train.h"

#include <algorithm>
#include <cmath>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/render/light.h"
#include "records/default_config_ca.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"

namespace rail::train {

using engine::GameObject;
using engine::Transform;

void InnerTrain::Dispose() {
    // Reset directly, not through SetIsAstern, so that no SetDirection runs on a coach being
    // disposed.
    _isAstern = false;
    Train::Dispose();
}

void InnerTrain::SetPosition(float remainDis) {
    HOT_PATCH(InnerTrain, SetPosition, remainDis);
    SetDirection();
    PlaceByRemaining(remainDis);
}

void InnerTrain::SetIsAstern(bool isAstern) {
    if (isAstern == _isAstern) return;
    _isAstern = isAstern;
    SetDirection();
}

void InnerTrain::OnEndReach() {
    HOT_PATCH(InnerTrain, OnEndReach);
    // Forwards the far end is TargetPosition, in reverse StartPosition. A coach 0.05 away from it
    // crosses; one 0.1 or more away stays.
    if (std::abs(Position() - (_isAstern ? StartPosition : TargetPosition)) >= 0.1f) return;
    _isAstern ? EnterPreviousSegment() : EnterNextSegment();
}

void InnerTrain::EnterNextSegment() {
    InternalTrainManager& journey = Journey();
    if (PathIndex() >= journey.GetRoute().Count() - 1) {
        // On the last of three segments the index is 2, so the coach stays there, and the train
        // arrives unless EventCtrl holds the segment.
        if (!journey.EventCtrl->HoldsSegment()) journey.ChangeState(TrainState::Arrive);
        return;
    }
    SetPathIndex(PathIndex() + 1);
    SwitchSpline();
    if (Ctrl->LastTrain == this) journey.OnLastCoachEntered();
}

void InnerTrain::EnterPreviousSegment() {
    if (PathIndex() == 0) return Journey().ChangeState(TrainState::Back);
    SetPathIndex(PathIndex() - 1);
    SwitchSpline();
    // In reverse the front coach trails the others, so the journey's index moves back only when
    // this one has crossed.
    if (Ctrl->FirstTrain == this) Journey().SetInnerPathIndex(PathIndex());
}

void InnerTrain::LoadSkin() {
    HOT_PATCH(InnerTrain, LoadSkin);
    Train::LoadSkin();
    Transform* model = Model();
    if (model == nullptr) return;
    MountCamera(*model);
    if (Index == 0) MountEffects(*model);
}

// With bestTrainCamera 3 and coaches 0 to 2, coach 2 gets the camera.
void InnerTrain::MountCamera(Transform& model) const {
    const Ref<Transform> rig = Journey().TranCamera;
    const auto& config =
        CBus::Instance().GetFactory("ConfigFactory")->GetCA<DefaultConfigCA>(DefaultConfigCA::recordId);
    // A short train may lack the chosen coach.
    if (!rig || Index != std::min(config.bestTrainCamera, Ctrl->LastTrain->Index)) return;
    rig->SetParent(&model);
    rig->SetLocalPosition({0, static_cast<float>(config.heightCamera), static_cast<float>(config.offsetZCamera)});
}

void InnerTrain::MountEffects(Transform& model) const {
    const InternalTrainManager& journey = Journey();
    const auto mount = [&](const Ref<GameObject>& effect, float yaw) {
        if (!effect) return;
        effect->GetTransform().SetParent(&model);
        effect->GetTransform().SetLocalPosition({});
        effect->GetTransform().SetLocalEulerAngles({0, yaw, 0});
    };
    mount(journey.GoSpeedEffect, 180);
    mount(journey.GoSpeedHide, 180);
    mount(journey.GoBrakeEffect, 0);
    mount(journey.GoLightingEffect, 180);

    Ref<GameObject>& spotLight = journey.InnerTrainCtrl->SpotLight;
    // Loading a skin again on the same model keeps its light. Another model gets a new one, which
    // starts switched off.
    if (spotLight && spotLight->GetTransform().Parent() == &model) return;
    spotLight = GameObject::Create("spot light", model);
    spotLight->GetTransform().SetLocalPosition({0, 0.45f, -4});
    spotLight->GetTransform().SetLocalEulerAngles({15, 180, 0});
    auto& light = spotLight->AddComponent<engine::Light>();
    light.type = engine::LightType::Spot;
    light.range = 10;
    light.intensity = 6;
    light.spotAngle = 100;
    spotLight->SetActive(false);
}

}  // namespace rail::train
