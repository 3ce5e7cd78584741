#pragma once

#include <cstdint>
#include <deque>
#include <string_view>

#include "base/value/value.h"
#include "engine/log/log.h"

namespace rail {

enum class ConsoleStatus : std::uint8_t { Close, Command, Lite, Pro, Hide };

// The developer console's state. An open console captures touch input.
class BMConsoleBase {
public:
    static inline ConsoleStatus curStatus = ConsoleStatus::Close;
    static void ChangeStatus(ConsoleStatus status);

    static void Log(std::string_view text, engine::LogLevel level);  // to the console only
    static const std::deque<engine::LogLine>& Lines();               // the latest, oldest first
    static Value& reg();                                             // the result of the last command
};

}  // namespace rail
