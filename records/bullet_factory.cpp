/*
 * Sorts a laser bullet's hits by hitFrame after the base set-up.
 */
#include "records/bullet_laser_ca.h"
#include "records/bullet_laser_fvo.h"

namespace rail {

void BulletLaserCA::Init() {
    BulletBaseCA::Init();
    hitFrameList.SortBy(&BulletLaserFVO::hitFrame);
}

}  // namespace rail
