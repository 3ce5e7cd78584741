#pragma once

namespace rail::engine {

// Whether the console shows the log's info lines, as it does by default. It always shows warnings and errors, and the
// log file and listeners get every line.
void ShowInfoOnConsole(bool isShown);

}  // namespace rail::engine
