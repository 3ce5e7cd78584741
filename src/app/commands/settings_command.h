#pragma once

#include <span>

namespace rail {

// `rail settings FILE` names the mistakes in a settings file that isn't encrypted yet.
int RunSettingsCommand(std::span<char* const> arguments);

}  // namespace rail
