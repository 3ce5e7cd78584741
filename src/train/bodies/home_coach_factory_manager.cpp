/*
 * Runs the visit to a coach factory scene: it brings the scene up, hangs the home train under that
 * scene's root object and opens the matching camera. `sceneName` marks the visit as open from the
 * moment Create is called, before the scene has arrived, until Close empties it. Recycle ends a
 * visit and hands the train back. Preview skins are kept by id, hidden and shown as needed, and
 * recycled when the visit closes.
 */
#include "train/bodies/home_coach_factory_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/tween/transform_tweens.h"
#include "train/bodies/home_train_manager.h"
#include "train/cameras/train_camera_manager.h"
#include "train/world/main_manager.h"

namespace rail::train {

namespace {

constexpr std::string_view factoryTrainRoot = "FactoryTrain";

}  // namespace

void HomeCoachFactoryManager::Clear() {
    HOT_PATCH(HomeCoachFactoryManager, Clear);
    // Doesn't hand the train back, as Recycle does; HomeTrainManager's own Clear drops its coaches
    // and ends the borrowing.
    Close();
    ManagerBase::Clear();
}

void HomeCoachFactoryManager::Create(const String& scene, std::function<void()> callBack) {
    HOT_PATCH(HomeCoachFactoryManager, Create, scene, callBack);
    // While a visit is open, a further call is dropped together with its callback.
    if (!sceneName.IsNullOrEmpty()) return;
    sceneName = scene;
    // It may be left before its scene arrives, or by the callback.
    const auto enter = [self = Ref(*this), scene, callBack] {
        // Tested again after the callback, so that a visit which the callback ended doesn't take
        // the train.
        const auto isOpen = [&] { return self && self->sceneName == scene; };
        if (isOpen() && callBack) callBack();
        if (isOpen()) self->SetTrain();
    };
    auto& main = _cbus->Get<MainManager>();
    if (!main.IsShown(scene)) return main.SetTrainMode(false, scene, 0, enter);
    if (!main.readyLoadScene.IsNullOrEmpty()) main.SetTrainMode(false, scene, 0, {});  // calls off the delayed switch
    enter();
}

void HomeCoachFactoryManager::SetTrain() {
    HOT_PATCH(HomeCoachFactoryManager, SetTrain);
    // Looked up before anything is borrowed, so a throw leaves the train under its old root.
    const engine::GameObject* root = engine::GameObject::Find(factoryTrainRoot);
    if (root == nullptr) throw InvalidOperationException("the coach factory's scene has no object \"FactoryTrain\"");
    _cbus->Get<HomeTrainManager>().SetTrainParent(root->GetTransform());
    _cbus->Get<TrainCameraManager>().OpenCamera(enCameraType::CoachFactory);
}

void HomeCoachFactoryManager::Recycle() {
    HOT_PATCH(HomeCoachFactoryManager, Recycle);
    Close();
    // Changes nothing if the train was never borrowed, as when the visit ends before its scene
    // arrives.
    _cbus->Get<HomeTrainManager>().ResetParent();
}

void HomeCoachFactoryManager::Close() {
    // The map is emptied first, so the loop runs over a separate copy. An entry can be null if its
    // skin was never produced or is gone.
    for (const auto& [id, skin] : std::exchange(_tempCoachSkin, {})) {
        if (skin) skin->Recycle();
    }
    if (moveTween) moveTween->Kill();
    sceneName = "";
}

void HomeCoachFactoryManager::MoveTrain(float startX, float endX, float time) {
    HOT_PATCH(HomeCoachFactoryManager, MoveTrain, startX, endX, time);
    // Unlike SetTrain, this quietly does nothing when the root is missing.
    const engine::GameObject* root = engine::GameObject::Find(factoryTrainRoot);
    if (root == nullptr) return;
    engine::Transform& train = root->GetTransform();
    train.SetLocalPosition({startX, train.LocalPosition().y, train.LocalPosition().z});
    if (moveTween) moveTween->Kill();
    // With startX -10, endX 0 and time 2 the root jumps to -10 and glides to 0 from there. With a
    // time of 0 or less it stays at startX.
    if (time > 0) moveTween = MoveLocal(train, engine::Axis::X, endX, time);
}

HomeCoachSkin& HomeCoachFactoryManager::GenerateTempSkin(std::int32_t skinId) {
    HOT_PATCH(HomeCoachFactoryManager, GenerateTempSkin, skinId);
    // Indexing adds a null entry for a new id, and the test below fills it; the same test replaces
    // a skin that no longer exists.
    Ref<HomeCoachSkin> skin = _tempCoachSkin[skinId];
    if (!skin)
        _tempCoachSkin[skinId] = skin = _cbus->GetFactory("HomeCoachSkinFactory")->Produce<HomeCoachSkin>(skinId);
    if (!skin->view) {
        skin->InitView({});
        skin->SetRightDir();
        // InitModel puts each new model under the home train's root. Detached from it, the preview
        // doesn't move with the train, and its local position can be compared with the camera's
        // world x.
        skin->SetParent(nullptr);
        skin->ShowOutSideLight(false);
    }
    const auto* camera = _cbus->Get<TrainCameraManager>().GetCameraObj(enCameraType::CoachFactory);
    skin->SetPosition({camera == nullptr ? 0 : camera->GetTransform().Position().x, 0, 0});
    skin->SetActive(true);
    return *skin;
}

void HomeCoachFactoryManager::RemoveTempSkin(std::int32_t skinId) {
    HOT_PATCH(HomeCoachFactoryManager, RemoveTempSkin, skinId);
    const auto found = _tempCoachSkin.find(skinId);
    // The skin stays in the map with its model loaded, so the next GenerateTempSkin only has to
    // place and show it.
    if (found != _tempCoachSkin.end() && found->second) found->second->SetActive(false);
}

String HomeCoachFactoryManager::GetCurSceneName() const { return _cbus->Get<MainManager>().curSceneName; }

}  // namespace rail::train
