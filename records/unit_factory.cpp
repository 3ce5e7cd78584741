/*
 * Sets qualityInt to one above the quality's number, for members only.
 */
#include "records/player_ca.h"

namespace rail {

void PlayerCA::Init() {
    UnitCA::Init();
    if (quality.IsMember()) qualityInt = quality.Number() + 1;
}

}  // namespace rail
