#pragma once

#include <cstdint>

namespace rail {

enum class ConsoleStatus : std::uint8_t { Close, Command, Lite, Pro, Hide };

// The state of the developer console. An open one keeps the player's touches to itself.
class BMConsoleBase {
public:
    static inline ConsoleStatus curStatus = ConsoleStatus::Close;
    static void ChangeStatus(ConsoleStatus status);
};

}  // namespace rail
