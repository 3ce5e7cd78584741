/*
 * Describes the world classes to the class registry: the main manager, the home entrance, the
 * scene slicing and the home time. Each chain ties script names to C++ members and decides how
 * scripts may touch them, as a writable field, a read-only field, a property or a method. The
 * names are plain strings, independent of the C++ identifiers. Renaming a member therefore needs
 * only its pointer changed here, while changing a string changes what scripts must ask for.
 */
#include "base/registry/class_builder.h"
#include "train/describe.h"
#include "train/world/home_time_manager.h"
#include "train/world/main_entrance.h"
#include "train/world/slice_scene_manager.h"

namespace rail::train {

void DescribeWorld(ClassRegistry& classes) {
    // Some names carry the "oriv.home." prefix and others, such as "SliceSceneManager", do not;
    // the string is the whole name, and the C++ namespace adds nothing to it. For bgSceneName,
    // reading returns a copy of the string and writing goes through SetBgSceneName, so a script
    // can't change the field behind the setter's back. The two scene names declared read-only have
    // no such setter.
    classes.Add<MainManager, ManagerBase>("oriv.home.MainManager")
        .StaticProperty("TRAIN_MAP_SCENE_NAME", &MainManager::TRAIN_MAP_SCENE_NAME)
        .StaticProperty("isSliceLoad", &MainManager::isSliceLoad)
        .Field("cam", &MainManager::cam)
        .Field("cameraTween", &MainManager::cameraTween)
        .ReadOnlyField("curSceneName", &MainManager::curSceneName)
        .ReadOnlyField("readyLoadScene", &MainManager::readyLoadScene)
        .Property(
            "bgSceneName", +[](const MainManager& main) { return main.bgSceneName; },
            +[](MainManager& main, const String& scene) { main.SetBgSceneName(scene); })
        .Method("Start", &MainManager::Start)
        .Method("SetTrainMode", &MainManager::SetTrainMode)
        .Method("DelayLoading", &MainManager::DelayLoading)
        .Method("DelayLoadScene", &MainManager::DelayLoadScene)
        .Method("UnloadLastScene", &MainManager::UnloadLastScene)
        .Method("SetTrainViewFilter", &MainManager::SetTrainViewFilter)
        .Method("OnTrainMapLoaded", &MainManager::OnTrainMapLoaded);
    // The script name has to stay in step with whatever looks the callback up by text, since the
    // compiler checks only the member pointer.
    classes.Add<CameraTweenCallBack, engine::Behaviour>("CameraTweenCallBack")
        .Method("CameraAniCallBack", &CameraTweenCallBack::CameraAniCallBack);
    // These are all plain fields, so a script's write lands in the member directly and no code
    // runs in response. A changed value takes effect when MainEntrance next reads it.
    classes.Add<MainEntrance, SceneBase>("oriv.home.MainEntrance")
        .Field("train", &MainEntrance::train)
        .Field("monster", &MainEntrance::monster)
        .Field("monsterStartPos", &MainEntrance::monsterStartPos)
        .Field("monsterTargetPos", &MainEntrance::monsterTargetPos)
        .Field("monsterDurationTime", &MainEntrance::monsterDurationTime)
        .Field("monsterDurationRandomTime1", &MainEntrance::monsterDurationRandomTime1)
        .Field("monsterDurationRandomTime2", &MainEntrance::monsterDurationRandomTime2)
        .Field("monsterIntervalTime", &MainEntrance::monsterIntervalTime)
        .Field("monsterIntervalRandomTime1", &MainEntrance::monsterIntervalRandomTime1)
        .Field("monsterIntervalRandomTime2", &MainEntrance::monsterIntervalRandomTime2)
        .Field("isOpenGyro", &MainEntrance::isOpenGyro);
    // Described without a base class, unlike the others here: it exposes just its two coordinates.
    classes.Add<MapCell>("MapCell").Field("x", &MapCell::x).Field("y", &MapCell::y);
    // The settings at the top are writable, while the grid size, the scene collections and the
    // progress flags are read-only: scripts tune the loading and watch it, but change its state
    // through the methods. The rows added with Static take no manager instance, so the conversions
    // between positions, names and scene ids can be called on the class itself.
    classes.Add<SliceSceneManager, ManagerBase>("SliceSceneManager")
        .Field("targetCam", &SliceSceneManager::targetCam)
        .Field("checkPositionMaxTimer", &SliceSceneManager::checkPositionMaxTimer)
        .Field("cameraMaxOffset", &SliceSceneManager::cameraMaxOffset)
        .Field("cameraFarSpeed", &SliceSceneManager::cameraFarSpeed)
        .Field("backSafeRange", &SliceSceneManager::backSafeRange)
        .Field("loadSceneMax", &SliceSceneManager::loadSceneMax)
        .ReadOnlyField("rowSize", &SliceSceneManager::rowSize)
        .ReadOnlyField("colSize", &SliceSceneManager::colSize)
        .ReadOnlyField("loadedScene", &SliceSceneManager::loadedScene)
        .ReadOnlyField("loadingScene", &SliceSceneManager::loadingScene)
        .ReadOnlyField("viewScene", &SliceSceneManager::viewScene)
        .ReadOnlyField("loadMustScene", &SliceSceneManager::loadMustScene)
        .ReadOnlyField("centerIndex", &SliceSceneManager::centerIndex)
        .ReadOnlyField("isRunning", &SliceSceneManager::isRunning)
        .ReadOnlyField("isFirstAroundLoaded", &SliceSceneManager::isFirstAroundLoaded)
        .Static("Pos2Sceneid", &SliceSceneManager::Pos2Sceneid)
        .Static("Sceneid2Pos", &SliceSceneManager::Sceneid2Pos)
        .Static("Name2Sceneid", &SliceSceneManager::Name2Sceneid)
        .Static("IsInFrontHalfCircle", &SliceSceneManager::IsInFrontHalfCircle)
        .Static("StartCull", &SliceSceneManager::StartCull)
        .Method("Start", &SliceSceneManager::Start)
        .Method("ThinkBurst", &SliceSceneManager::ThinkBurst)
        .Method("LoadScene", &SliceSceneManager::LoadScene)
        .Method("LoadNextScene", &SliceSceneManager::LoadNextScene)
        .Method("UnloadScene", &SliceSceneManager::UnloadScene)
        .Method("UnloadAll", &SliceSceneManager::UnloadAll)
        .Method("CameraFarLarger", &SliceSceneManager::CameraFarLarger)
        .Method("OnSceneListLoadOver", &SliceSceneManager::OnSceneListLoadOver)
        .Method("IsLargeThenCircle", &SliceSceneManager::IsLargeThenCircle)
        .Method("GetGridIndex", &SliceSceneManager::GetGridIndex);
    // Only the two queries are exposed; this description gives scripts no way to pause or stop the
    // time.
    classes.Add<HomeTimeManager, ManagerBase>("oriv.home.HomeTimeManager")
        .Method("IsPause", &HomeTimeManager::IsPause)
        .Method("IsStop", &HomeTimeManager::IsStop);
}

}  // namespace rail::train
