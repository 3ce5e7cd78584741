#include "framework/threading/utils_task.h"

#include <chrono>
#include <thread>

#include "base/text/number_text.h"
#include "engine/log/log.h"

namespace rail {

using engine::Log;

namespace {

constexpr std::chrono::milliseconds pause{100};

void WaitWhile(const UtilsTask::TaskWaitingCheck& waits) {
    while (waits()) std::this_thread::sleep_for(pause);
}

std::string ResultText(std::string_view tag, std::string_view result) {
    return tag.empty() ? Format("(Result:{0})", result) : Format("(Tag:{0} - {1})", tag, result);
}

std::string TagText(std::string_view tag) { return tag.empty() ? "" : Format("(Tag:{0})", tag); }

}  // namespace

void UtilsTask::LogCompleted(std::string_view tag, std::string_view result) {
    Log::Info("UtilsTask::RunTaskAsync():Completed!" + ResultText(tag, result));
}

Task<bool> UtilsTask::RunTaskAsync(TaskAction iAction, const std::string& iTag) {
    return Task<bool>::Run(std::move(iAction), [iTag](bool succeeded) {
        const std::string result = ResultText(iTag, ToText(succeeded));
        if (succeeded) return Log::Info("UtilsTask::RunTaskAsync():Succeeded!" + result);
        Log::Error("UtilsTask::RunTaskAsync():Failed!" + result);
    });
}

Task<bool> UtilsTask::RunTaskAsync(TaskAction iAction, TaskCompleted iOnCompleted, const std::string& iTag) {
    return Task<bool>::Run(std::move(iAction), [iTag, call = std::move(iOnCompleted)](bool succeeded) {
        if (call) call(succeeded);
        const std::string result = ResultText(iTag, ToText(succeeded));
        if (succeeded) return Log::Info("UtilsTask::RunTaskAsync():Succeeded!" + result);
        Log::Error("UtilsTask::RunTaskAsync():Completed!" + result);
    });
}

Task<bool> UtilsTask::RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, const std::string& iTag) {
    return Task<bool>::Run(
        [act = std::move(iAction), waits = std::move(iWaitCheck)] {
            const bool succeeded = act();
            WaitWhile(waits);
            return succeeded;
        },
        [iTag](bool) { Log::Info("UtilsTask::RunTaskAsync():Completed!" + TagText(iTag)); });
}

Task<bool> UtilsTask::RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   const std::string& iTag) {
    return Task<bool>::Run(
        [act = std::move(iAction), waits = std::move(iWaitCheck)] {
            WaitWhile(waits);
            return act();
        },
        [iTag, call = std::move(iOnCompleted)](bool succeeded) {
            if (call) call(succeeded);
            LogCompleted(iTag, ToText(succeeded));
        });
}

Task<bool> UtilsTask::RunTaskAsync(TaskAction iAction, TaskWaitingCheck iWaitCheck, TaskCompleted iOnCompleted,
                                   std::int32_t iRetry, const std::string& iTag) {
    const auto left = std::make_shared<std::int32_t>(iRetry);
    return Task<bool>::Run(
        [left, act = std::move(iAction), waits = std::move(iWaitCheck), call = std::move(iOnCompleted)] {
            bool succeeded = false;
            while (*left > 0) {
                succeeded = act();
                WaitWhile(waits);
                if (succeeded) break;
                --*left;
            }
            call(succeeded);
            return succeeded;
        },
        [left, iRetry, iTag](bool succeeded) {
            Log::Info(Format("UtilsTask::RunTaskAsync():Completed!{0} Succeeded:{1} Retry:{2}/{3}", TagText(iTag),
                             succeeded, *left, iRetry));
        });
}

Task<bool> UtilsTask::RunTaskUntilAsync(TaskWaitingCheck iWaitCheck, const std::string& iTag) {
    return Task<bool>::Run(
        [waits = std::move(iWaitCheck)] {
            WaitWhile(waits);
            return true;
        },
        [iTag](bool) { Log::Info("UtilsTask::RunTaskUntilAsync():Completed!" + TagText(iTag)); });
}

}  // namespace rail
