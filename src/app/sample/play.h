#pragma once

namespace rail {

// Plays the sample game, with its servers, as fast as it can. Returns the exit code: 0 only if no error was logged.
int PlaySample();

}  // namespace rail
