/*
 * Registers the home camera and a second, rotating camera behaviour with the class registry, under
 * the names by which scripts and stored data reach them. Each entry pairs a string with a member
 * pointer or a function, so the C++ side can be renamed freely while the string must stay as its
 * users know it. The one adapter here repackages a lookup whose result scripts need in two parts.
 */
#include "base/registry/class_builder.h"
#include "base/registry/results.h"
#include "engine/scene/game_object.h"
#include "home/camera/home_camera.h"
#include "home/describe.h"
#include "home/rooms/tile.h"

namespace rail::home {

// Also returns the index of the tile's room.
static std::tuple<Ref<TileVO>, std::int32_t> PointedTileForScript(HomeCamera& rig, engine::Vector2 mousePosition) {
    const Ref<TileVO> tile = rig.GetPointTileVo(mousePosition);
    // A missing tile gives index 0, which is also the index of the head room, so a caller must
    // test the tile before it trusts the index.
    return {tile, tile ? tile->roomIdx : 0};
}

void DescribeHomeCamera(ClassRegistry& classes) {
    using C = HomeCamera;
    // Each call returns the builder, so the whole class is one statement. The unary plus turns a
    // lambda without captures into a plain function pointer. GetPointTileVo is bound to the
    // function above and not to the member of that name, so scripts get the tile and the room
    // index together.
    classes.Add<C, engine::Behaviour>("HomeCamera")
        .Field("homeCamera", &C::homeCamera)
        .Field("HomeUICamera", &C::HomeUICamera)
        .Field("additionalCamera", &C::additionalCamera)
        .Field("reflectionProbe", &C::reflectionProbe)
        .Field("floorFurList", &C::floorFurList)
        .Field("_leftx", &C::_leftx)
        .Field("_rightx", &C::_rightx)
        .Field("cameraMoveSpeed", &C::cameraMoveSpeed)
        .Field("isDrag", &C::isDrag)
        .Field("RecordPos", &C::RecordPos)
        .Field("RecordEulerAngles", &C::RecordEulerAngles)
        .Field("focusMode", &C::focusMode)
        .Field("isLockFocus", &C::isLockFocus)
        .Field("focusLimitLeftX", &C::focusLimitLeftX)
        .Field("focusLimitRightX", &C::focusLimitRightX)
        .Field("focusLimitTopY", &C::focusLimitTopY)
        .Field("focusLimitBottomY", &C::focusLimitBottomY)
        .StoredProperty(
            "isLock", +[](const C& rig) { return rig.isLock; }, +[](C& rig, bool isOn) { rig.isLock = isOn; })
        .StoredProperty(
            "ignoreUI", +[](const C& rig) { return rig.ignoreUI; }, +[](C& rig, bool isOn) { rig.ignoreUI = isOn; })
        .Property("IsMoving", &C::IsMoving)
        .Property("CurrentMouseX", &C::CurrentMouseX)
        .Property("CurrentMouseY", &C::CurrentMouseY)
        .Method("SetCameraPosx", &C::SetCameraPosx)
        .Method("SetCameraPosy", &C::SetCameraPosy)
        .Method("ClampCamera", &C::ClampCamera)
        .Method("ResetCameraPos", &C::ResetCameraPos)
        .Method("RefreshCamera", &C::RefreshCamera)
        .Method("AdjustReflectionProbePos", &C::AdjustReflectionProbePos)
        .Method("SetFocusMode", &C::SetFocusMode)
        .Method("LockFocus", &C::LockFocus)
        .Method("EndLockFocus", &C::EndLockFocus)
        .Method("SetHomeCamCallback", &C::SetHomeCamCallback)
        .Method("CaptainClickNav", &C::CaptainClickNav)
        .Method("IsPointInCamera", &C::IsPointInCamera, {0})
        .Method("GetFrustumWidth", &C::GetFrustumWidth, {0})
        .Method("GetTanHalfHorizontalFovValue", &C::GetTanHalfHorizontalFovValue)
        .Method("IsPointerOverUI", &C::IsPointerOverUI)
        .Method("GetPointTileVo", PointedTileForScript);
    // isDrag and CurrentMouseX are registered for both classes, each bound to its own class's
    // member, so a change to one does not carry over to the other.
    classes.Add<TempCameraRotate, engine::Behaviour>("TempCameraRotate")
        .Field("isDrag", &TempCameraRotate::isDrag)
        .Property("CurrentMouseX", &TempCameraRotate::CurrentMouseX)
        .Method("LimitRotate", &TempCameraRotate::LimitRotate)
        .Method("RotateY", &TempCameraRotate::RotateY)
        .Method("ResetRotate", &TempCameraRotate::ResetRotate)
        .Method("CanDrag", &TempCameraRotate::CanDrag)
        .Method("GetClickUI", &TempCameraRotate::GetClickUI);
}

}  // namespace rail::home
