#pragma once

#include "engine/render/camera.h"
#include "engine/render/texture_2d.h"
#include "home/rooms/room.h"

namespace rail::home {

class HomeManager;

// Pictures of rooms, by a second camera. The screenshot is cut from the middle of the view, then scaled to the
// thumbnail's size unless its height is 0.
class RoomPictures {
public:
    using Picture = Shared<engine::Texture2D>;

    explicit RoomPictures(HomeManager& home) : _home(home) {}
    void Clear();

    Shared<engine::RenderTexture> CameraViewCoach(engine::Vector3 camPos);  // a live view that the player can turn
    void EndCameraViewCoach();
    Picture GetThumbnail(engine::Vector3 camPos, engine::Quaternion rotation, int screenshotX, int screenshotY,
                         int thumbnailX, int thumbnailY);
    Picture GetThumbnailByRoomIdx(int idx, int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                                  int thumbnailX, int thumbnailY);
    Picture GetCurRoomThumbnail(int screenshotX, int screenshotY, float camOffsetX, float camOffsetY, int thumbnailX,
                                int thumbnailY);
    Picture GetCurRoomThumbnailSameRoomCam(int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                                           int thumbnailX, int thumbnailY);
    Picture GetThumbnailByRoomJson(const String& json, int screenshotX, int screenshotY, float camOffsetX,
                                   float camOffsetY, int thumbnailX, int thumbnailY);

private:
    engine::Camera& PrepareTempCamera();
    Picture PhotographRoom(RoomVO& room, int screenshotX, int screenshotY, float camOffsetX, float camOffsetY,
                           int thumbnailX, int thumbnailY);

    HomeManager& _home;
    Ref<engine::Camera> tempCamera;
    Shared<engine::RenderTexture> rt;
    Shared<RoomVO> tempRoom;  // out of sight, for pictures of layouts
};

}  // namespace rail::home
