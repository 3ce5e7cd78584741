#pragma once

#include <condition_variable>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <utility>

#include "engine/time/routine.h"

namespace rail {

// The completion state of a task. Any thread may wait on it.
class TaskState {
public:
    bool IsOver() const;
    // On the main thread this pumps the main queue, since the completion may be posted there.
    void Wait();
    void Finish(std::exception_ptr error = nullptr);
    void ThrowError() const {
        if (_error != nullptr) std::rethrow_exception(_error);
    }

private:
    mutable std::mutex _lock;
    std::condition_variable _isFinished;
    std::exception_ptr _error;
    bool _isOver = false;
};

// The future result of work on another thread. Copies share the state, and routines can await it.
template <class T>
class Task final : public engine::Awaitable {
public:
    // An already completed task.
    explicit Task(T value) : Task(std::make_shared<Content>(std::move(value))) { _content->Finish(); }

    bool IsOver() override { return _content->IsOver(); }
    const T& Get() const {  // blocks, and rethrows the work's exception
        _content->Wait();
        _content->ThrowError();
        return *_content->value;
    }

    // Runs `work` on the job pool. If called from the main thread, `complete` runs there too. The task is finished only
    // after `complete`.
    static Task Run(std::function<T()> work, std::function<void(const T& value)> complete);

private:
    struct Content : TaskState {
        Content() = default;
        explicit Content(T given) : value(std::move(given)) {}
        std::optional<T> value;
    };

    explicit Task(std::shared_ptr<Content> content) : _content(std::move(content)) {}

    std::shared_ptr<Content> _content;
};

namespace task {

// Runs `work` on another thread, then `complete` on the main thread if called from there.
void RunThenReturn(std::function<void()> work, std::function<void()> complete);

}  // namespace task

template <class T>
Task<T> Task<T>::Run(std::function<T()> work, std::function<void(const T& value)> complete) {
    const auto content = std::make_shared<Content>();
    const auto error = std::make_shared<std::exception_ptr>();
    const auto guarded = [error](const auto& call) {
        try {
            if (*error == nullptr) call();
        } catch (...) {
            *error = std::current_exception();
        }
    };
    task::RunThenReturn([=] { guarded([&] { content->value = work(); }); },
                        [=] {
                            guarded([&] { complete(*content->value); });
                            content->Finish(*error);
                        });
    return Task(content);
}

}  // namespace rail
