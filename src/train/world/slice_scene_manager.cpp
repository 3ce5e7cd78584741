/*
 * Keeps the terrain chunks around the camera loaded. A timed check finds the camera's cell, queues
 * the missing cells in view, starts loading and drops the distant ones; when a load arrives, it
 * arms a short countdown in fixed steps that starts the next. The list of wanted chunks and the
 * list of running loads are separate, so a chunk can be given up while it loads and is then
 * unloaded on arrival. Start must run before checks happen, and UnloadAll ends them.
 */
#include "train/world/slice_scene_manager.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/spline/spline_follower.h"
#include "engine/time/clock.h"
#include "resources/loading/held_assets.h"
#include "resources/lod/display_manager.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "resources/lod/lod_group_manager.h"
#include "resources/scenes/scene_pool.h"
#include "resources/scenes/scene_render_settings.h"
#include "train/cameras/train_camera_manager.h"
#include "train/environment/train_effect_manager.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/world/main_objects.h"
#include "train/world/player_train.h"
#include "train/world/root_culling.h"

namespace rail::train {

namespace {

constexpr std::int32_t SCENE_SAFE_ID = 100;  // keeps the numbers in ids and names positive
constexpr std::int32_t SCENE_ID_NUM = 10000;
constexpr std::string_view chunkPrefix = "crunk";

std::string ChunkName(MapCell cell) {
    // Cell (-1, 2) becomes "crunk99_102".
    return Format("{0}{1}_{2}", chunkPrefix, cell.x + SCENE_SAFE_ID, cell.y + SCENE_SAFE_ID);
}

bool IsListed(const auto& list, const auto& item) { return std::ranges::find(list, item) != list.end(); }

std::int32_t CellAlong(float position, float size) {
    const float cells = position / size;
    // The negated comparison also catches NaN, and it keeps values that don't fit an integer away
    // from the cast.
    if (!(std::abs(cells) < SCENE_ID_NUM)) return SCENE_ID_NUM;  // off any map
    const auto cell = static_cast<std::int32_t>(cells);
    // The cast rounds towards zero, so negative positions need a correction. With size 1500, -700
    // stays in cell 0 (0.47 of a cell away), -800 moves to -1 (0.53), and -2300 truncates to -1
    // and then moves to -2.
    return position < 0 && std::abs(position - size * static_cast<float>(cell)) / size > 0.5f ? cell - 1 : cell;
}

std::int32_t CellsWithin(float distance, float size) {
    const float cells = std::ceil(distance / size);
    // Capped before the cast, which bounds the area that one check scans. A distance of 4000 with
    // size 1500 gives 2.67, rounded up to 3 cells; zero or negative distances give 0.
    return cells > 0 ? static_cast<std::int32_t>(std::min<float>(cells, SCENE_SAFE_ID)) : 0;
}

}  // namespace

std::int32_t SliceSceneManager::Pos2Sceneid(std::int32_t posx, std::int32_t posy) {
    // Cell (-1, 2) gives 2 + 100 + 10000 * 99 = 990102.
    return posy + SCENE_SAFE_ID + SCENE_ID_NUM * (posx + SCENE_SAFE_ID);
}

MapCell SliceSceneManager::Sceneid2Pos(std::int32_t sceneid) {
    // Inverts Pos2Sceneid as long as both shifted numbers are non-negative and the shifted y is
    // below 10000: 990102 splits into 99 and 102, which is cell (-1, 2).
    return {sceneid / SCENE_ID_NUM - SCENE_SAFE_ID, sceneid % SCENE_ID_NUM - SCENE_SAFE_ID};
}

std::int32_t SliceSceneManager::Name2Sceneid(std::string_view sceneName) {
    // The prefix is optional: "crunk99_102" and "99_102" both give 990102.
    if (sceneName.starts_with(chunkPrefix)) sceneName.remove_prefix(chunkPrefix.size());
    const auto parts = Split(sceneName, "_");
    if (parts.size() != 2) return 0;
    return Pos2Sceneid(Parse<std::int32_t>(parts[0]) - SCENE_SAFE_ID, Parse<std::int32_t>(parts[1]) - SCENE_SAFE_ID);
}

void SliceSceneManager::Clear() {
    HOT_PATCH(SliceSceneManager, Clear);
    ManagerBase::Clear();
    // Must come before the lists are cleared, because it reads `loadedScene` to know what to
    // unload. `loadingScene` is kept: AfterLoad then finds those ids unlisted and unloads the
    // chunks as they arrive.
    UnloadAll();
    loadedScene.clear();
    viewScene.clear();
    notExistScene.clear();
    if (auto* effects = _cbus->Find<TrainEffectManager>()) effects->ShutDown();
}

void SliceSceneManager::Start() {
    HOT_PATCH(SliceSceneManager, Start);
    OEF::Instance().Add(*this, {"SliceSceneManager.Update", [this] { Update(); }});
    // A load that failed as the map was last left is tried again.
    ForgetFailedLoads();
    // Has to follow ForgetFailedLoads, which puts the failed ids into this very set.
    notExistScene.clear();
    // Moves the camera that the caller set; the next line then replaces it with the world camera,
    // which may be null.
    if (targetCam) PlaceCameraAtTrain();
    targetCam = _cbus->Get<TrainCameraManager>().WorldCamera();
    isRunning = true;
    if (targetCam) {
        targetCam->farClipPlane = static_cast<float>(GameSetting::Instance().currentVisualFarNum);
        cameraMaxOffset = static_cast<float>(DefaultConfigRecord().privtCamera);
    }
    _cbus->Get<TrainEffectManager>().Start();
    StartCull();
    isFirstAroundLoaded = true;
    // The first Update with a positive frame time now runs a check instead of waiting out the
    // interval.
    checkPositionTimer = 0;
    auto& loader = _cbus->Get<LodAssetLoadManager>();
    loader.firstLoadProcess = true;
    loader.StartLoading();
}

void SliceSceneManager::PlaceCameraAtTrain() const {
    const engine::SplineFollower* coach = FrontCoachFollower();
    if (coach == nullptr || coach->GetSpline() == nullptr) return;
    constexpr std::string_view anchorName = "DummyCamera";
    engine::Transform* anchor = coach->GetTransform().Find(anchorName);
    // The anchor hangs under the coach, so the local offset below yields a world pose for the
    // camera. Later calls find it by name and reuse it.
    if (anchor == nullptr) anchor = &engine::GameObject::Create(anchorName, coach->GetTransform()).GetTransform();
    const DefaultConfigCA& config = DefaultConfigRecord();
    anchor->SetLocalPosition({0, static_cast<float>(config.heightCamera), static_cast<float>(config.offsetZCamera)});
    anchor->SetLocalEulerAngles(coach->GetSpline()->TangentAt(coach->Position()));
    targetCam->GetTransform().SetPosition(anchor->Position());
    targetCam->GetTransform().SetRotation(anchor->Rotation());
}

void SliceSceneManager::StartCull() {
    HOT_PATCH_STATIC(SliceSceneManager, StartCull);
    auto& groups = LODGroupIJob::LODGroupManager::Instance();
    groups.StartCull();
    groups.ForceDirty = true;
}

void SliceSceneManager::Update() {
    HOT_PATCH(SliceSceneManager, Update);
    const float seconds = engine::Clock::Get().DeltaTime();
    // Runs before the test for a camera, so the countdown goes on while streaming is stopped.
    if (ScenePool::IsLowMemoryDevice()) CountDownToAssetRelease(seconds);
    if (!targetCam || !isRunning) return;
    checkPositionTimer -= seconds;
    if (checkPositionTimer >= 0) return;
    // Restarts the full interval instead of adding to the remainder, so a long frame doesn't cause
    // several checks in a row.
    checkPositionTimer = checkPositionMaxTimer;
    ThinkBurst();
}

void SliceSceneManager::CountDownToAssetRelease(float seconds) {
    // Zero or less means off. If the setting itself is 0, the countdown fires once and then rests,
    // since UnloadDistant can only lower the value.
    if (releaseUselessAssetTime <= 0) return;
    releaseUselessAssetTime -= seconds;
    if (releaseUselessAssetTime > 0) return;
    const GameSetting& setting = GameSetting::Instance();
    releaseUselessAssetTime = setting.releaseUselessAssetTime;
    if (setting.worldReleaseUselessAsset) _cbus->scenePool().UnloadUnusedAssets();
}

void SliceSceneManager::FixedStep() {
    HOT_PATCH(SliceSceneManager, FixedStep);
    // Zero means idle. AfterLoad sets 1, so the next chunk starts on the following fixed step.
    if (delayLoadTimer != 0 && --delayLoadTimer == 0) LoadNextScene();
}

void SliceSceneManager::ThinkBurst() {
    HOT_PATCH(SliceSceneManager, ThinkBurst);
    if (!targetCam) return;
    const auto far = static_cast<float>(GameSetting::Instance().currentVisualFarNum);
    centerIndex = GetGridIndex(targetCam->GetTransform().Position());
    // Runs before queueing, so that QueueVisible already skips the cells whose load has failed.
    ForgetFailedLoads();
    QueueVisible(far);
    for (std::int32_t i = 0; i < loadSceneMax && !loadMustScene.empty(); ++i) LoadNextScene();
    UnloadDistant(far);
}

// The bus logs a failed load and doesn't call back.
void SliceSceneManager::ForgetFailedLoads() {
    std::erase_if(loadingScene, [&](std::int32_t id) {
        // An id that is marked as loading but unknown to the scene pool has failed. It counts as
        // nonexistent until the next Start or Clear, which stops each check from requesting it
        // again.
        if (_cbus->scenePool().GetSceneInfo(ChunkName(Sceneid2Pos(id))) != nullptr) return false;
        std::erase(loadedScene, id);
        notExistScene.insert(id);
        return true;
    });
}

void SliceSceneManager::QueueVisible(float far) {
    const engine::Vector3 forward = targetCam->GetTransform().Forward();
    const std::int32_t reachX = CellsWithin(far, rowSize), reachY = CellsWithin(far, colSize);
    viewScene.clear();
    for (std::int32_t x = centerIndex.x - reachX; x <= centerIndex.x + reachX; ++x) {
        for (std::int32_t y = centerIndex.y - reachY; y <= centerIndex.y + reachY; ++y) {
            const std::int32_t id = Pos2Sceneid(x, y);
            if (notExistScene.contains(id)) continue;
            // Near cells are accepted in all directions, further ones only ahead of the camera.
            // The distance test comes first, so the camera's own cell, which has no direction,
            // isn't judged by angle.
            if (IsLargeThenCircle(x, y, centerIndex) &&
                !IsInFrontHalfCircle(x, y, centerIndex, {forward.x, forward.z})) {
                continue;
            }
            viewScene.push_back(id);
            // The queue carries over from earlier checks, hence the second lookup. `loadedScene`
            // also holds chunks that are still loading, so those aren't queued again.
            if (!IsListed(loadedScene, id) && !IsListed(loadMustScene, MapCell{x, y})) loadMustScene.push_back({x, y});
        }
    }
    // Sorted again at each check because the centre may have moved. Distance is counted in steps
    // along x and y: an offset of (2, 1) ranks as 3.
    std::ranges::sort(loadMustScene, {}, [&](const MapCell& cell) {
        return std::abs(cell.x - centerIndex.x) + std::abs(cell.y - centerIndex.y);
    });
}

// Chunks stay loaded further out than they load, and in all directions, so that turning the camera unloads none.
void SliceSceneManager::UnloadDistant(float far) {
    const std::int32_t reach = CellsWithin(cameraMaxOffset + far, rowSize);
    // The unload range must not be smaller than the load range on either axis, or chunks at the
    // edge would be loaded and dropped in turn.
    const std::int32_t reachX = std::max(reach, CellsWithin(far, rowSize));
    const std::int32_t reachY = std::max(reach, CellsWithin(far, colSize));
    for (std::size_t i = loadedScene.size(); i-- > 0;) {
        const MapCell cell = Sceneid2Pos(loadedScene[i]);
        if (std::abs(cell.x - centerIndex.x) <= reachX && std::abs(cell.y - centerIndex.y) <= reachY) continue;
        UnloadScene(cell.x, cell.y, true);
        // UnloadScene ignores a chunk that is still loading. Removing its id here is what makes
        // AfterLoad unload it on arrival.
        std::erase(loadedScene, Pos2Sceneid(cell.x, cell.y));
        i = std::min(i, loadedScene.size());
        // Brings the next asset release forward after an unload but never postpones one that is
        // due sooner.
        releaseUselessAssetTime = std::min(releaseUselessAssetTime, GameSetting::Instance().releaseCrunkCleanTime);
    }
}

void SliceSceneManager::LoadScene(std::int32_t posx, std::int32_t posy) {
    HOT_PATCH(SliceSceneManager, LoadScene, posx, posy);
    // If the requested cell starts nothing, the turn passes to the queue.
    if (!StartLoad({posx, posy})) LoadNextScene();
}

void SliceSceneManager::LoadNextScene() {
    HOT_PATCH(SliceSceneManager, LoadNextScene);
    // Cells without a chunk and cells already loaded are dropped on the way, so one call accepts
    // at most one cell.
    while (!loadMustScene.empty()) {
        const MapCell cell = loadMustScene.front();
        loadMustScene.erase(loadMustScene.begin());
        if (StartLoad(cell)) return;
    }
}

bool SliceSceneManager::StartLoad(MapCell cell) {
    const std::int32_t id = Pos2Sceneid(cell.x, cell.y);
    const std::string scene = ChunkName(cell);
    const SceneRenderSettings* scenes = SceneRenderSettings::GetInstance();
    if (scenes == nullptr || scenes->FindSettings(scene) == nullptr) {
        // Remembered so that later checks don't queue the cell; Start and Clear forget it.
        notExistScene.insert(id);
        return false;
    }
    const bool isLoading = IsListed(loadingScene, id);
    // Loaded, or still unloading; in that case the next check asks again.
    if (!isLoading && _cbus->scenePool().GetSceneInfo(scene) != nullptr) return false;
    // For a chunk that was given up while loading, this makes it wanted again, and the load
    // already running is enough.
    if (!IsListed(loadedScene, id)) loadedScene.push_back(id);
    if (isLoading) return true;

    // Listed before AddScene, so that AfterLoad finds the id however soon it is called.
    loadingScene.push_back(id);
    const auto afterLoad = [self = Ref(*this)](engine::Scene& chunk, engine::LoadMode mode) {
        if (self) self->AfterLoad(chunk, mode);
    };
    _cbus->AddScene(scene, {.remains = true}, afterLoad);
    return true;
}

void SliceSceneManager::AfterLoad(engine::Scene& s, engine::LoadMode mode) {
    HOT_PATCH(SliceSceneManager, AfterLoad, s, mode);
    const std::int32_t id = Name2Sceneid(s.name);
    const bool wasLoading = std::erase(loadingScene, id) > 0;
    // Only the last running load arms the timer. After UnloadAll the queue is empty and the step
    // does nothing.
    if (loadingScene.empty()) delayLoadTimer = 1;
    // Streaming has stopped or the chunk went out of range while it loaded.
    if (!isRunning || !IsListed(loadedScene, id)) {
        std::erase(loadedScene, id);
        engine::SceneManager::Get().UnloadSceneAsync(s);
        return;
    }
    if (wasLoading && targetCam) RegisterForCulling(s);
    if (loadingScene.empty() && loadMustScene.empty()) OnSceneListLoadOver();
}

void SliceSceneManager::RegisterForCulling(engine::Scene& chunk) const {
    auto& display = _cbus->Get<DisplayManager>();
    GOCullingWatcher* watcher = display.GetWatcher(chunk.name);
    // The watcher is filed under the chunk's name, by which UnloadScene removes it.
    if (watcher == nullptr) watcher = &display.AddWatcher(*targetCam, chunk.name);
    _cbus->Get<TrainEnvirParamManager>().CrunkLoad(chunk);
    WatchRoots(chunk, *watcher, {});

    const auto count = static_cast<std::int32_t>(watcher->Watchees().size());
    // Larger chunks get more iterations, within limits: 240 watchees give 30 here and 8 below, 600
    // give 64 (capped from 75) and 20.
    watcher->startIterationSpeed = std::clamp(count / 8, 10, 64);
    watcher->iterationSpeed = std::clamp(count / 30, 8, 40);
}

void SliceSceneManager::UnloadScene(std::int32_t posx, std::int32_t posy, bool andReleaseRes) {
    HOT_PATCH(SliceSceneManager, UnloadScene, posx, posy, andReleaseRes);
    const std::int32_t id = Pos2Sceneid(posx, posy);
    // The id stays in `loadedScene` after an unload too; removing it is the caller's task.
    if (IsListed(loadingScene, id) || !IsListed(loadedScene, id)) return;
    const std::string scene = ChunkName({posx, posy});
    if (auto* display = _cbus->Find<DisplayManager>()) display->RemoveWatcher(scene);
    if (andReleaseRes) BusResources().ReleaseGCKey("#" + scene, ResType::Other);
    engine::SceneManager& scenes = engine::SceneManager::Get();
    if (engine::Scene* chunk = scenes.FindScene(scene)) scenes.UnloadSceneAsync(*chunk);
}

void SliceSceneManager::UnloadAll() {
    HOT_PATCH(SliceSceneManager, UnloadAll);
    // Set first, so that chunks arriving from now on are unloaded by AfterLoad.
    isRunning = false;
    loadMustScene.clear();
    for (const std::int32_t id : std::vector(loadedScene.rbegin(), loadedScene.rend())) {
        const MapCell cell = Sceneid2Pos(id);
        UnloadScene(cell.x, cell.y, false);
    }
    // Ids still loading stay listed: if Start runs again before they arrive, AfterLoad keeps those
    // chunks.
    std::erase_if(loadedScene, [&](std::int32_t id) { return !IsListed(loadingScene, id); });
}

void SliceSceneManager::HoldLoadingChunks() const {
    const SceneRenderSettings* scenes = SceneRenderSettings::GetInstance();
    for (const std::int32_t id : loadingScene) {
        const std::string scene = ChunkName(Sceneid2Pos(id));
        // Without pool information the load has already failed, and there is nothing to hold.
        if (scenes == nullptr || _cbus->scenePool().GetSceneInfo(scene) == nullptr) continue;
        const SceneRenderSettingsData* chunk = scenes->FindSettings(scene);
        if (chunk != nullptr && !chunk->scenePath.IsNullOrEmpty()) BusResources().LoadScene(chunk->scenePath, scene);
    }
}

void SliceSceneManager::CameraFarLarger() {
    HOT_PATCH(SliceSceneManager, CameraFarLarger);
    // Needs `targetCam` to be set. At speed 600, a frame of 0.02 seconds adds 12; the minimum also
    // pulls the plane in at once when the view distance setting shrinks.
    targetCam->farClipPlane = std::min(targetCam->farClipPlane + engine::Clock::Get().DeltaTime() * cameraFarSpeed,
                                       static_cast<float>(GameSetting::Instance().currentVisualFarNum));
}

MapCell SliceSceneManager::GetGridIndex(engine::Vector3 position) const {
    return {CellAlong(position.x, rowSize), CellAlong(position.z, colSize)};
}

bool SliceSceneManager::IsInFrontHalfCircle(std::int32_t targetCellX, std::int32_t targetCellY, MapCell currentCell,
                                            engine::Vector2 forwardDirection) {
    const engine::Vector2 toTarget{static_cast<float>(targetCellX - currentCell.x),
                                   static_cast<float>(targetCellY - currentCell.y)};
    // A cell exactly to the side is not in front: forward (0, 1) and offset (3, 0) make 90
    // degrees.
    return Angle(forwardDirection, toTarget) < 90;
}

bool SliceSceneManager::IsLargeThenCircle(std::int32_t targetCellX, std::int32_t targetCellY,
                                          MapCell currentCell) const {
    const std::int32_t dx = targetCellX - currentCell.x, dy = targetCellY - currentCell.y;
    // Compares squares to avoid a root. With a range of 2, offset (2, 0) gives 4 and is inside,
    // while (2, 1) gives 5 and is outside.
    return dx * dx + dy * dy > backSafeRange * backSafeRange;
}

std::shared_ptr<TreeNode<engine::GameObject>> SliceSceneManager::BuildTreeView(engine::GameObject& t) {
    auto node = std::make_shared<TreeNode<engine::GameObject>>(t);
    const engine::Transform& parent = t.GetTransform();
    for (int i = 0; i < parent.ChildCount(); ++i) node->AddChild(BuildTreeView(parent.GetChild(i).Owner()));
    return node;
}

}  // namespace rail::train
