/*
 * Sets qualityInt to one above the quality's number, for members only.
 */
#include "records/notice_ca.h"

namespace rail {

void NoticeCA::Init() {
    CABase::Init();
    if (quality.IsMember()) qualityInt = quality.Number() + 1;
}

}  // namespace rail
