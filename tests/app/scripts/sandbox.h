#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <string_view>

namespace rail {

// Runs work that may crash, hang or delete files in a child process. The kernel lets that process write only below a
// temporary folder, which is also its working directory, and open no socket.
class Sandbox {
public:
    static bool IsAvailable();  // needs Landlock

    // The child calls this before each step. It restarts the time limit.
    using Announce = std::function<void(std::string_view step)>;
    // Returns an empty string if `work` returns, else how the child ended, its last steps and its error output.
    static std::string Run(std::chrono::seconds stepLimit, const std::function<void(const Announce&)>& work);
};

}  // namespace rail
