#pragma once

#include <memory>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "resources/lod/load_state.h"
#include "resources/scenes/scene_info.h"

namespace rail {

class LoadingScreen;

// Tells the loading screen how far the train map's scenery is. While that loads, the map's camera stays on
// and can't be moved.
class LodAssetLoadManager : public ManagerBase {
public:
    using LoadState = LODGroupIJob::LoadState;

    static inline LoadState state = LoadState::None;

    void Init() override;
    void InitParams() override;

    void StartLoading();
    void LoadOver();
    static void Clean() { state = LoadState::None; }

    bool firstLoadProcess = false;

private:
    void Update();
    void FindCamera();

    std::unique_ptr<SceneInfo> sceneInfo;  // what the loading screen knows it by
    Ref<LoadingScreen> _loadingManager;
    Ref<engine::GameObject> watchCamera;
    bool cameraStats = true;  // whether it was active when it was found
};

}  // namespace rail
