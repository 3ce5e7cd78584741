#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/text/format.h"
#include "framework/threading/task.h"

namespace rail {

// Work for other threads that writes a line to the log when it is done, with the tag if it has one. What it throws
// comes out of the task's `Get`; then there is neither a call nor a line.
//
// Conditions are asked ten times a second while they say true, and the engine doesn't end before they say false.
class UtilsTask {
public:
    using TaskAction = std::function<bool()>;  // whether it succeeded
    using TaskCompleted = std::function<void(bool iSucceeded)>;
    using TaskWaitingCheck = std::function<bool()>;  // whether to wait on

    static Task<bool> RunTaskAsync(TaskAction iAction, const std::string& iTag);
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskCompleted iOnCompleted, const std::string& iTag);
    // For texts and numbers: `RunTaskAsync<std::string>(...)`.
    template <class T>
    static Task<T> RunTaskAsync(std::function<T()> iAction, const std::string& iTag,
                                std::function<void(const T& iValue)> iOnCompleted = {}) {
        return Task<T>::Run(std::move(iAction), [iTag, call = std::move(iOnCompleted)](const T& value) {
            if (call) call(value);
            LogCompleted(iTag, Format("{0}", value));
        });
    }

    // Acts, then waits.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, const std::string& iTag);
    // Waits, then acts.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   const std::string& iTag);
    // Acts and waits until it succeeds, at most `iRetry` times. Calls back on the other thread.
    static Task<bool> RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   std::int32_t iRetry, const std::string& iTag);
    static Task<bool> RunTaskUntilAsync(TaskWaitingCheck iWaitCheck, const std::string& iTag);

private:
    static void LogCompleted(std::string_view tag, std::string_view result);
};

}  // namespace rail
