/*
 * Splits the needle's comma-separated position text into its three coordinates.
 */
#include "data/framework/comma_list.h"
#include "records/map_needle_ca.h"

namespace rail {

void MapNeedleCA::Init() {
    CABase::Init();
    ReadCommaList(neddlePos, {&neddlePosX, &neddlePosY, &neddlePosZ});
}

}  // namespace rail
