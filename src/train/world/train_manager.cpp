/*
 * Acts as the bus's entry to the journey, whose working part is a component on a "Train" object.
 * Init creates that object, StartInit passes the start on to the component, and Destroy takes both
 * down. Apart from that, it switches camera presets and the last home coach's light, and keeps a
 * list of pollution effects so that they can be removed together.
 */
#include "train/world/train_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/don_destroy_root.h"
#include "engine/platform/player_prefs.h"
#include "records/train_camera_config_ca.h"
#include "records/train_camera_list_fvo.h"
#include "train/bodies/home_train_manager.h"
#include "train/environment/train_effect_manager.h"
#include "train/environment/train_envir_param_manager.h"

namespace rail::train {

TrainManager::TrainManager() = default;
TrainManager::~TrainManager() = default;

void TrainManager::Init() {
    HOT_PATCH(TrainManager, Init);
    ManagerBase::Init();
    // A repeated Init keeps the existing journey instead of creating a second object.
    if (InternalTrainManager) return;
    engine::GameObject& object = engine::GameObject::Create("Train");
    DonDestroyRoot::AddChild(object);
    InternalTrainManager = object.AddComponent<train::InternalTrainManager>();
}

void TrainManager::StartInit() {
    HOT_PATCH(TrainManager, StartInit);
    // Init must have run, since the component is used without a check.
    InternalTrainManager->StartInit();
}

void TrainManager::Destroy() {
    HOT_PATCH(TrainManager, Destroy);
    ManagerBase::Destroy();
    if (!InternalTrainManager) return;
    InternalTrainManager->Destroy();
    // Destroys the whole "Train" object, not just the component, after the component's own Destroy
    // has run.
    engine::GameObject::Destroy(&InternalTrainManager->Owner());
}

const engine::Transform* TrainManager::CameraRig() const {
    return InternalTrainManager ? InternalTrainManager->TranCamera.Get() : nullptr;
}

const TrainCameraListFVO& TrainManager::SelectCameraPreset(std::int32_t index) {
    // Requires a finished Init and an index within the preset list; neither is checked here. The
    // returned reference points into the config record.
    const TrainCameraListFVO& preset = InternalTrainManager->TrainCameraCA->trainCameraList[index];
    InternalTrainManager->cameraIndex = index;
    InternalTrainManager->rushView.SwitchCamera(preset.isRushView);
    return preset;
}

void TrainManager::SetHuoInternalCheLeight(bool isOpen) {
    HOT_PATCH(TrainManager, SetHuoInternalCheLeight, isOpen);
    const auto& coaches = _cbus->Get<HomeTrainManager>().trains;
    // Only the last coach in the list is switched; an empty list is left alone.
    if (!coaches.empty()) coaches.back()->SetLight(isOpen);
}

void TrainManager::GetHomeLinePollutePathObj(const String& path, const String& root, float posX, float posY, float posZ,
                                             float distance) {
    HOT_PATCH(TrainManager, GetHomeLinePollutePathObj, path, root, posX, posY, posZ, distance);
    const auto onLoad = [self = Ref(this)](TrainEffectData* data) { self->OnPolluteLoad(*Ref(data)); };
    auto& effects = _cbus->Get<TrainEffectManager>();
    // The handle is kept because CleanPolluteEffect needs it to remove the effect. The colour is
    // set later, when the load callback reaches OnPolluteLoad.
    PolluteList.push_back(effects.AddEffect(path, root, {posX, posY, posZ}, distance, onLoad));
}

void TrainManager::CleanPolluteEffect() {
    HOT_PATCH(TrainManager, CleanPolluteEffect);
    while (!PolluteList.empty()) {
        // Moved out and popped before the removal, so the local handle keeps the data alive during
        // RemoveEffect while the list no longer contains it. The newest effect goes first.
        const Shared<TrainEffectData> last = std::move(PolluteList.back());
        PolluteList.pop_back();
        _cbus->Get<TrainEffectManager>().RemoveEffect(*last);
    }
}

void TrainManager::OnPolluteLoad(TrainEffectData& data) {
    HOT_PATCH(TrainManager, OnPolluteLoad, data);
    _cbus->Get<TrainEnvirParamManager>().SetEffectColor(&data);
}

void TrainManager::SetHomeLinePolluteEffect(std::string_view root, std::string_view path) {
    HOT_PATCH(TrainManager, SetHomeLinePolluteEffect, root, path);
    const engine::GameObject* group = engine::GameObject::Find(root);
    const engine::Transform* effect = group != nullptr ? group->GetTransform().Find(path) : nullptr;
    // This only switches the effect on. If the root or the path isn't found, nothing changes.
    if (effect != nullptr) effect->Owner().SetActive(true);
}

// Any stored value other than "1" counts as off.
bool TrainManager::IsTestDisplay() const { return engine::PlayerPrefs::Get().GetString("displayTrain") == "1"; }

}  // namespace rail::train
