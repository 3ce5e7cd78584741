#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace rail::engine {

// The numbers are those that error reports store.
enum class LogLevel : std::uint8_t { Error, Assert, Warning, Info, Exception };

struct LogLine {
    LogLevel level = LogLevel::Info;
    std::string text;   // colour markup untouched
    std::string trace;  // a frame a line, innermost first; empty for warnings and infos
};

// Keeps a listener of the log for as long as it lives.
class LogSubscription {
public:
    LogSubscription() = default;

private:
    friend class Log;
    explicit LogSubscription(std::shared_ptr<void> listener) : _listener(std::move(listener)) {}

    std::shared_ptr<void> _listener;
};

// Where everything that happens is written, from any thread: to the console, to a file when one
// is set, and to listeners. These run on the main thread: at once for its own lines, which lets
// them ask what the game is doing just then, and at the next `Pump` for those of other threads.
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

    // A listener hears no line that is written while it is being called itself.
    [[nodiscard]] static LogSubscription Subscribe(std::function<void(const LogLine&)> listener);
    static void Pump();

    // Starts the file anew; an empty path ends it. A file that can't be written is an error line.
    static void SetFilePath(const std::string& path);
    static std::string FilePath();

private:
    static void AssertionFailed(std::string_view text);
};

}  // namespace rail::engine
