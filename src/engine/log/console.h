#pragma once

#include <cstdint>
#include <string>

namespace rail::engine {

// What the console shows of the log. The log file and listeners get every line, and only the file gets C++ stacks.
enum class ConsoleLog : std::uint8_t {
    All,  // the default
    Problems,
    Nothing,
};
ConsoleLog SetConsoleLog(ConsoleLog shown);  // returns what it showed before

// From now on the console's lines are kept instead of printed, for programs that show them only after a failure.
void HoldConsoleLog();
std::string TakeHeldConsoleLog();  // the latest lines since the last call

}  // namespace rail::engine
