#pragma once

#include "devtools/scripts/bdhu_cpu.h"

namespace rail {

// The CPU of the console. Besides the commands of patch scripts it has:
//
//     dp, cgo          short for dump and logHierarchy
//     link address     links to the desktop simulator
//     hide, quit       put the console aside, or close it
class OrivConsoleCpu final : public BDHUCpu {
public:
    OrivConsoleCpu();
};

}  // namespace rail
