/*
 * Sets qualityInt to one above the quality's number, for members only.
 */
#include "records/item_ca.h"

namespace rail {

void ItemCA::Init() {
    CABase::Init();
    if (quality.IsMember()) qualityInt = quality.Number() + 1;
}

}  // namespace rail
