/*
 * Splits the camera text into six numbers, the position before the rotation.
 */
#include "data/framework/comma_list.h"
#include "records/map_session_ca.h"

namespace rail {

void MapSessionCA::Init() {
    CABase::Init();
    ReadCommaList(cameraData, {&cameraPosX, &cameraPosY, &cameraPosZ, &cameraRotX, &cameraRotY, &cameraRotZ});
}

}  // namespace rail
