#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "framework/pools/pool_queue.h"

namespace rail {

// The interface of pooled entities.
class IPoolElement {
public:
    virtual ~IPoolElement() = default;

    std::int64_t PoolEntityId() const { return _poolEntityId; }  // -1 if unassigned
    void SetPoolEntityId(std::int64_t iId) { _poolEntityId = iId; }
    virtual void Clear() = 0;  // resets it for reuse

private:
    std::int64_t _poolEntityId = -1;
};

// A FIFO pool with one static instance per class, optionally topped up when it runs low. The caller owns an entity
// until it is returned.
template <class T, class Lock>
class BasicEntitiesPool {
    static constexpr bool isForThreads = !std::is_same_v<Lock, NoLock>;

public:
    static constexpr std::int32_t DefaultCapacity = 999;

    // Later calls only resize and refill; the first call's fill settings stay. A capacity of -1 means the default.
    static void Generate(std::int32_t iCapacity, bool iAutoFill, float iWarningLine, float iFillCount) {
        if (Full()) return;
        _queue.capacity = iCapacity == -1 ? DefaultCapacity : iCapacity;
        if (!_queue.isInitialized) {
            const auto share = [](float part, float least, float most) {
                return static_cast<std::int32_t>(
                    std::floor(std::clamp(part, least, most) * static_cast<float>(_queue.capacity)));
            };
            _queue.autoFill = iAutoFill;
            _queue.warningLine = share(iWarningLine, 0.1f, 1.0f);
            _fillCount = std::max(share(iFillCount, 0.05f, 0.2f), 1);
        }
        _queue.Fill(_queue.capacity - _queue.Count());
        _queue.isInitialized = true;
    }

    // If the pool is empty and doesn't auto-fill, this throws; the thread-safe pool logs and returns null instead.
    static std::unique_ptr<T> Pop(const std::function<void(T&)>& iOnPoped = {}) {
        if (_queue.autoFill && _queue.Count() <= std::max(1, _queue.warningLine)) _queue.Fill(_fillCount);
        std::unique_ptr<T> entity = _queue.Take(iOnPoped);
        if (entity == nullptr) {
            const std::string message =
                _queue.Describe("ThreadSafePool::TryDequeue():Failed!({0} Capacity:{1}/{2}) left in pool!");
            if constexpr (!isForThreads) throw InvalidOperationException(message);
            engine::Log::Error(message);
            return nullptr;
        }
        if (entity->PoolEntityId() == -1) entity->SetPoolEntityId(_queue.nextId++);
        return entity;
    }

    // Returns an entity without clearing it. Logs an error and returns false if the pool is full.
    static bool Push(std::unique_ptr<T> iItem) {
        if (Full()) {
            engine::Log::Error(_queue.Describe(
                isForThreads ? "ThreadSafePool::Push():The pool queue({0}) had been overflow!(Capacity:{1}/{2})"
                             : "EntitiesPool::Push():The pool queue({0}) had been overflow!(Capacity:{1}/{2})"));
            return false;
        }
        _queue.idle.Enqueue(std::move(iItem));
        return true;
    }

    // Clears an entity and returns it to the pool. Warns and returns false if the pool is full.
    static bool Recycle(std::unique_ptr<T> iItem) {
        if (iItem == nullptr) return false;
        if (Full()) {
            engine::Log::Warning(_queue.Describe(
                isForThreads ? "ThreadSafePool::Recycle():The pool queue({0}) had been overflow!(Capacity:{1}/{2})"
                             : "Pool::Recycle():The pool queue({0}) had been overflow!(Capacity:{1}/{2})"));
            return false;
        }
        iItem->Clear();
        _queue.idle.Enqueue(std::move(iItem));
        return true;
    }

    static void Clear() {
        while (const auto entity = _queue.idle.TryDequeue()) (*entity)->Clear();
        _queue.nextId = 0;
    }

    static std::int32_t Capacity() { return _queue.capacity; }
    static bool Full() { return _queue.Full(); }

private:
    static inline PoolQueue<T, Lock> _queue{.capacity = DefaultCapacity};
    static inline std::int32_t _fillCount = 1;
};

template <class T>
using EntitiesPool = BasicEntitiesPool<T, NoLock>;
// Thread-safe after `Generate`.
template <class T>
using ThreadSafePool = BasicEntitiesPool<T, std::mutex>;

}  // namespace rail
