#pragma once

#include <span>

namespace rail {

// Begins a panel, or brings its scripts up to date after a change of its template.
int RunPanelCommand(std::span<char* const> arguments);

}  // namespace rail
