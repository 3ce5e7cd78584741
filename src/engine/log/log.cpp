/*
 * Sends each log line to the console, to an optional file and to listeners. The public functions
 * build a LogLine and pass it to Write, which prints it under the mutex. Lines from the main
 * thread then reach the listeners at once, while lines from other threads wait in a queue until
 * Pump delivers them. Listeners are always called without the mutex held, because they may log
 * themselves.
 */
#include "engine/log/log.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <mutex>
#include <thread>
#include <typeinfo>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "base/registry/type_name.h"
#include "engine/log/console.h"

namespace rail::engine {

namespace {

struct Listener {
    std::function<void(const LogLine&)> hear;
    // Set during the call, so that a line logged by the listener isn't sent back to it without
    // end.
    bool isHearing = false;
};

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};

struct State {
    const std::thread::id mainThread = std::this_thread::get_id();
    // The pointers are weak, so a listener ends when its subscription lets go of it.
    std::vector<std::weak_ptr<Listener>> listeners;  // main thread only
    // Atomic because SetConsoleLog changes it without taking the mutex.
    std::atomic<ConsoleLog> shown = ConsoleLog::All;

    std::mutex mutex;  // guards the members below
    std::vector<LogLine> fromOtherThreads;
    std::string filePath;
    std::unique_ptr<std::FILE, CloseFile> file;
    bool hasNamedFile = false;  // the console has printed the file's path
    std::string lastProblem;    // on the console
    bool isConsoleHeld = false;
    std::string held;
};

State& GetState() {
    static State state;
    return state;
}

// Initialized before `main`, and so on the main thread.
[[maybe_unused]] const State& madeEarly = GetState();

constexpr std::size_t mostHeld = 4000;  // bytes of the console's latest lines

// Indexed by the value of LogLevel, so the order must match that enumeration.
constexpr const char* prefixes[] = {"error: ", "assertion failed: ", "warning: ", "", "exception: "};

// Strips the colour markup that the game adds for rich consoles.
std::string WithoutColours(std::string_view text) {
    std::string plain(text);
    for (std::string_view tag : {"<color", "</color"}) {
        // Removes from the start of a tag through its '>', so "<color=red>Hi</color>" becomes
        // "Hi". The search goes on at the same position, where the following text now stands. A
        // tag without '>' stays as it is.
        for (std::size_t start = plain.find(tag); start != std::string::npos; start = plain.find(tag, start)) {
            const std::size_t end = plain.find('>', start);
            if (end == std::string::npos) break;
            plain.erase(start, end + 1 - start);
        }
    }
    return plain;
}

std::string TimeOfDay() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    const auto milliseconds =
        std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count() % 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[32];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d.%03d ", local.tm_hour, local.tm_min, local.tm_sec,
                  static_cast<int>(milliseconds));
    return text;
}

// The first lines of a message, and of a script's stack. C++ frames help few readers.
std::string ForConsole(const LogLine& line) {
    constexpr int mostLines = 8;
    std::string text = prefixes[static_cast<std::size_t>(line.level)];
    int count = 0;
    // Message and stack share one count: a message of 6 lines leaves room for 2 lines of the
    // stack. Skipped lines don't count.
    const auto add = [&](const std::string& lines, bool isStack) {
        for (std::size_t start = 0, end = 0; start < lines.size() && count < mostLines; start = end + 1) {
            // Without another newline, find returns npos and the minimum is the end of the text,
            // which makes this the last round.
            end = std::min(lines.find('\n', start), lines.size());
            const std::string_view next = std::string_view(lines).substr(start, end - start);
            if (next.starts_with("  at ")) continue;  // some messages quote a stack
            if (isStack && (next.empty() || next.find("[C]") != next.npos)) continue;
            text.append(next) += '\n';
            ++count;
        }
    };
    add(WithoutColours(line.text), false);
    add(line.trace, true);
    return text;
}

// Whether the last problem said the same, or this is a report that quotes it.
bool RepeatsLastProblem(State& state, const std::string& text) {
    // After "disk full", the line "upload failed: disk full" contains it and is left off the
    // console. The remembered text stays the same, so further repeats are caught too.
    if (!state.lastProblem.empty() && text.find(state.lastProblem) != text.npos) return true;
    // If the text begins with one of these characters, nothing is remembered, and the check for
    // empty above keeps that from matching every line.
    state.lastProblem = text.substr(0, text.find_first_of("\n\"\\"));  // reports escape these
    return false;
}

void ShowOnConsole(State& state, const LogLine& line) {
    const bool isProblem = line.level != LogLevel::Info;
    const ConsoleLog shown = state.shown;
    if (shown == ConsoleLog::Nothing || (shown == ConsoleLog::Problems && !isProblem)) return;
    // Comes after the check of what is shown, so a problem that the console leaves out never hides
    // a later one.
    if (isProblem && RepeatsLastProblem(state, line.text)) return;
    std::string text = isProblem ? ForConsole(line) : WithoutColours(line.text) + '\n';
    // The exchange runs only if the other conditions hold, so the path is printed once for each
    // file, with the first shown line that has a stack.
    if (!line.trace.empty() && state.file != nullptr && !std::exchange(state.hasNamedFile, true)) {
        text += "(The full log, with stacks: " + state.filePath + ")\n";
    }
    if (state.isConsoleHeld) {
        state.held += text;
        // Trims only beyond 8000 bytes, so that most lines need no erase. With 8100 bytes, the
        // search for a newline starts at byte 4100, and everything through that newline goes, so
        // the rest begins with a whole line.
        if (state.held.size() > 2 * mostHeld) {
            state.held.erase(0,
                             std::min(state.held.find('\n', state.held.size() - mostHeld), state.held.size() - 1) + 1);
        }
        return;
    }
    if (isProblem) std::fflush(stdout);  // keeps stdout and stderr in order if they share a target
    std::fwrite(text.data(), 1, text.size(), isProblem ? stderr : stdout);
}

// The caller must hold the mutex. The file gets the line whatever the console shows, with the
// whole stack.
void Print(State& state, const LogLine& line) {
    ShowOnConsole(state, line);
    if (state.file == nullptr) return;
    std::string text =
        TimeOfDay() + prefixes[static_cast<std::size_t>(line.level)] + WithoutColours(line.text) + '\n' + line.trace;
    if (!text.ends_with('\n')) text += '\n';
    std::fwrite(text.data(), 1, text.size(), state.file.get());
    // Flush, so that a crash doesn't lose the last lines.
    std::fflush(state.file.get());
}

// Main thread only, and without the mutex held.
void Notify(State& state, const LogLine& line) {
    std::erase_if(state.listeners, [](const auto& listener) { return listener.expired(); });
    // A copy, since listeners may subscribe or unsubscribe.
    const std::vector<std::weak_ptr<Listener>> listeners = state.listeners;
    for (const auto& lent : listeners) {
        // The strong reference keeps the listener alive during its call, even if it unsubscribes
        // itself.
        const std::shared_ptr<Listener> listener = lent.lock();
        if (listener == nullptr || listener->isHearing) continue;

        listener->isHearing = true;
        try {
            listener->hear(line);
        } catch (const std::exception& error) {
            // This logs while isHearing is still set, so the other listeners hear of the failure
            // but the one that failed doesn't.
            Log::Exception(error);
        }
        listener->isHearing = false;
    }
}

void Write(LogLine line) {
    State& state = GetState();
    const bool isMain = std::this_thread::get_id() == state.mainThread;
    {
        const std::lock_guard lock(state.mutex);
        Print(state, line);
        // The line may be moved away because only the main thread uses it below.
        if (!isMain) state.fromOtherThreads.push_back(std::move(line));
    }
    // Outside the lock, since a listener that logs would otherwise wait for a mutex its own thread
    // holds.
    if (isMain) Notify(state, line);
}

// Creates an exception without throwing it, just for the stack that it records.
std::string CurrentStackTrace() { return rail::Exception(std::string()).Trace(); }

}  // namespace

ConsoleLog SetConsoleLog(ConsoleLog shown) { return GetState().shown.exchange(shown); }

void HoldConsoleLog() {
    State& state = GetState();
    const std::lock_guard lock(state.mutex);
    state.isConsoleHeld = true;
    // Up to 8000 held bytes and a new line of up to 4000 fit into this without another allocation.
    state.held.reserve(3 * mostHeld);  // tests that count memory also log
}

std::string TakeHeldConsoleLog() {
    State& state = GetState();
    const std::lock_guard lock(state.mutex);
    // Copied and not moved, so that the held string keeps its reserved memory.
    const std::string lines = state.held;
    state.held.clear();
    return lines;
}

void Log::Info(std::string_view text) { Write({.level = LogLevel::Info, .text = std::string(text), .trace = {}}); }

void Log::Warning(std::string_view text) {
    Write({.level = LogLevel::Warning, .text = std::string(text), .trace = {}});
}

void Log::Error(std::string_view text) {
    Write({.level = LogLevel::Error, .text = std::string(text), .trace = CurrentStackTrace()});
}

void Log::AssertionFailed(std::string_view text) {
    Write({.level = LogLevel::Assert, .text = std::string(text), .trace = CurrentStackTrace()});
}

// The engine's own exceptions bring their type name and stack; others get a readable form of the
// compiler's name and no stack.
void Log::Exception(const std::exception& error) {
    const auto* own = dynamic_cast<const rail::Exception*>(&error);
    const std::string type = own != nullptr ? std::string(own->TypeName()) : ReadableTypeName(typeid(error).name());
    Write({.level = LogLevel::Exception,
           .text = type + ": " + error.what(),
           .trace = own != nullptr ? own->Trace() : ""});
}

// Call on the main thread, as the list has no lock. The returned subscription receives the only
// strong reference, so dropping it ends the listening.
LogSubscription Log::Subscribe(std::function<void(const LogLine&)> hear) {
    auto listener = std::make_shared<Listener>(Listener{.hear = std::move(hear)});
    GetState().listeners.push_back(listener);
    return LogSubscription(std::move(listener));
}

void Log::Pump() {
    State& state = GetState();
    std::vector<LogLine> lines;
    {
        const std::lock_guard lock(state.mutex);
        // Swapping keeps the lock short. Lines that other threads add during the delivery wait for
        // the next Pump.
        lines.swap(state.fromOtherThreads);
    }
    for (const LogLine& line : lines) Notify(state, line);
}

void Log::SetFilePath(const std::string& path) {
    State& state = GetState();
    // Reported only after the lock is released, because Error takes the same mutex.
    std::string failure;
    {
        const std::lock_guard lock(state.mutex);
        // An empty path closes the current file and opens none. The "e" closes the file in
        // programs started through exec.
        state.file.reset(path.empty() ? nullptr : std::fopen(path.c_str(), "we"));
        if (state.file == nullptr && !path.empty()) failure = std::strerror(errno);
        state.filePath = state.file == nullptr ? "" : path;
        state.hasNamedFile = false;
    }
    if (!failure.empty()) Error("The log can't be written to " + path + ": " + failure);
}

std::string Log::FilePath() {
    State& state = GetState();
    const std::lock_guard lock(state.mutex);
    return state.filePath;
}

}  // namespace rail::engine
