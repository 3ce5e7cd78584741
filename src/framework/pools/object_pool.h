#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "engine/log/log.h"
#include "framework/pools/pool_queue.h"

namespace rail {

// A record with a `PoolId` field, which is -1 until it first leaves the pool.
template <class T>
concept PooledRecord = std::default_initializable<T> && requires(T& record) {
    record.Clear();
    { record.PoolId } -> std::same_as<std::int64_t&>;
};

// A preallocated FIFO pool with one static instance per class. Records are cleared both when taken and when returned.
// The caller owns a record until it is returned.
template <PooledRecord T, class Lock>
class BasicObjectPool {
    static constexpr bool isForThreads = !std::is_same_v<Lock, NoLock>;

public:
    static constexpr std::int32_t DefaultCapacity = isForThreads ? 10 : 999;

    // Only the first call counts. The warning line is a fraction of the capacity; a capacity of -1 means the default.
    static void Generate(std::int32_t iCapacity, bool iAutoFill, float iWarningLine, bool iAllowOverflow) {
        if (_queue.isInitialized) return;
        _queue.capacity = iCapacity == -1 ? DefaultCapacity : iCapacity;
        _queue.autoFill = iAutoFill;
        _queue.warningLine = static_cast<std::int32_t>(
            std::ceil(std::clamp(iWarningLine, 0.1f, 1.0f) * static_cast<float>(_queue.capacity)));
        _queue.allowOverflow = iAllowOverflow;
        const std::int32_t missing = _queue.capacity - _queue.Count();
        _queue.Fill(missing);
        _queue.isInitialized = missing > 0;
    }

    // If the pool is empty, logs that and returns a new record without an id.
    static std::unique_ptr<T> Pop(const std::function<void(T&)>& iOnPopped = {}) {
        if (!isForThreads && !_queue.isInitialized) {
            engine::Log::Error(_queue.Describe("ObjectPool::Pop():The pool had not been initialized!({0})"));
            return nullptr;
        }
        std::unique_ptr<T> element = _queue.Take(iOnPopped);
        if (element == nullptr) {
            const std::string message = _queue.Describe(
                isForThreads ? "ThreadPool::Pop():There is no element({0} Capacity:{1}/{2}) left in the pool!"
                             : "ObjectPool::Pop():There is no element({0} Capacity:{1}/{2}) left in the pool!");
            if (_queue.autoFill) {
                engine::Log::Warning(message);
            } else {
                engine::Log::Error(message);
            }
            return std::make_unique<T>();
        }
        if (_queue.autoFill) _queue.Fill(_queue.warningLine - _queue.Count());
        if (element->PoolId == -1) element->PoolId = _queue.nextId++;
        return element;
    }

    // Returns false if the pool is uninitialized or full.
    static bool Recycle(std::unique_ptr<T> iElement) {
        if (iElement == nullptr) return false;
        if (!_queue.isInitialized) {
            if (!isForThreads)
                engine::Log::Error(_queue.Describe("ObjectPool::Recycle():The pool had not been initialized!({0})"));
            return false;
        }
        if (!_queue.allowOverflow && Full()) {
            engine::Log::Error(_queue.Describe(
                isForThreads
                    ? "ThreadPool::Recycle():The pool({0}) queue had been overflow!(Capacity:{1}/{2} AllowOverflow:{3})"
                    : "ObjectPool::Recycle():The pool queue({0}) had been overflow!(Capacity:{1}/{2} "
                      "AllowOverflow:{3})"));
            return false;
        }
        iElement->Clear();
        _queue.idle.Enqueue(std::move(iElement));
        return true;
    }

    static void Clear() { ConcurrentQueueEx::Clear(&_queue.idle); }

    static bool Initialized() { return _queue.isInitialized; }
    static std::int32_t Capacity() { return _queue.capacity; }
    static std::int32_t WarningLine() { return _queue.warningLine; }
    static bool Full() { return _queue.Full(); }
    static bool Overflow() { return _queue.Count() > _queue.capacity; }

private:
    static inline PoolQueue<T, Lock> _queue{.capacity = DefaultCapacity};
};

template <class T>
using ObjectPool = BasicObjectPool<T, NoLock>;
// Thread-safe after `Generate`.
template <class T>
using ThreadPool = BasicObjectPool<T, std::mutex>;

}  // namespace rail
