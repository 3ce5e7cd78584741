#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/text/format.h"
#include "framework/threading/task.h"

namespace rail {

// Runs work on other threads and logs its completion, with the tag if there is one. An exception is rethrown by the
// task's `Get`, and skips both the callback and the log message.
//
// Wait conditions are polled ten times per second while they return true, and engine shutdown waits for them.
class UtilsTask {
public:
    using TaskAction = std::function<bool()>;  // returns success
    using TaskCompleted = std::function<void(bool iSucceeded)>;
    using TaskWaitingCheck = std::function<bool()>;  // true means keep waiting

    static Task<bool> RunTaskAsync(TaskAction iAction, const std::string& iTag);
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskCompleted iOnCompleted, const std::string& iTag);
    // For string and number results: `RunTaskAsync<std::string>(...)`.
    template <class T>
    static Task<T> RunTaskAsync(std::function<T()> iAction, const std::string& iTag,
                                std::function<void(const T& iValue)> iOnCompleted = {}) {
        return Task<T>::Run(std::move(iAction), [iTag, call = std::move(iOnCompleted)](const T& value) {
            if (call) call(value);
            LogCompleted(iTag, Format("{0}", value));
        });
    }

    // Runs the action, then waits.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, const std::string& iTag);
    // Waits, then runs the action.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   const std::string& iTag);
    // Runs the action and waits, up to `iRetry` times until it succeeds. Calls back on the worker thread.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   std::int32_t iRetry, const std::string& iTag);
    static Task<bool> RunTaskUntilAsync(TaskWaitingCheck iWaitCheck, const std::string& iTag);

private:
    static void LogCompleted(std::string_view tag, std::string_view result);
};

}  // namespace rail
