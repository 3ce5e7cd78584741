/*
 * Enters the scenery and cut-scene types in a `ClassRegistry`, so that code which knows them just
 * by name can reach them. Each entry ties a string to a pointer to a C++ member, and the calls
 * chain because every step hands the builder on. The compiler checks the pointers but not the
 * strings: renaming a C++ member breaks the build here, while changing a string compiles and
 * leaves by-name callers without their member. Nothing is created or run here beyond filling the
 * registry.
 */
#include "base/registry/class_builder.h"
#include "train/describe.h"
#include "train/scenery/ad_board_view.h"
#include "train/scenery/auto_pathfinding.h"
#include "train/scenery/home_scene_manager.h"
#include "train/scenery/timeline_manager.h"

namespace rail::train {

// The strings are a contract of their own and needn't follow the C++ side: the types live in
// `rail::train`, yet most are entered under `oriv.home`. Keep odd spellings such as
// "ActiveEnviroment" exactly as they are. The second template argument names a base class, such as
// `ManagerBase` for the managers.
void DescribeScenery(ClassRegistry& classes) {
    classes.Add<HomeTrainScene, Product>("oriv.home.HomeTrainScene")
        .ReadOnlyField("obj", &HomeTrainScene::obj)
        .ReadOnlyField("leftPosX", &HomeTrainScene::leftPosX)
        .ReadOnlyField("rightPosX", &HomeTrainScene::rightPosX)
        .ReadOnlyField("SizeX", &HomeTrainScene::SizeX)
        .ReadOnlyField("layer", &HomeTrainScene::layer)
        .Method("LoadParts", &HomeTrainScene::LoadParts)
        .Method("SetGroupZ", &HomeTrainScene::SetGroupZ)
        .Method("SetStartPos", &HomeTrainScene::SetStartPos)
        .Method("GetGroupZ", &HomeTrainScene::GetGroupZ)
        .Method("GetRightPosX", &HomeTrainScene::GetRightPosX)
        .Method("GetLeftPosX", &HomeTrainScene::GetLeftPosX)
        .Method("CheckOutScene", &HomeTrainScene::CheckOutScene);
    // `isActive` can be written directly or through `Active`, and both just set the same flag.
    // `Layers` and `RecyclePrivate` have no entry, so they stay reachable from C++ alone.
    classes.Add<HomeTrainSceneGroup, Product>("oriv.home.HomeTrainSceneGroup")
        .Field("isActive", &HomeTrainSceneGroup::isActive)
        .Method("LoadGroup", &HomeTrainSceneGroup::LoadGroup)
        .Method("Update", &HomeTrainSceneGroup::Update)
        .Method("ChangeSpeed", &HomeTrainSceneGroup::ChangeSpeed)
        .Method("ResetSpeed", &HomeTrainSceneGroup::ResetSpeed)
        .Method("TweenStopSpeed", &HomeTrainSceneGroup::TweenStopSpeed)
        .Method("Active", &HomeTrainSceneGroup::Active);
    classes.Add<HomeSceneManager, ManagerBase>("oriv.home.HomeSceneManager")
        .Field("sceneTran", &HomeSceneManager::sceneTran)
        .ReadOnlyField("group", &HomeSceneManager::group)
        .ReadOnlyField("trainLeftX", &HomeSceneManager::trainLeftX)
        .ReadOnlyField("trainRightX", &HomeSceneManager::trainRightX)
        .Method("InitEnvironment", &HomeSceneManager::InitEnvironment)
        .Method("ActiveEnviroment", &HomeSceneManager::ActiveEnviroment)
        .Method("TweenStopScene", &HomeSceneManager::TweenStopScene)
        .Method("ShowOutScene", &HomeSceneManager::ShowOutScene)
        .Method("LoadOutSceneEffect", &HomeSceneManager::LoadOutSceneEffect)
        .Method("UnLoadSkyBox", &HomeSceneManager::UnLoadSkyBox);
    // Has no members listed, so its `callback` stays a matter between `TimelineManager` and
    // `TimeLine`.
    classes.Add<TimeLineLife, engine::Behaviour>("oriv.home.TimeLineLife");
    // `Start`, `Stop` and `Destroy` are left out on purpose of the manager's bookkeeping: by name,
    // a timeline is started and removed through `TimelineManager`, which keeps its list in step.
    // The sky has no public field, so a lambda reads it through `Look`; the unary plus turns that
    // lambda into a plain function pointer.
    classes.Add<TimeLine>("oriv.home.TimeLine")
        .ReadOnlyField("Id", &TimeLine::Id)
        .ReadOnlyField("resPath", &TimeLine::resPath)
        .ReadOnlyField("go", &TimeLine::go)
        .ReadOnlyField("playableDirector", &TimeLine::playableDirector)
        .ReadOnlyField("isRunning", &TimeLine::isRunning)
        .Property(
            "SkyboxMaterial", +[](const TimeLine& timeline) { return timeline.Look().SkyboxMaterial; })
        .Property("isTimer", &TimeLine::IsTimer)
        .Method("SetTimeCallback", &TimeLine::SetTimeCallback)
        .Method("SetTimelineSpeed", &TimeLine::SetTimelineSpeed);
    // `Update`, `InitParams` and `Clear` aren't listed, as they belong to the manager's own life
    // cycle. `GetTimeLineByPath` is the way from a path to the `TimeLine` entry above, and it
    // gives null for a timeline that isn't loaded.
    classes.Add<TimelineManager, ManagerBase>("oriv.home.TimelineManager")
        .Method("AddTimeLine", &TimelineManager::AddTimeLine)
        .Method("RemoveTimeLine", &TimelineManager::RemoveTimeLine)
        .Method("CompleteRemoveTimeLine", &TimelineManager::CompleteRemoveTimeLine)
        .Method("ClearRes", &TimelineManager::ClearRes)
        .Method("SetTimeLineTimeCallback", &TimelineManager::SetTimeLineTimeCallback)
        .Method("AddTimelineSpeed", &TimelineManager::AddTimelineSpeed)
        .Method("SetRenderSettings", &TimelineManager::SetRenderSettings)
        .Method("RestoreRenderSettings", &TimelineManager::RestoreRenderSettings)
        .Method("GetRenderSettingsData", &TimelineManager::GetRenderSettingsData)
        .Method("GetTimeLineByPath", &TimelineManager::GetTimeLineByPath)
        .Method("ReplaceActor", &TimelineManager::ReplaceActor)
        .Method("ReplaceAllActors", &TimelineManager::ReplaceAllActors)
        .Method("ReplaceConductor", &TimelineManager::ReplaceConductor)
        .Method("ChangeSkeletonSkin", &TimelineManager::ChangeSkeletonSkin)
        .Method("ChangeSkeletonAttachment", &TimelineManager::ChangeSkeletonAttachment)
        .Method("RefreshSkin", &TimelineManager::RefreshSkin)
        .Method("InitSceneCharacterSkin", &TimelineManager::InitSceneCharacterSkin);
    // This name and the next one carry no `oriv.home` prefix, so a lookup with the prefix wouldn't
    // match them.
    classes.Add<AdBoardView, engine::Behaviour>("AdBoardView")
        .Field("caId", &AdBoardView::caId)
        .Field("intervalTime", &AdBoardView::intervalTime)
        .Field("useEffect", &AdBoardView::useEffect)
        .Field("_isLoad", &AdBoardView::_isLoad)
        .Field("imgList", &AdBoardView::imgList)
        .Property("isVJMLoaded", &AdBoardView::isVJMLoaded)
        .Method("OnVJMLoaded", &AdBoardView::OnVJMLoaded)
        .Method("AddImg", &AdBoardView::AddImg)
        .Method("ResetImgList", &AdBoardView::ResetImgList);
    // Has writable fields and no methods: a by-name caller tunes the component by setting its
    // values one at a time.
    classes.Add<AutoPathfinding, engine::Behaviour>("AutoPathfinding")
        .Field("radius", &AutoPathfinding::radius)
        .Field("minY", &AutoPathfinding::minY)
        .Field("maxY", &AutoPathfinding::maxY)
        .Field("speed", &AutoPathfinding::speed)
        .Field("minTime", &AutoPathfinding::minTime)
        .Field("maxTime", &AutoPathfinding::maxTime)
        .Field("standTurnSpeed", &AutoPathfinding::standTurnSpeed)
        .Field("moveTurnSpeed", &AutoPathfinding::moveTurnSpeed)
        .Field("isFlipHorizontal", &AutoPathfinding::isFlipHorizontal)
        .Field("isMoveTurn", &AutoPathfinding::isMoveTurn)
        .Field("isAnimator", &AutoPathfinding::isAnimator);
}

}  // namespace rail::train
