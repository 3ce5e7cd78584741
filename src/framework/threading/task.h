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

// Whether a piece of work is over, for those who wait for it on any thread.
class TaskState {
public:
    bool IsOver() const;
    // On the main thread this runs what other threads post there: the completion may be among it.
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

// What work on another thread will answer. Copies stand for the same work; routines may await them.
template <class T>
class Task final : public engine::Awaitable {
public:
    // Work that is done already.
    explicit Task(T value) : Task(std::make_shared<Content>(std::move(value))) { _content->Finish(); }

    bool IsOver() override { return _content->IsOver(); }
    const T& Get() const {  // waits for it, and throws what the work threw
        _content->Wait();
        _content->ThrowError();
        return *_content->value;
    }

    // Does the work on a thread of the engine's. `complete` follows on the main thread if that is where the work
    // was ordered, and only then the task is over.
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

// `work` on another thread, then `complete` where the work was ordered.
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
