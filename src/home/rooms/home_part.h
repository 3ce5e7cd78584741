#pragma once

#include "core/hotpatch/hot_patch.h"
#include "home/rooms/home_manager.h"

// The HOT_PATCH line of an operation that one of the home manager's parts implements. Patches name it as one of the
// manager's own, and receive the manager as its object:
//
//     void CameraModes::OpenHome(std::int32_t index) {
//         HOT_PATCH_HOME(cameraModes, OpenHome, index);
#define HOT_PATCH_HOME(PART, OPERATION, ...)                            \
    RAIL_PATCH(RAIL_PATCH_POINT(Lower, HomeManager, OPERATION), &_home, \
               static_cast<HomeManager*>(patchSelf)->PART.OPERATION, __VA_ARGS__)
