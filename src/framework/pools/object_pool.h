#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string_view>

#include "engine/log/log.h"
#include "framework/pools/pool_reports.h"
#include "framework/threading/concurrent_queue.h"

namespace rail {

// A record whose field `PoolId` names it in its pool: -1 until it is handed out for the first time.
template <class T>
concept PooledRecord = std::default_initializable<T> && requires(T& record) {
    record.Clear();
    { record.PoolId } -> std::same_as<std::int64_t&>;
};

// The idle records of one class, made ahead of time: first in, first out, and cleared when they come and when
// they go. There is one pool for each class. Who takes a record out owns it until it comes back.
template <PooledRecord T, class Lock>
class BasicObjectPool {
    static constexpr bool isForThreads = !std::is_same_v<Lock, NoLock>;

public:
    static constexpr std::int32_t DefaultCapacity = isForThreads ? 10 : 999;

    // Once. The warning line is a share of the capacity, which is the default one for -1.
    static void Generate(std::int32_t iCapacity, bool iAutoFill, float iWarningLine, bool iAllowOverflow) {
        if (_isInitialized) return;
        _capacity = iCapacity == -1 ? DefaultCapacity : iCapacity;
        _autoFill = iAutoFill;
        _warningLine =
            static_cast<std::int32_t>(std::ceil(std::clamp(iWarningLine, 0.1f, 1.0f) * static_cast<float>(_capacity)));
        _allowOverflow = iAllowOverflow;
        _isInitialized = AutoFill(_capacity);
    }

    // An empty pool gives a new record, which has no id, and a line in the log.
    static std::unique_ptr<T> Pop(const std::function<void(T&)>& iOnPopped = {}) {
        if (!isForThreads && !_isInitialized) {
            engine::Log::Error(Describe("ObjectPool::Pop():The pool had not been initialized!({0})"));
            return nullptr;
        }
        auto taken = _elements.TryDequeue();
        if (!taken) {
            const std::string message = Describe(
                isForThreads ? "ThreadPool::Pop():There is no element({0} Capacity:{1}/{2}) left in the pool!"
                             : "ObjectPool::Pop():There is no element({0} Capacity:{1}/{2}) left in the pool!");
            if (_autoFill) {
                engine::Log::Warning(message);
            } else {
                engine::Log::Error(message);
            }
            return std::make_unique<T>();
        }
        std::unique_ptr<T> element = std::move(*taken);
        element->Clear();
        if (iOnPopped) iOnPopped(*element);
        if (_autoFill && _elements.Count() < _warningLine) AutoFill(_warningLine);
        if (element->PoolId == -1) element->PoolId = _guidCount++;
        return element;
    }

    // False when the pool isn't generated or is full.
    static bool Recycle(std::unique_ptr<T> iElement) {
        if (iElement == nullptr) return false;
        if (!_isInitialized) {
            if (!isForThreads)
                engine::Log::Error(Describe("ObjectPool::Recycle():The pool had not been initialized!({0})"));
            return false;
        }
        if (!_allowOverflow && Full()) {
            engine::Log::Error(Describe(
                isForThreads
                    ? "ThreadPool::Recycle():The pool({0}) queue had been overflow!(Capacity:{1}/{2} AllowOverflow:{3})"
                    : "ObjectPool::Recycle():The pool queue({0}) had been overflow!(Capacity:{1}/{2} "
                      "AllowOverflow:{3})"));
            return false;
        }
        iElement->Clear();
        _elements.Enqueue(std::move(iElement));
        return true;
    }

    static void Clear() { _elements.Clear(); }

    static bool Initialized() { return _isInitialized; }
    static std::int32_t Capacity() { return _capacity; }
    static std::int32_t WarningLine() { return _warningLine; }
    static bool Full() { return _elements.Count() >= _capacity; }
    static bool Overflow() { return _elements.Count() > _capacity; }

private:
    static bool AutoFill(std::int32_t count) {
        const std::int32_t missing = count - _elements.Count();
        for (std::int32_t i = 0; i < missing && (_allowOverflow || !Full()); ++i)
            _elements.Enqueue(std::make_unique<T>());
        return missing > 0;
    }
    static std::string Describe(std::string_view pattern) {
        return DescribePool(pattern, typeid(T), _elements.Count(), _capacity, _allowOverflow);
    }

    static inline ConcurrentQueue<std::unique_ptr<T>, Lock> _elements;
    static inline std::atomic<std::int64_t> _guidCount = 0;
    static inline std::int32_t _capacity = DefaultCapacity;
    static inline std::int32_t _warningLine = 10;
    static inline bool _autoFill = false;
    static inline bool _allowOverflow = false;
    static inline bool _isInitialized = false;
};

template <class T>
using ObjectPool = BasicObjectPool<T, NoLock>;
// For several threads, once it is generated.
template <class T>
using ThreadPool = BasicObjectPool<T, std::mutex>;

}  // namespace rail
