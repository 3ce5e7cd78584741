#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "framework/threading/concurrent_queue.h"

namespace rail {

// Formats a pool's log message: {0} is the pooled type, {1} the idle count, {2} the capacity, {3} `allowOverflow`.
std::string DescribePool(std::string_view pattern, const std::type_info& type, std::int32_t count,
                         std::int32_t capacity, bool allowOverflow = false);

// The state that ObjectPool and EntitiesPool have in common: a FIFO queue of idle objects, limits and the id counter.
template <class T, class Lock>
struct PoolQueue {
    std::int32_t Count() const { return idle.Count(); }
    bool Full() const { return Count() >= capacity; }

    // Creates up to `count` objects.
    void Fill(std::int32_t count) {
        for (; count > 0 && (allowOverflow || !Full()); --count) idle.Enqueue(std::make_unique<T>());
    }
    // Clears the oldest idle object and passes it to the callback. Returns null if the queue is empty.
    std::unique_ptr<T> Take(const std::function<void(T&)>& onTaken) {
        auto taken = idle.TryDequeue();
        if (!taken) return nullptr;
        (*taken)->Clear();
        if (onTaken) onTaken(**taken);
        return std::move(*taken);
    }
    std::string Describe(std::string_view pattern) const {
        return DescribePool(pattern, typeid(T), Count(), capacity, allowOverflow);
    }

    std::int32_t capacity = 0;
    std::int32_t warningLine = 10;  // the idle count around which `autoFill` refills
    bool autoFill = false;
    bool allowOverflow = false;
    bool isInitialized = false;
    std::atomic<std::int64_t> nextId = 0;
    ConcurrentQueue<std::unique_ptr<T>, Lock> idle;
};

}  // namespace rail
