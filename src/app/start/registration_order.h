#pragma once

#include <string_view>

#include "core/bus/cbus.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Creates one of the game's managers or factories and registers it. `host` runs the routines of "CoroutineManager".
void RegisterOnBus(std::string_view name, CBus::OperationType operation, engine::Behaviour& host);

}  // namespace rail
