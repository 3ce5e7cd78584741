#pragma once

#include <cstdint>

#include "data/framework/record_list.h"

namespace rail {
class HomeConfigCA;
class PlaygroundCA;
}  // namespace rail

namespace rail::home {

// The sizes and camera places of the home. They come from the configuration, and a playground replaces most of them.
class HomeMeasures {
public:
    void Read(const HomeConfigCA& config);
    void Read(const PlaygroundCA& playground);

    float CellX = 1, CellY = 1, CellZ = 1;
    float TileAngleX = 0;
    float floorTileOffset = 0, wallTileOffset = 0;
    std::int32_t CabinConnectWidthCell = 0;
    float cabinConnectWidth = 0;                // the gap between coaches, in world units
    RecordList<ValueMap> passagewayList;        // each has the row of a floor passage under "z"
    float YChangeZ = 1, yChangeZFurniture = 1;  // the vertical drag that moves a character, or furniture, by a row
    float characterDefaultHeight = 0;
    std::int32_t fishTankRespondRadius = 0;     // in pixels
    std::int32_t camMoveLimitCellFurPlace = 0;  // the camera follows new furniture that is at least this far away
    float cameraDefaultOffsetX = 0, camLeftDragOffsetX = 0, camRightDragOffsetX = 0;
    float HomeDesignFloorCameraPosY = 0, HomeDesignFloorCameraPosZ = 0, HomeDesignFloorCameraAngleX = 0;
    float HomeDesginCameraPosY = 0, HomeDesignCameraPosZ = 0, HomeDesignCameraAngleX = 0;
    float HomeCameraPosY = 0, HomeCameraPosZ = 0, HomeCameraAngleX = 0;
    float CameraPosY = 0, CameraPosZ = 0, CameraAngleX = 0;
};

}  // namespace rail::home
