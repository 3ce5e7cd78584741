/*
 * Registers the home manager under the names by which scripts reach it, so that its parts look
 * like members of the manager. DescribeHomeManager enters the mode enumeration and the class, then
 * hands one builder through five helpers, which add state, room, design, camera and meal members.
 * Members of the manager are given as plain member pointers, and members of a part are paired with
 * the pointer to that part, so a script call on the manager ends up in `editor`, `drag`,
 * `cameraModes`, `meal`, `pictures` or `measures`. Nothing here does the work itself; a member
 * that isn't listed isn't added by this registration.
 */
#include "base/registry/class_builder.h"
#include "base/registry/part_members.h"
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
    // An empty list would still be boxed into a value that isn't nil, and the scripts' test would
    // take it for a find. An empty Value is returned instead, and C++ callers of
    // GetFurnitureByCaId keep getting a plain list.
    return found.empty() ? Value() : Convert<FurnitureList>::Box(found);
}

// Registers the data members, most of them from the parts. FieldOfPart takes the member first and
// the part second, so a script that sets `CellX` on the manager writes `measures.CellX`. The
// strings are what scripts look up: a C++ member can be renamed freely, but its string has to
// stay, with its spelling, or scripts lose it. A new measure that scripts need has to be added
// here as well as in HomeMeasures.
void DescribeHomeState(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    // Read-only members change through methods: `rooms` through the loading methods,
    // `playgroundCA` through UpdateDefaultInfoByPlayground. The writable ones are bare fields,
    // with no check in the manager. A script can set camRoom to 9 in a home of 4 rooms, and
    // GetCurRoom then throws. A new cell size or gap counts for later calculations, but rooms
    // already placed keep their positions, and the next Start reads the configuration into
    // `measures` again. `cabinConnectWidth` and `CabinConnectWidthCell` are separate fields, so
    // writing one leaves the other as it was. `behaviorTreeMgr` ignores the manager it is given
    // and returns the shared instance.
    home.ReadOnlyField("rooms", &C::rooms)
        .Property(
            "behaviorTreeMgr", +[](const C&) { return ai::BehaviorTreeMgr::instance(); })
        .ReadOnlyField("playgroundCA", &C::playgroundCA)
        .ReadOnlyField("lastSelectFurniturePos", FieldOfPart(&Drag::lastSelectFurniturePos, &C::drag))
        .ReadOnlyField("isFloor", FieldOfPart(&Drag::isFloor, &C::drag))
        .ReadOnlyField("exitFurnitureLst", FieldOfPart(&Drag::exitFurnitureLst, &C::drag))
        .ReadOnlyField("tempPileUpObj", FieldOfPart(&Drag::tempPileUpObj, &C::drag))
        .Field("homeMode", &C::homeMode)
        .Field("camRoom", &C::camRoom)
        .Field("lockRoomIndex", FieldOfPart(&RoomEditor::lockRoomIndex, &C::editor))
        .Field("homeTran", &C::homeTran)
        .Field("cam", &C::cam)
        .Field("playgroundSceneObj", &C::playgroundSceneObj)
        .Field("weather", FieldOfPart(&CameraModes::weather, &C::cameraModes))
        .Field("TileIdxParam", &C::TileIdxParam)
        .Field("emptyCheckCharacter", &C::emptyCheckCharacter)
        .Field("CellX", FieldOfPart(&HomeMeasures::CellX, &C::measures))
        .Field("CellY", FieldOfPart(&HomeMeasures::CellY, &C::measures))
        .Field("CellZ", FieldOfPart(&HomeMeasures::CellZ, &C::measures))
        .Field("TileAngleX", FieldOfPart(&HomeMeasures::TileAngleX, &C::measures))
        .Field("floorTileOffset", FieldOfPart(&HomeMeasures::floorTileOffset, &C::measures))
        .Field("wallTileOffset", FieldOfPart(&HomeMeasures::wallTileOffset, &C::measures))
        .Field("CabinConnectWidthCell", FieldOfPart(&HomeMeasures::CabinConnectWidthCell, &C::measures))
        .Field("cabinConnectWidth", FieldOfPart(&HomeMeasures::cabinConnectWidth, &C::measures))
        .Field("passagewayList", FieldOfPart(&HomeMeasures::passagewayList, &C::measures))
        .Field("YChangeZ", FieldOfPart(&HomeMeasures::YChangeZ, &C::measures))
        .Field("yChangeZFurniture", FieldOfPart(&HomeMeasures::yChangeZFurniture, &C::measures))
        .Field("characterDefaultHeight", FieldOfPart(&HomeMeasures::characterDefaultHeight, &C::measures))
        .Field("fishTankRespondRadius", FieldOfPart(&HomeMeasures::fishTankRespondRadius, &C::measures))
        .Field("camMoveLimitCellFurPlace", FieldOfPart(&HomeMeasures::camMoveLimitCellFurPlace, &C::measures))
        .Field("cameraDefaultOffsetX", FieldOfPart(&HomeMeasures::cameraDefaultOffsetX, &C::measures))
        .Field("camLeftDragOffsetX", FieldOfPart(&HomeMeasures::camLeftDragOffsetX, &C::measures))
        .Field("camRightDragOffsetX", FieldOfPart(&HomeMeasures::camRightDragOffsetX, &C::measures))
        .Field("HomeDesignFloorCameraPosY", FieldOfPart(&HomeMeasures::HomeDesignFloorCameraPosY, &C::measures))
        .Field("HomeDesignFloorCameraPosZ", FieldOfPart(&HomeMeasures::HomeDesignFloorCameraPosZ, &C::measures))
        .Field("HomeDesignFloorCameraAngleX", FieldOfPart(&HomeMeasures::HomeDesignFloorCameraAngleX, &C::measures))
        .Field("HomeDesginCameraPosY", FieldOfPart(&HomeMeasures::HomeDesginCameraPosY, &C::measures))
        .Field("HomeDesignCameraPosZ", FieldOfPart(&HomeMeasures::HomeDesignCameraPosZ, &C::measures))
        .Field("HomeDesignCameraAngleX", FieldOfPart(&HomeMeasures::HomeDesignCameraAngleX, &C::measures))
        .Field("HomeCameraPosY", FieldOfPart(&HomeMeasures::HomeCameraPosY, &C::measures))
        .Field("HomeCameraPosZ", FieldOfPart(&HomeMeasures::HomeCameraPosZ, &C::measures))
        .Field("HomeCameraAngleX", FieldOfPart(&HomeMeasures::HomeCameraAngleX, &C::measures))
        .Field("CameraPosY", FieldOfPart(&HomeMeasures::CameraPosY, &C::measures))
        .Field("CameraPosZ", FieldOfPart(&HomeMeasures::CameraPosZ, &C::measures))
        .Field("CameraAngleX", FieldOfPart(&HomeMeasures::CameraAngleX, &C::measures))
        .Field("effectPath", FieldOfPart(&MealPerformance::effectPath, &C::meal))
        .Field("LastFurniturePos", FieldOfPart(&Drag::LastFurniturePos, &C::drag))
        .Field("LastFurnitureScreenPos", FieldOfPart(&Drag::LastFurnitureScreenPos, &C::drag))
        .Field("recordMouseDownFurPos", FieldOfPart(&Drag::recordMouseDownFurPos, &C::drag))
        .Field("LastCharacterPos", FieldOfPart(&Drag::LastCharacterPos, &C::drag))
        .Field("LastCharacterScreenPos", FieldOfPart(&Drag::LastCharacterScreenPos, &C::drag))
        .Field("LastMousePositionY", FieldOfPart(&Drag::LastMousePositionY, &C::drag))
        .Field("lastCameraType", FieldOfPart(&CameraModes::lastCameraType, &C::cameraModes))
        .Field("isTween", FieldOfPart(&CameraModes::isTween, &C::cameraModes))
        .Field("camMoveLock", FieldOfPart(&CameraModes::camMoveLock, &C::cameraModes))
        .Field("focusFurniture", FieldOfPart(&CameraModes::focusFurniture, &C::cameraModes))
        .Field("curFocusViewFurniture", FieldOfPart(&CameraModes::curFocusViewFurniture, &C::cameraModes));
}

// Registers the operations that the manager carries out itself, so plain member pointers are
// enough. RoomAt and CreateRoom are left to C++ code: scripts get a room by index from GetRoom,
// which clamps, or the current one from GetCurRoom, which throws if camRoom is out of range.
void DescribeRoomOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    // The braced list gives values for the last parameters that a script leaves out. AddRoom and
    // LoadRoom have no default in C++, so only scripts may omit the layer, and the 0 they get has
    // two meanings: AddRoom then leaves the layers alone, while LoadRoom sets layer 0.
    // GetFurnitureByCaId is bound to the free function above, which takes the manager as its first
    // parameter and so can be called like a method; binding the member directly would bring back
    // empty lists in place of nil.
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

// Registers the editing operations, which belong to `editor` and `drag`, apart from GetUIPosition,
// which comes from `cameraModes`. OfPart takes the method and the part as template arguments, so
// each pair is fixed when the program is built, and a method paired with a part of another type
// doesn't compile.
void DescribeDesignOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    // These three are properties and not fields so that an assignment from a script runs the
    // setter of the part instead of overwriting a pointer behind its back. The unary plus turns
    // each lambda into a plain function pointer, which works only as long as it captures nothing.
    // A member pointer carries no default arguments, so defaults such as the one for RefreshTiles,
    // which LoadJson calls with the index alone, have to be given again here and kept in step with
    // the C++ declaration.
    home.Property(
            "selectFurniture", +[](const C& self) { return self.editor.selectFurniture(); },
            +[](C& self, HomeFurniture* given) { self.editor.SetSelectFurniture(given); })
        .Property(
            "moveFurniture", +[](const C& self) { return self.drag.moveFurniture(); },
            +[](C& self, HomeFurniture* given) { self.drag.SetMoveFurniture(given); })
        .Property(
            "moveCharacter", +[](const C& self) { return self.drag.moveCharacter(); },
            +[](C& self, Occupant* given) { self.drag.SetMoveCharacter(given); })
        .Method("DesignMode", OfPart<&RoomEditor::DesignMode, &C::editor>)
        .Method("FreeMode", OfPart<&RoomEditor::FreeMode, &C::editor>)
        .Method("ShowFloorGrid", OfPart<&RoomEditor::ShowFloorGrid, &C::editor>)
        .Method("ShowWallGrid", OfPart<&RoomEditor::ShowWallGrid, &C::editor>)
        .Method("HideFloorGrid", OfPart<&RoomEditor::HideFloorGrid, &C::editor>, {false})
        .Method("HideWallGrid", OfPart<&RoomEditor::HideWallGrid, &C::editor>, {false})
        .Method("HideAll", OfPart<&RoomEditor::HideAll, &C::editor>)
        .Method("FloorFuniture", OfPart<&RoomEditor::FloorFuniture, &C::editor>)
        .Method("WallFurniture", OfPart<&RoomEditor::WallFurniture, &C::editor>)
        .Method("ReleaseSelectFurniture", OfPart<&RoomEditor::ReleaseSelectFurniture, &C::editor>)
        .Method("ReleaseMoveFurniture", OfPart<&Drag::ReleaseMoveFurniture, &C::drag>)
        .Method("SetFurniturePosOffset", OfPart<&Drag::SetFurniturePosOffset, &C::drag>)
        .Method("SetCharacterPosOffset", OfPart<&Drag::SetCharacterPosOffset, &C::drag>)
        .Method("ResetSelectFurniturePos", OfPart<&Drag::ResetSelectFurniturePos, &C::drag>)
        .Method("InstantiateTempPileUpObj", OfPart<&Drag::InstantiateTempPileUpObj, &C::drag>)
        .Method("DestoryTempPileUpObj", OfPart<&Drag::DestoryTempPileUpObj, &C::drag>)
        .Method("CheckReception", OfPart<&RoomEditor::CheckReception, &C::editor>)
        .Method("SetReception", OfPart<&RoomEditor::SetReception, &C::editor>)
        .Method("FindFurnitureByView", OfPart<&RoomEditor::FindFurnitureByView, &C::editor>)
        .Method("GetUIPosition", OfPart<&CameraModes::GetUIPosition, &C::cameraModes>)
        .Method("AddFurniture", OfPart<&RoomEditor::AddFurniture, &C::editor>, {false})
        .Method("UpGradeFurniture", OfPart<&RoomEditor::UpGradeFurniture, &C::editor>)
        .Method("ChangeFurnitureSkin", OfPart<&RoomEditor::ChangeFurnitureSkin, &C::editor>)
        .Method("RemoveSelectFurniture", OfPart<&RoomEditor::RemoveSelectFurniture, &C::editor>)
        .Method("RemoveSelectFurnitureTop", OfPart<&RoomEditor::RemoveSelectFurnitureTop, &C::editor>)
        .Method("SplitSelectFurnitureTop", OfPart<&RoomEditor::SplitSelectFurnitureTop, &C::editor>)
        .Method("RemoveSelectFurnitureByType", OfPart<&RoomEditor::RemoveSelectFurnitureByType, &C::editor>)
        .Method("RemoveFloor", OfPart<&RoomEditor::RemoveFloor, &C::editor>)
        .Method("RemoveWallParper", OfPart<&RoomEditor::RemoveWallParper, &C::editor>)
        .Method("CleanRoom", OfPart<&RoomEditor::CleanRoom, &C::editor>)
        .Method("CleanRoomWithoutRep", OfPart<&RoomEditor::CleanRoomWithoutRep, &C::editor>)
        .Method("RefreshTiles", OfPart<&RoomEditor::RefreshTiles, &C::editor>, {false})
        .Method("IsRoomTileError", OfPart<&RoomEditor::IsRoomTileError, &C::editor>);
}

// Registers the operations of two parts: those for moving and focusing the camera come from
// `cameraModes`, and from CameraViewCoach onwards they belong to `pictures`. The camera state that
// scripts may read or set, such as `isTween`, is registered in DescribeHomeState.
void DescribeCameraOperations(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    // Where several defaults are listed, their order is that of the parameters. A script that
    // calls CamFocusToFurniture without its last three arguments passes false, false and nullptr.
    // If a parameter is added to the end of such a method, its list needs another value, or
    // existing script calls come up one argument short.
    home.Method("OpenTrain", OfPart<&CameraModes::OpenTrain, &C::cameraModes>)
        .Method("OpenHome", OfPart<&CameraModes::OpenHome, &C::cameraModes>)
        .Method("OpenHomeAni", OfPart<&CameraModes::OpenHomeAni, &C::cameraModes>, {0})
        .Method("GetTrainCenterX", OfPart<&CameraModes::GetTrainCenterX, &C::cameraModes>)
        .Method("SetCameraType", OfPart<&CameraModes::SetCameraType, &C::cameraModes>, {false, false})
        .Method("SetCameraTypeStr", OfPart<&CameraModes::SetCameraTypeStr, &C::cameraModes>)
        .Method("IsChangeCameraType", OfPart<&CameraModes::IsChangeCameraType, &C::cameraModes>)
        .Method("LockRoomSide", OfPart<&CameraModes::LockRoomSide, &C::cameraModes>)
        .Method("GetCamRoomIndex", OfPart<&CameraModes::GetCamRoomIndex, &C::cameraModes>)
        .Method("SetRange", OfPart<&CameraModes::SetRange, &C::cameraModes>)
        .Method("CameraLock", OfPart<&CameraModes::CameraLock, &C::cameraModes>)
        .Method("ResetCameraPos", OfPart<&CameraModes::ResetCameraPos, &C::cameraModes>)
        .Method("HomeCameraMoveXTween", OfPart<&CameraModes::HomeCameraMoveXTween, &C::cameraModes>, {nullptr})
        .Method("CamFocusToFurniture", OfPart<&CameraModes::CamFocusToFurniture, &C::cameraModes>,
                {false, false, nullptr})
        .Method("CamFocusEnd", OfPart<&CameraModes::CamFocusEnd, &C::cameraModes>, {nullptr})
        .Method("CloseCamAni", OfPart<&CameraModes::CloseCamAni, &C::cameraModes>)
        .Method("GetFocusFurnitureUfid", OfPart<&CameraModes::GetFocusFurnitureUfid, &C::cameraModes>)
        .Method("GetFocusOffsetZ", OfPart<&CameraModes::GetFocusOffsetZ, &C::cameraModes>)
        .Method("CameraViewCoach", OfPart<&RoomPictures::CameraViewCoach, &C::pictures>)
        .Method("EndCameraViewCoach", OfPart<&RoomPictures::EndCameraViewCoach, &C::pictures>)
        .Method("GetThumbnail", OfPart<&RoomPictures::GetThumbnail, &C::pictures>)
        .Method("GetThumbnailByRoomIdx", OfPart<&RoomPictures::GetThumbnailByRoomIdx, &C::pictures>)
        .Method("GetCurRoomThumbnail", OfPart<&RoomPictures::GetCurRoomThumbnail, &C::pictures>)
        .Method("GetCurRoomThumbnailSameRoomCam", OfPart<&RoomPictures::GetCurRoomThumbnailSameRoomCam, &C::pictures>)
        .Method("GetThumbnailByRoomJson", OfPart<&RoomPictures::GetThumbnailByRoomJson, &C::pictures>);
}

// Registers both the state and the operations of `meal`. Its `effectPath` is the exception and
// stands in DescribeHomeState; Start sets it from the configuration, so a script's own value lasts
// only until the next Start.
void DescribeMeal(ClassBuilder<HomeManager>& home) {
    using C = HomeManager;
    // Scripts may set FastFoodPath directly, but can only read the node, the characters and the
    // effect list, which are left to the code of the part. SetFastFoodCam and PlayGenerAnim accept
    // a call without their last argument; PlayTempAnim has no such default, so scripts have to
    // pass everything it takes.
    home.Field("FastFoodPath", FieldOfPart(&MealPerformance::FastFoodPath, &C::meal))
        .ReadOnlyField("spNode", FieldOfPart(&MealPerformance::spNode, &C::meal))
        .ReadOnlyField("gener_character", FieldOfPart(&MealPerformance::gener_character, &C::meal))
        .ReadOnlyField("temp_character", FieldOfPart(&MealPerformance::temp_character, &C::meal))
        .ReadOnlyField("effectList", FieldOfPart(&MealPerformance::effectList, &C::meal))
        .Method("SetFoodPath", OfPart<&MealPerformance::SetFoodPath, &C::meal>)
        .Method("SetFastFoodCam", OfPart<&MealPerformance::SetFastFoodCam, &C::meal>, {nullptr})
        .Method("PlayGenerAnim", OfPart<&MealPerformance::PlayGenerAnim, &C::meal>, {nullptr})
        .Method("PauseGenerAnim", OfPart<&MealPerformance::PauseGenerAnim, &C::meal>)
        .Method("PlayTempAnim", OfPart<&MealPerformance::PlayTempAnim, &C::meal>)
        .Method("PauseTempAnim", OfPart<&MealPerformance::PauseTempAnim, &C::meal>)
        .Method("ShowEffect", OfPart<&MealPerformance::ShowEffect, &C::meal>)
        .Method("ReSetFoodCam", OfPart<&MealPerformance::ReSetFoodCam, &C::meal>)
        .Method("ClearRole", OfPart<&MealPerformance::ClearRole, &C::meal>);
}

}  // namespace

// The entry point of the registration, and the one function here that other files can call.
// HomeMode is entered before the class, whose `homeMode` field has that type.
void DescribeHomeManager(ClassRegistry& classes) {
    // The list is written by hand, so a new mode has to be added here too before scripts can name
    // it. The enumerators are numbered from 0 in the order of their declaration, which makes
    // TrainInnerMode 2 and FocusMode 4; a mode inserted between them would shift the numbers after
    // it.
    classes.AddEnumeration<HomeMode>("HomeMode", {{"None", HomeMode::None},
                                                  {"TrainMode", HomeMode::TrainMode},
                                                  {"TrainInnerMode", HomeMode::TrainInnerMode},
                                                  {"DesignMode", HomeMode::DesignMode},
                                                  {"FocusMode", HomeMode::FocusMode}});
    // The registered name doesn't follow the C++ namespace, so it has to be kept by hand if the
    // class moves. Of the three base classes only ManagerBase is named; what scripts need from the
    // other two, like GetTotalRoomSize, is registered on this class.
    auto home = classes.Add<HomeManager, ManagerBase>("oriv.home.HomeManager");
    // The helpers take the builder by reference and add to the same class. None of them reads what
    // another has added.
    DescribeHomeState(home);
    DescribeRoomOperations(home);
    DescribeDesignOperations(home);
    DescribeCameraOperations(home);
    DescribeMeal(home);
}

}  // namespace rail::home
