/*
 * Registers four static logging functions of `Log` as "Engine.Log"; of the rest of `Log`, nothing
 * is added here.
 */
#include "engine/log/log_classes.h"

#include "base/registry/class_builder.h"
#include "engine/log/log.h"

namespace rail::engine {

void DescribeLog(ClassRegistry& classes) {
    classes.Add<Log>("Engine.Log")
        .Static("Info", Log::Info)
        .Static("Warning", Log::Warning)
        .Static("Error", Log::Error)
        .Static("Assert", Log::Assert);
}

}  // namespace rail::engine
