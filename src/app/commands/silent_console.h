#pragma once

#include "engine/log/console.h"

namespace rail {

// Keeps the log from the console during its life.
class SilentConsole {
public:
    SilentConsole() = default;
    ~SilentConsole() { engine::SetConsoleLog(_before); }
    SilentConsole(const SilentConsole&) = delete;

private:
    const engine::ConsoleLog _before = engine::SetConsoleLog(engine::ConsoleLog::Nothing);
};

}  // namespace rail
