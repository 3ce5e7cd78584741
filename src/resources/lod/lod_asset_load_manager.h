#pragma once

#include <memory>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "resources/lod/load_state.h"
#include "resources/scenes/scene_info.h"

namespace rail {

class LoadingScreen;

// Reports the train map's scenery loading progress to the loading screen. Meanwhile the map's camera stays enabled but
// can't be moved.
class LodAssetLoadManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "LodAssetLoadManager";
    using LoadState = LODGroupIJob::LoadState;

    static inline LoadState state = LoadState::None;

    void Init() override;
    void InitParams() override;

    void StartLoading();
    void LoadOver();
    static void Clean() { state = LoadState::None; }
    const SceneInfo* LoadingSource() const { return sceneInfo.get(); }

    bool firstLoadProcess = false;

private:
    void Update();
    void FindCamera();

    std::unique_ptr<SceneInfo> sceneInfo;  // identifies it to the loading screen
    Ref<LoadingScreen> _loadingManager;
    Ref<engine::GameObject> watchCamera;
    bool cameraStats = true;  // whether the camera was active when found
};

}  // namespace rail
