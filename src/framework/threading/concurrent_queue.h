#pragma once

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <utility>

namespace rail {

struct NoLock {
    void lock() {}
    void unlock() {}
};

template <class T, class Lock = std::mutex>
class ConcurrentQueue {
public:
    void Enqueue(T item) {
        const std::lock_guard guard(_lock);
        _items.push_back(std::move(item));
    }
    std::optional<T> TryDequeue() {
        const std::lock_guard guard(_lock);
        if (_items.empty()) return std::nullopt;
        std::optional<T> item(std::move(_items.front()));
        _items.pop_front();
        return item;
    }
    std::int32_t Count() const {
        const std::lock_guard guard(_lock);
        return static_cast<std::int32_t>(_items.size());
    }

private:
    mutable Lock _lock;
    std::deque<T> _items;
};

// Empties a collection that other threads may use at the same time. Ignores null.
struct ConcurrentQueueEx {
    template <class T, class Lock>
    static void Clear(ConcurrentQueue<T, Lock>* iQueue) {
        while (iQueue != nullptr && iQueue->TryDequeue()) {
        }
    }
};
using ConcurrentBagEx = ConcurrentQueueEx;  // a bag is a queue whose order doesn't matter

}  // namespace rail
