/*
 * Fills the home's sizes and camera places from a configuration record, and replaces part of them
 * from a playground record. One table pairs each listed field with its column in either record,
 * and both `Read` methods walk it. The configuration has to be read first, because its pass writes
 * every listed field, while the playground's pass leaves those without a column alone. Camera
 * angles and the links between coaches are copied after the table.
 */
#include "home/rooms/home_measures.h"

#include "records/home_config_ca.h"
#include "records/playground_ca.h"

namespace rail::home {

namespace {

// A setting of the home, and the columns that it comes from.
struct HomeSetting {
    float HomeMeasures::*field;
    // Null if the configuration has no such column; reading it then sets the field to 0.
    double HomeConfigCA::*column;
    // Null if a playground can't replace the value; the field then keeps what it had.
    double PlaygroundCA::*playgroundColumn;
};

// A playground column may serve several fields: `designCamYPos` sets the height of both design
// cameras.
constexpr HomeSetting homeSettings[] = {
    {&HomeMeasures::CellX, &HomeConfigCA::CellX, &PlaygroundCA::cellX},
    {&HomeMeasures::CellY, &HomeConfigCA::CellY, &PlaygroundCA::cellY},
    {&HomeMeasures::CellZ, &HomeConfigCA::CellZ, &PlaygroundCA::cellZ},
    {&HomeMeasures::floorTileOffset, &HomeConfigCA::floorTileOffset, &PlaygroundCA::floorTileOffset},
    {&HomeMeasures::wallTileOffset, &HomeConfigCA::wallTileOffset, &PlaygroundCA::wallTileOffset},
    {&HomeMeasures::TileAngleX, &HomeConfigCA::tileAngleX, nullptr},
    {&HomeMeasures::YChangeZ, &HomeConfigCA::yChangeZ, nullptr},
    {&HomeMeasures::yChangeZFurniture, &HomeConfigCA::yChangeZFurniture, nullptr},
    {&HomeMeasures::characterDefaultHeight, &HomeConfigCA::characterDefaultHeight, nullptr},
    {&HomeMeasures::cameraDefaultOffsetX, nullptr, &PlaygroundCA::cameraDefaultOffsetX},
    {&HomeMeasures::camLeftDragOffsetX, nullptr, &PlaygroundCA::camLeftDragOffsetX},
    {&HomeMeasures::camRightDragOffsetX, nullptr, &PlaygroundCA::camRightDragOffsetX},
    {&HomeMeasures::HomeDesignFloorCameraPosY, &HomeConfigCA::HomeDesignFloorCameraY, &PlaygroundCA::designCamYPos},
    {&HomeMeasures::HomeDesignFloorCameraPosZ, &HomeConfigCA::HomeDesignFloorCameraZ, &PlaygroundCA::designCamZPos},
    {&HomeMeasures::HomeDesginCameraPosY, &HomeConfigCA::HomeDesginCameraY, &PlaygroundCA::designCamYPos},
    {&HomeMeasures::HomeDesignCameraPosZ, &HomeConfigCA::HomeDesignCameraZ, &PlaygroundCA::designCamZPos},
    {&HomeMeasures::HomeCameraPosY, &HomeConfigCA::HomeCameraY, &PlaygroundCA::cameraYPos},
    {&HomeMeasures::HomeCameraPosZ, &HomeConfigCA::HomeCameraZ, &PlaygroundCA::cameraZPos},
    {&HomeMeasures::CameraPosY, &HomeConfigCA::CameraY, &PlaygroundCA::cameraYPos},
    {&HomeMeasures::CameraPosZ, &HomeConfigCA::CameraZ, &PlaygroundCA::cameraZPos},
};

// The columns that the configuration and playgrounds name alike.
template <class Record>
void ReadCoachLinks(HomeMeasures& measures, const Record& record) {
    measures.CabinConnectWidthCell = record.CabinConnectWidthCell;
    // Uses the cell width just read, so the table must be done first. A `CellX` of 0.5 and 4 cells
    // give a gap of 2.
    measures.cabinConnectWidth = measures.CellX * static_cast<float>(measures.CabinConnectWidthCell);
    measures.camMoveLimitCellFurPlace = record.camMoveLimitCellFurPlace;
    measures.passagewayList = record.passagewayList;
}

}  // namespace

void HomeMeasures::Read(const HomeConfigCA& config) {
    for (const HomeSetting& setting : homeSettings) {
        this->*setting.field = setting.column == nullptr ? 0 : static_cast<float>(config.*setting.column);
    }
    HomeDesignFloorCameraAngleX = static_cast<float>(config.HomeDesignFloorCameraX);
    HomeDesignCameraAngleX = static_cast<float>(config.HomeDesignCameraX);
    HomeCameraAngleX = static_cast<float>(config.HomeCameraX);
    CameraAngleX = static_cast<float>(config.CameraX);
    ReadCoachLinks(*this, config);
    // Comes from the configuration alone; reading a playground doesn't touch it.
    fishTankRespondRadius = config.fishTankRespondRadius;
}

void HomeMeasures::Read(const PlaygroundCA& playground) {
    for (const HomeSetting& setting : homeSettings) {
        if (setting.playgroundColumn) this->*setting.field = static_cast<float>(playground.*setting.playgroundColumn);
    }
    // A playground has one angle for both design cameras, and below one for the other two.
    HomeDesignFloorCameraAngleX = HomeDesignCameraAngleX = static_cast<float>(playground.designCamXAngle);
    HomeCameraAngleX = CameraAngleX = static_cast<float>(playground.cameraXAngle);
    // Also works out the gap again, since `CellX` may have changed.
    ReadCoachLinks(*this, playground);
}

}  // namespace rail::home
