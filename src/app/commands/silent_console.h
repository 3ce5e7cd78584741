#pragma once

#include "engine/log/console.h"

namespace rail {

// While it lives, the log isn't printed to the console.
class SilentConsole {
public:
    SilentConsole() = default;
    ~SilentConsole() { engine::SetConsoleLog(_before); }
    SilentConsole(const SilentConsole&) = delete;

private:
    const engine::ConsoleLog _before = engine::SetConsoleLog(engine::ConsoleLog::Nothing);
};

}  // namespace rail
