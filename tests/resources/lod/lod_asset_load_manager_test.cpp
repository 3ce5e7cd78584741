/*
 * Checks that the fixed update switches the train's camera on while the map loads, and that
 * StartLoading puts it back to the state it had before. The managers are registered on the bus
 * before InitParams and looked up through it afterwards.
 */
#include "resources/lod/lod_asset_load_manager.h"

#include <gtest/gtest.h>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "train/world/main_manager.h"
#include "train/world/train_manager.h"

namespace rail {
namespace {

using engine::GameObject;

TEST(LodAssetLoadManager, TheTrainsCameraIsOnWhileTheMapLoads) {
    const engine::HeadlessApp app;
    CBus& bus = CBus::Instance();
    bus.RegManager(Make<train::TrainManager>());
    bus.RegManager(Make<train::MainManager>());
    bus.RegManager(Make<LodAssetLoadManager>());
    bus.InitParams();
    auto& journey = GameObject::Create("Journey").AddComponent<train::InternalTrainManager>();
    journey.TranCamera = GameObject::Create("FreeCamera").GetTransform();
    GameObject& camera = GameObject::Create("Main_Camera", *journey.TranCamera);
    // Links the camera to the managers: the journey's TranCamera is the parent of Main_Camera.
    bus.Get<train::TrainManager>().InternalTrainManager = journey;
    camera.SetActive(false);

    OEF::Instance().FixedUpdate();
    EXPECT_FALSE(camera.IsActiveSelf()) << "nothing loads";
    LodAssetLoadManager::state = LodAssetLoadManager::LoadState::Loading;
    OEF::Instance().FixedUpdate();
    EXPECT_TRUE(camera.IsActiveSelf());

    bus.Get<LodAssetLoadManager>().StartLoading();
    EXPECT_FALSE(camera.IsActiveSelf()) << "as it was before";
    OEF::Instance().FixedUpdate();
    EXPECT_FALSE(camera.IsActiveSelf());
    // The loading state is static and would otherwise reach into the tests that follow.
    LodAssetLoadManager::Clean();
    bus.Destroy();
}

}  // namespace
}  // namespace rail
