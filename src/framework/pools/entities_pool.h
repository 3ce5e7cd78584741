#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <typeinfo>

#include "framework/pools/pool_reports.h"

namespace rail {

// What a pool asks of its entities.
class IPoolElement {
public:
    virtual ~IPoolElement() = default;

    std::int64_t PoolEntityId() const { return _poolEntityId; }  // -1 for none
    void SetPoolEntityId(std::int64_t iId) { _poolEntityId = iId; }
    virtual void Clear() = 0;  // for the next use

private:
    std::int64_t _poolEntityId = -1;
};

struct NoLock {
    void lock() {}
    void unlock() {}
};

// The idle entities of one class: first in, first out, filled up a little whenever few are left. There is
// one pool for each class. Who takes an entity out owns it until it comes back.
template <class T, class Lock>
class BasicEntitiesPool {
public:
    static constexpr std::int32_t DefaultCapacity = 999;

    // Later calls only resize and fill; what the first one says of filling stays. -1 is the default capacity.
    static void Generate(std::int32_t iCapacity, bool iAutoFill, float iWarningLine, float iFillCount) {
        const std::lock_guard guard(_pool.lock);
        if (IsFull()) return;
        _pool.capacity = iCapacity == -1 ? DefaultCapacity : iCapacity;
        if (!_pool.isInitialized) {
            const auto share = [](float part, float least, float most) {
                return static_cast<std::int32_t>(
                    std::floor(std::clamp(part, least, most) * static_cast<float>(_pool.capacity)));
            };
            _pool.autoFill = iAutoFill;
            _pool.warningLine = share(iWarningLine, 0.1f, 1.0f);
            _pool.fillCount = std::max(share(iFillCount, 0.05f, 0.2f), 1);
        }
        AutoFill(_pool.capacity - Count());
        _pool.isInitialized = true;
    }

    // Null, and an error line, when the pool is empty and doesn't fill itself.
    static std::unique_ptr<T> Pop(const std::function<void(T&)>& iOnPoped = {}) {
        std::unique_ptr<T> entity;
        {
            const std::lock_guard guard(_pool.lock);
            if (_pool.autoFill && Count() <= std::max(1, _pool.warningLine)) AutoFill(_pool.fillCount);
            if (_pool.elements.empty()) {
                ReportEmptyPool(typeid(T), 0, _pool.capacity);
                return nullptr;
            }
            entity = std::move(_pool.elements.front());
            _pool.elements.pop_front();
        }
        entity->Clear();
        if (iOnPoped) iOnPoped(*entity);
        if (entity->PoolEntityId() == -1) {
            const std::lock_guard guard(_pool.lock);
            entity->SetPoolEntityId(_pool.idCounter++);
        }
        return entity;
    }

    // Clears it and takes it back; false, and a warning, when the pool is full.
    static bool Recycle(std::unique_ptr<T> iItem) {
        if (iItem == nullptr) return false;
        const std::lock_guard guard(_pool.lock);
        if (IsFull()) {
            ReportFullPool(typeid(T), Count(), _pool.capacity);
            return false;
        }
        iItem->Clear();
        _pool.elements.push_back(std::move(iItem));
        return true;
    }

    static void Clear() {
        const std::lock_guard guard(_pool.lock);
        _pool.elements.clear();
        _pool.idCounter = 0;
    }

    static std::int32_t Capacity() { return _pool.capacity; }
    static bool Full() {
        const std::lock_guard guard(_pool.lock);
        return IsFull();
    }

private:
    struct Pool {
        Lock lock;
        std::deque<std::unique_ptr<T>> elements;
        std::int32_t capacity = DefaultCapacity;
        std::int32_t warningLine = 10;
        std::int32_t fillCount = 1;
        std::int64_t idCounter = 0;
        bool autoFill = false;
        bool isInitialized = false;
    };

    static std::int32_t Count() { return static_cast<std::int32_t>(_pool.elements.size()); }
    static bool IsFull() { return Count() >= _pool.capacity; }
    static void AutoFill(std::int32_t count) {
        for (; count > 0 && !IsFull(); --count) _pool.elements.push_back(std::make_unique<T>());
    }

    static inline Pool _pool;
};

template <class T>
using EntitiesPool = BasicEntitiesPool<T, NoLock>;
// For several threads.
template <class T>
using ThreadSafePool = BasicEntitiesPool<T, std::mutex>;

}  // namespace rail
