/*
 * Renders rooms through a second camera, either as a live view that the player can turn or as
 * still pictures. Both uses share one camera and one render texture, which PrepareTempCamera
 * creates when needed and sets up like the home's camera. The still pictures all end in
 * GetThumbnail, which renders once, copies the middle of the texture and switches the camera off
 * again. The camera, the texture and the spare room for layouts are kept for reuse until Clear.
 */
#include "home/camera/room_pictures.h"

#include <algorithm>
#include <utility>

#include "engine/platform/screen.h"
#include "engine/render/graphics.h"
#include "home/camera/home_camera.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_part.h"
#include "ui/support/extension.h"

namespace rail::home {

using engine::Texture2D;
using engine::Vector3;

namespace {

constexpr std::int32_t snapshotCoachId = 81200030;
constexpr Vector3 snapshotRoomPlace{10000, 10000, 0};
constexpr float coachViewYawLimit = 30;

}  // namespace

// Resetting the turner also drops the angle left from an earlier view. The view lasts until
// EndCameraViewCoach, but taking a still picture ends it too, since that moves the same camera and
// then calls that method.
Shared<engine::RenderTexture> RoomPictures::CameraViewCoach(Vector3 camPos) {
    HOT_PATCH_HOME(pictures, CameraViewCoach, camPos);
    engine::Camera& camera = PrepareTempCamera();
    camera.GetTransform().SetPosition(camPos);
    auto& turner = ui::Extension::GetOrAddComponent<TempCameraRotate>(camera);
    turner.ResetRotate();
    turner.LimitRotate(-coachViewYawLimit, coachViewYawLimit);
    turner.SetEnabled(true);
    camera.SetEnabled(true);
    return rt;
}

// Keeps the camera and `rt` for the next use. The turner may be absent, because still pictures
// don't add one.
void RoomPictures::EndCameraViewCoach() {
    HOT_PATCH_HOME(pictures, EndCameraViewCoach);
    if (!tempCamera) return;
    tempCamera->SetEnabled(false);
    tempCamera->targetTexture = nullptr;
    if (auto* turner = tempCamera->GetComponent<TempCameraRotate>()) turner->SetEnabled(false);
}

RoomPictures::Picture RoomPictures::GetThumbnail(Vector3 camPos, engine::Quaternion rotation, int screenshotX,
                                                 int screenshotY, int thumbnailX, int thumbnailY) {
    HOT_PATCH_HOME(pictures, GetThumbnail, camPos, rotation, screenshotX, screenshotY, thumbnailX, thumbnailY);
    const Picture shot = MakeShared<Texture2D>(screenshotX, screenshotY);
    engine::Camera& camera = PrepareTempCamera();
    camera.GetTransform().SetPosition(camPos);
    camera.GetTransform().SetRotation(rotation);
    // Renders at once, although the camera is disabled, so the pixels are there for the next call
    // to read.
    camera.Render();
    // A 1280 by 720 screenshot from a 1920 by 1080 texture starts at 320, 180. A screenshot larger
    // than the texture starts at 0.
    engine::Graphics::Get().ReadPixels(rt, std::max((rt->Width() - screenshotX) / 2, 0),
                                       std::max((rt->Height() - screenshotY) / 2, 0), shot);
    EndCameraViewCoach();
    return thumbnailY <= 0 ? shot : shot->Scaled(thumbnailX, thumbnailY);
}

RoomPictures::Picture RoomPictures::GetThumbnailByRoomIdx(int idx, int screenshotX, int screenshotY, float camOffsetX,
                                                          float camOffsetY, int thumbnailX, int thumbnailY) {
    return PhotographRoom(_home.RoomAt(idx), screenshotX, screenshotY, camOffsetX, camOffsetY, thumbnailX, thumbnailY);
}

RoomPictures::Picture RoomPictures::GetCurRoomThumbnail(int screenshotX, int screenshotY, float camOffsetX,
                                                        float camOffsetY, int thumbnailX, int thumbnailY) {
    return GetThumbnailByRoomIdx(_home.cameraModes.GetCamRoomIndex(), screenshotX, screenshotY, camOffsetX, camOffsetY,
                                 thumbnailX, thumbnailY);
}

// Keeps the home camera's own place and angle, shifted by the offsets, and loads no models.
// GetCurRoomThumbnail instead looks straight at the room's wall from a fixed z.
RoomPictures::Picture RoomPictures::GetCurRoomThumbnailSameRoomCam(int screenshotX, int screenshotY, float camOffsetX,
                                                                   float camOffsetY, int thumbnailX, int thumbnailY) {
    const engine::Transform& lens = _home.cam->Lens().GetTransform();
    return GetThumbnail(lens.Position() + Vector3{camOffsetX, camOffsetY, 0}, lens.Rotation(), screenshotX, screenshotY,
                        thumbnailX, thumbnailY);
}

RoomPictures::Picture RoomPictures::GetThumbnailByRoomJson(const String& json, int screenshotX, int screenshotY,
                                                           float camOffsetX, float camOffsetY, int thumbnailX,
                                                           int thumbnailY) {
    const RoomLayout layout = ParseCheckedLayout(json);
    // The spare room is built for the first layout and reused for later ones, being emptied before
    // and after each picture.
    if (!tempRoom) {
        tempRoom = _home.CreateRoom(1, _home.RoomCount() - 2, snapshotCoachId, {});
        tempRoom->model->GetTransform().SetPosition(snapshotRoomPlace);
    }
    const Shared<RoomVO> room = tempRoom;
    room->CleanRoom();  // in case the last picture failed
    room->LoadBuilds(layout);
    room->ResetPileUpFurnitureShow();
    Picture picture = PhotographRoom(*room, screenshotX, screenshotY, camOffsetX, camOffsetY, thumbnailX, thumbnailY);
    room->CleanRoom();
    return picture;
}

// Returns a disabled camera that looks like the home's and renders into `rt`.
engine::Camera& RoomPictures::PrepareTempCamera() {
    const engine::Camera& lens = _home.cam->Lens();
    if (!tempCamera) tempCamera = engine::GameObject::Create("tempCamera").AddComponent<engine::Camera>();
    if (!rt) {
        const auto& screen = engine::Screen::Get().resolution;
        // The screen's size is read when the texture is created, and the texture keeps it until
        // Clear drops it.
        rt = MakeShared<engine::RenderTexture>(
            engine::TargetDescription{.width = screen.width, .height = screen.height});
        rt->name = "HomeManager";
    }
    engine::Camera& camera = *tempCamera;
    camera.SetEnabled(false);
    // Copied on each call, so that changes to the home's camera since the last picture carry over.
    // Position and rotation are left to the caller.
    camera.clearFlags = lens.clearFlags;
    camera.backgroundColor = lens.backgroundColor;
    camera.cullingMask = lens.cullingMask;
    camera.orthographic = lens.orthographic;
    camera.fieldOfView = lens.fieldOfView;
    camera.orthographicSize = lens.orthographicSize;
    camera.farClipPlane = lens.farClipPlane;
    camera.targetTexture = rt;
    return camera;
}

RoomPictures::Picture RoomPictures::PhotographRoom(RoomVO& room, int screenshotX, int screenshotY, float camOffsetX,
                                                   float camOffsetY, int thumbnailX, int thumbnailY) {
    // Pieces have models only while the home's camera sees them. Those that it doesn't see unload in the next step.
    const Shared<RoomVO> kept(&room);
    for (const FurnitureList& pieces : {room.AllFurniture(), room.lstDoorAndBay}) {
        // Doors and bays come from a list of their own. Pieces that are hidden in design mode get
        // no model, and so stay out of the picture unless they already had one.
        for (const Ref<HomeFurniture>& piece : pieces) {
            if (piece && !piece->CheckHideInDesign()) piece->viewPart.Load(piece->skinCA());
        }
    }
    // Needs a wall piece with a view, as the camera is centred on it. The empty rotation makes the
    // camera look straight ahead, whatever the home's camera is doing.
    const Vector3 wall = room.wallFur->view->GetTransform().Position();
    return GetThumbnail({wall.x + camOffsetX, wall.y + camOffsetY, _home.measures.HomeDesignCameraPosZ}, {},
                        screenshotX, screenshotY, thumbnailX, thumbnailY);
}

void RoomPictures::Clear() {
    // `tempRoom` is emptied before Destroy runs, so code reached from there no longer finds the
    // room.
    if (const Shared<RoomVO> room = std::exchange(tempRoom, nullptr)) room->Destroy();
    // Destroys the whole object that PrepareTempCamera created, and with it the turner, not just
    // the camera component.
    if (tempCamera) engine::GameObject::Destroy(&tempCamera->Owner());
    tempCamera = nullptr;
    rt = nullptr;
}

}  // namespace rail::home
