#pragma once

#include "script/vm/cpu_base.h"

namespace rail {

// The CPU of patch scripts. It adds these commands:
//
//     override, setBreakFlag                          skips the patched operation; the script's result replaces it
//     dump [roots] [type], dumpToFile ...             lists who refers to objects of the type, or counts all types
//     logDisplayTree [deep], logHierarchy ...         lists the active objects of the loaded scenes
//     connectZelt remote [local] [devices]            links to the desktop simulator
class BDHUCpu : public gs::CSharpGSCpuBase {
public:
    BDHUCpu();
};

}  // namespace rail
