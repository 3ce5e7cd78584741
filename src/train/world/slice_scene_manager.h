#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "data/framework/manager_base.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "train/world/tree_node.h"

namespace rail::train {

// A square of the train map. x runs along world x, y along world z.
struct MapCell {
    std::int32_t x = 0, y = 0;

    friend bool operator==(const MapCell&, const MapCell&) = default;
};

// Streams the train map's terrain. Each cell's content is a scene of its own, a chunk. Every two seconds it queues the
// chunks in view and unloads those out of range; the queue loads one chunk after another, nearest first.
class SliceSceneManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "SliceSceneManager";

    static std::int32_t Pos2Sceneid(std::int32_t posx, std::int32_t posy);
    static MapCell Sceneid2Pos(std::int32_t sceneid);
    static std::int32_t Name2Sceneid(std::string_view sceneName);  // 0 if it isn't a chunk's name

    void Clear() override;

    void Start();  // call after setting `targetCam`
    void Update();
    void FixedStep();   // called by the train scene
    void ThinkBurst();  // one check
    void LoadScene(std::int32_t posx, std::int32_t posy);
    void LoadNextScene();
    void AfterLoad(engine::Scene& s, engine::LoadMode mode);
    void UnloadScene(std::int32_t posx, std::int32_t posy, bool andReleaseRes);  // does nothing while it loads
    void UnloadAll();                // stops streaming; chunks that are loading are unloaded when they arrive
    void HoldLoadingChunks() const;  // call after releasing the scene's resources, or their loads fail
    void OnSceneListLoadOver() { isFirstAroundLoaded = false; }
    void CameraFarLarger();  // one frame's move of the far plane towards the view distance
    static void StartCull();

    // Cell 0 spans -750 to 1500: the negative cells are centred on multiples of their size.
    MapCell GetGridIndex(engine::Vector3 position) const;
    static bool IsInFrontHalfCircle(std::int32_t targetCellX, std::int32_t targetCellY, MapCell currentCell,
                                    engine::Vector2 forwardDirection);
    bool IsLargeThenCircle(std::int32_t targetCellX, std::int32_t targetCellY, MapCell currentCell) const;
    static std::shared_ptr<TreeNode<engine::GameObject>> BuildTreeView(engine::GameObject& t);

    Ref<engine::Camera> targetCam;
    float rowSize = 1500, colSize = 1500;  // of a cell, along world x and z
    float checkPositionMaxTimer = 2;       // seconds between checks
    float cameraMaxOffset = 0;             // how far the camera can be from the train
    float cameraFarSpeed = 600;
    std::int32_t backSafeRange = 2;  // cells within this radius load behind the camera too
    std::int32_t loadSceneMax = 1;   // loads that one check starts

    // Scene ids.
    std::vector<std::int32_t> loadedScene;  // wanted, whether loaded or loading
    std::vector<std::int32_t> loadingScene;
    std::vector<std::int32_t> viewScene;  // in view at the last check
    std::vector<MapCell> loadMustScene;   // the queue
    MapCell centerIndex;
    bool isRunning = false;
    bool isFirstAroundLoaded = false;  // true until the first queue has loaded

private:
    void PlaceCameraAtTrain() const;
    void CountDownToAssetRelease(float seconds);
    void ForgetFailedLoads();
    void QueueVisible(float far);
    void UnloadDistant(float far);
    bool StartLoad(MapCell cell);  // false if the cell has no chunk
    void RegisterForCulling(engine::Scene& chunk) const;

    std::unordered_set<std::int32_t> notExistScene;
    float checkPositionTimer = 0.1f;
    float releaseUselessAssetTime = 3;
    std::int32_t delayLoadTimer = 2;  // fixed steps until the next load
};

}  // namespace rail::train
