#include "base/registry/class_builder.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/camera/home_camera.h"
#include "home/characters/home_character.h"
#include "home/describe.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "records/playground_ca.h"

namespace rail::home {

namespace {

// Scripts test the result for nil.
Value FurnitureOfRecordOrNil(HomeManager& home, std::int32_t caId) {
    const FurnitureList found = home.GetFurnitureByCaId(caId);
    return found.empty() ? Value() : Convert<FurnitureList>::Box(found);
}

void DescribeHomeState(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    home.ReadOnlyField("rooms", &C::rooms)
        .Property(
            "behaviorTreeMgr", +[](const C&) { return ai::BehaviorTreeMgr::instance(); })
        .ReadOnlyField("playgroundCA", &C::playgroundCA)
        .ReadOnlyField("lastSelectFurniturePos", &C::lastSelectFurniturePos)
        .ReadOnlyField("isFloor", &C::isFloor)
        .ReadOnlyField("exitFurnitureLst", &C::exitFurnitureLst)
        .ReadOnlyField("tempPileUpObj", &C::tempPileUpObj)
        .Field("homeMode", &C::homeMode)
        .Field("camRoom", &C::camRoom)
        .Field("lockRoomIndex", &C::lockRoomIndex)
        .Field("homeTran", &C::homeTran)
        .Field("cam", &C::cam)
        .Field("playgroundSceneObj", &C::playgroundSceneObj)
        .Field("weather", &C::weather)
        .Field("TileIdxParam", &C::TileIdxParam)
        .Field("emptyCheckCharacter", &C::emptyCheckCharacter)
        .Field("CellX", &C::CellX)
        .Field("CellY", &C::CellY)
        .Field("CellZ", &C::CellZ)
        .Field("TileAngleX", &C::TileAngleX)
        .Field("floorTileOffset", &C::floorTileOffset)
        .Field("wallTileOffset", &C::wallTileOffset)
        .Field("CabinConnectWidthCell", &C::CabinConnectWidthCell)
        .Field("cabinConnectWidth", &C::cabinConnectWidth)
        .Field("passagewayList", &C::passagewayList)
        .Field("YChangeZ", &C::YChangeZ)
        .Field("yChangeZFurniture", &C::yChangeZFurniture)
        .Field("characterDefaultHeight", &C::characterDefaultHeight)
        .Field("fishTankRespondRadius", &C::fishTankRespondRadius)
        .Field("camMoveLimitCellFurPlace", &C::camMoveLimitCellFurPlace)
        .Field("cameraDefaultOffsetX", &C::cameraDefaultOffsetX)
        .Field("camLeftDragOffsetX", &C::camLeftDragOffsetX)
        .Field("camRightDragOffsetX", &C::camRightDragOffsetX)
        .Field("HomeDesignFloorCameraPosY", &C::HomeDesignFloorCameraPosY)
        .Field("HomeDesignFloorCameraPosZ", &C::HomeDesignFloorCameraPosZ)
        .Field("HomeDesignFloorCameraAngleX", &C::HomeDesignFloorCameraAngleX)
        .Field("HomeDesginCameraPosY", &C::HomeDesginCameraPosY)
        .Field("HomeDesignCameraPosZ", &C::HomeDesignCameraPosZ)
        .Field("HomeDesignCameraAngleX", &C::HomeDesignCameraAngleX)
        .Field("HomeCameraPosY", &C::HomeCameraPosY)
        .Field("HomeCameraPosZ", &C::HomeCameraPosZ)
        .Field("HomeCameraAngleX", &C::HomeCameraAngleX)
        .Field("CameraPosY", &C::CameraPosY)
        .Field("CameraPosZ", &C::CameraPosZ)
        .Field("CameraAngleX", &C::CameraAngleX)
        .Field("effectPath", &C::effectPath)
        .Field("LastFurniturePos", &C::LastFurniturePos)
        .Field("LastFurnitureScreenPos", &C::LastFurnitureScreenPos)
        .Field("recordMouseDownFurPos", &C::recordMouseDownFurPos)
        .Field("LastCharacterPos", &C::LastCharacterPos)
        .Field("LastCharacterScreenPos", &C::LastCharacterScreenPos)
        .Field("LastMousePositionY", &C::LastMousePositionY)
        .Field("lastCameraType", &C::lastCameraType)
        .Field("isTween", &C::isTween)
        .Field("camMoveLock", &C::camMoveLock)
        .Field("focusFurniture", &C::focusFurniture)
        .Field("curFocusViewFurniture", &C::curFocusViewFurniture);
}

void DescribeRoomOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    home.Method("Start", &C::Start)
        .Method("UpdateDefaultInfoByPlayground", &C::UpdateDefaultInfoByPlayground)
        .Method("SetCamera", &C::SetCamera)
        .Method("RefreshData", &C::RefreshData)
        .Method("AddRoom", &C::AddRoom, {0})
        .Method("LoadRoom", &C::LoadRoom, {0})
        .Method("LoadJson", &C::LoadJson)
        .Method("GetRoomJson", &C::GetRoomJson)
        .Method("GetServerRoomJson", &C::GetServerRoomJson)
        .Method("SetLayer", &C::SetLayer)
        .Method("InitView", &C::InitView)
        .Method("RefreshRoomPileUpData", &C::RefreshRoomPileUpData)
        .Method("RefreshSpecialRoomPileUpData", &C::RefreshSpecialRoomPileUpData)
        .Method("GetRoom", &C::GetRoom)
        .Method("GetCurRoom", &C::GetCurRoom)
        .Method("GetRoomSize", &C::GetRoomSize)
        .Method("GetTotalRoomSize", &C::GetTotalRoomSize)
        .Method("GetLocalPosition", &C::GetLocalPosition)
        .Method("GetPostion", &C::GetPostion)
        .Method("GetFurnitureByUfid", &C::GetFurnitureByUfid)
        .Method("GetFurnitureByCaId", FurnitureOfRecordOrNil)
        .Method("GetCurRoomFurnitureTruePos", &C::GetCurRoomFurnitureTruePos)
        .Method("GetRandomWalkTile", &C::GetRandomWalkTile)
        .Method("GetRandomToOpFurniture", &C::GetRandomToOpFurniture)
        .Method("SetSubViewNum", &C::SetSubViewNum)
        .Method("SetFurnitureTL", &C::SetFurnitureTL)
        .Method("SetFurnitureEffectVisible", &C::SetFurnitureEffectVisible)
        .Method("RefreshFurPhotoFrame", &C::RefreshFurPhotoFrame)
        .Method("ChangeFurLight", &C::ChangeFurLight)
        .Method("ChangeFurMaterial", &C::ChangeFurMaterial)
        .Method("HideAllFurnitureTip", &C::HideAllFurnitureTip)
        .Method("ShowAllFurnitureTip", &C::ShowAllFurnitureTip)
        .Method("SetPlaygroundScenePosX", &C::SetPlaygroundScenePosX);
}

void DescribeDesignOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    home.Property("selectFurniture", &C::selectFurniture, &C::SetSelectFurniture)
        .Property("moveFurniture", &C::moveFurniture, &C::SetMoveFurniture)
        .Property("moveCharacter", &C::moveCharacter, &C::SetMoveCharacter)
        .Method("DesignMode", &C::DesignMode)
        .Method("FreeMode", &C::FreeMode)
        .Method("ShowFloorGrid", &C::ShowFloorGrid)
        .Method("ShowWallGrid", &C::ShowWallGrid)
        .Method("HideFloorGrid", &C::HideFloorGrid, {false})
        .Method("HideWallGrid", &C::HideWallGrid, {false})
        .Method("HideAll", &C::HideAll)
        .Method("FloorFuniture", &C::FloorFuniture)
        .Method("WallFurniture", &C::WallFurniture)
        .Method("ReleaseSelectFurniture", &C::ReleaseSelectFurniture)
        .Method("ReleaseMoveFurniture", &C::ReleaseMoveFurniture)
        .Method("SetFurniturePosOffset", &C::SetFurniturePosOffset)
        .Method("SetCharacterPosOffset", &C::SetCharacterPosOffset)
        .Method("ResetSelectFurniturePos", &C::ResetSelectFurniturePos)
        .Method("InstantiateTempPileUpObj", &C::InstantiateTempPileUpObj)
        .Method("DestoryTempPileUpObj", &C::DestoryTempPileUpObj)
        .Method("CheckReception", &C::CheckReception)
        .Method("SetReception", &C::SetReception)
        .Method("FindFurnitureByView", &C::FindFurnitureByView)
        .Method("GetUIPosition", &C::GetUIPosition)
        .Method("AddFurniture", &C::AddFurniture, {false})
        .Method("UpGradeFurniture", &C::UpGradeFurniture)
        .Method("ChangeFurnitureSkin", &C::ChangeFurnitureSkin)
        .Method("RemoveSelectFurniture", &C::RemoveSelectFurniture)
        .Method("RemoveSelectFurnitureTop", &C::RemoveSelectFurnitureTop)
        .Method("SplitSelectFurnitureTop", &C::SplitSelectFurnitureTop)
        .Method("RemoveSelectFurnitureByType", &C::RemoveSelectFurnitureByType)
        .Method("RemoveFloor", &C::RemoveFloor)
        .Method("RemoveWallParper", &C::RemoveWallParper)
        .Method("CleanRoom", &C::CleanRoom)
        .Method("CleanRoomWithoutRep", &C::CleanRoomWithoutRep)
        .Method("RefreshTiles", &C::RefreshTiles, {false})
        .Method("IsRoomTileError", &C::IsRoomTileError);
}

void DescribeCameraOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    home.Method("OpenTrain", &C::OpenTrain)
        .Method("OpenHome", &C::OpenHome)
        .Method("OpenHomeAni", &C::OpenHomeAni, {0})
        .Method("GetTrainCenterX", &C::GetTrainCenterX)
        .Method("SetCameraType", &C::SetCameraType, {false, false})
        .Method("SetCameraTypeStr", &C::SetCameraTypeStr)
        .Method("IsChangeCameraType", &C::IsChangeCameraType)
        .Method("LockRoomSide", &C::LockRoomSide)
        .Method("GetCamRoomIndex", &C::GetCamRoomIndex)
        .Method("SetRange", &C::SetRange)
        .Method("CameraLock", &C::CameraLock)
        .Method("ResetCameraPos", &C::ResetCameraPos)
        .Method("HomeCameraMoveXTween", &C::HomeCameraMoveXTween, {nullptr})
        .Method("CamFocusToFurniture", &C::CamFocusToFurniture, {false, false, nullptr})
        .Method("CamFocusEnd", &C::CamFocusEnd, {nullptr})
        .Method("CloseCamAni", &C::CloseCamAni)
        .Method("GetFocusFurnitureUfid", &C::GetFocusFurnitureUfid)
        .Method("GetFocusOffsetZ", &C::GetFocusOffsetZ)
        .Method("CameraViewCoach", &C::CameraViewCoach)
        .Method("EndCameraViewCoach", &C::EndCameraViewCoach)
        .Method("GetThumbnail", &C::GetThumbnail)
        .Method("GetThumbnailByRoomIdx", &C::GetThumbnailByRoomIdx)
        .Method("GetCurRoomThumbnail", &C::GetCurRoomThumbnail)
        .Method("GetCurRoomThumbnailSameRoomCam", &C::GetCurRoomThumbnailSameRoomCam)
        .Method("GetThumbnailByRoomJson", &C::GetThumbnailByRoomJson);
}

void DescribeMeal(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    home.Field("FastFoodPath", &C::FastFoodPath)
        .ReadOnlyField("spNode", &C::spNode)
        .ReadOnlyField("gener_character", &C::gener_character)
        .ReadOnlyField("temp_character", &C::temp_character)
        .ReadOnlyField("effectList", &C::effectList)
        .Method("SetFoodPath", &C::SetFoodPath)
        .Method("SetFastFoodCam", &C::SetFastFoodCam, {nullptr})
        .Method("PlayGenerAnim", &C::PlayGenerAnim, {nullptr})
        .Method("PauseGenerAnim", &C::PauseGenerAnim)
        .Method("PlayTempAnim", &C::PlayTempAnim)
        .Method("PauseTempAnim", &C::PauseTempAnim)
        .Method("ShowEffect", &C::ShowEffect)
        .Method("ReSetFoodCam", &C::ReSetFoodCam)
        .Method("ClearRole", &C::ClearRole);
}

}  // namespace

void DescribeHomeManager(ClassRegistry& classes) {
    classes.AddEnumeration<HomeMode>("HomeMode", {{"None", HomeMode::None},
                                                  {"TrainMode", HomeMode::TrainMode},
                                                  {"TrainInnerMode", HomeMode::TrainInnerMode},
                                                  {"DesignMode", HomeMode::DesignMode},
                                                  {"FocusMode", HomeMode::FocusMode}});
    auto home = classes.Add<HomeManager, ManagerBase>("oriv.home.HomeManager");
    DescribeHomeState(home);
    DescribeRoomOperations(home);
    DescribeDesignOperations(home);
    DescribeCameraOperations(home);
    DescribeMeal(home);
}

}  // namespace rail::home
