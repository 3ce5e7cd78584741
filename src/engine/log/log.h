#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace rail::engine {

// The values are stored in error reports.
enum class LogLevel : std::uint8_t { Error, Assert, Warning, Info, Exception };

struct LogLine {
    LogLevel level = LogLevel::Info;
    std::string text;   // may contain colour markup
    std::string trace;  // one frame per line, innermost first; empty for warnings and info
};

// Unsubscribes its log listener when destroyed.
class LogSubscription {
public:
    LogSubscription() = default;

private:
    friend class Log;
    explicit LogSubscription(std::shared_ptr<void> listener) : _listener(std::move(listener)) {}

    std::shared_ptr<void> _listener;
};

// The thread-safe log. Writes to the console, an optional file and listeners. Listeners run on the main thread:
// immediately for its own messages, so they can inspect the game's state, and at the next `Pump` for other threads'
// messages.
class Log {
public:
    static void Info(std::string_view text);
    static void Warning(std::string_view text);
    static void Error(std::string_view text);
    static void Exception(const std::exception& error);
    static void Assert(bool holds, std::string_view text) {
        if (!holds) [[unlikely]]
            AssertionFailed(text);
    }

    // A listener doesn't receive messages that are logged during its own call.
    [[nodiscard]] static LogSubscription Subscribe(std::function<void(const LogLine&)> listener);
    static void Pump();

    // Truncates and opens the log file; an empty path closes it. Failure to open it is logged.
    static void SetFilePath(const std::string& path);
    static std::string FilePath();

private:
    static void AssertionFailed(std::string_view text);
};

}  // namespace rail::engine
