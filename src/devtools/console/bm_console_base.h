#pragma once

#include <cstdint>

namespace rail {

enum class ConsoleStatus : std::uint8_t { Close, Command, Lite, Pro, Hide };

// The developer console's state. An open console captures touch input.
class BMConsoleBase {
public:
    static inline ConsoleStatus curStatus = ConsoleStatus::Close;
    static void ChangeStatus(ConsoleStatus status);
};

}  // namespace rail
