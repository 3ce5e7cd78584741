#pragma once

#include <string_view>

namespace rail {

// Plays the sample game and prints what happens; see `SampleGame::Play` for the name. Returns the exit code: 0 only if
// no error was logged.
int PlaySample(std::string_view name);

}  // namespace rail
