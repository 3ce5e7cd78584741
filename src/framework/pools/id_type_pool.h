#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <mutex>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "base/object/shared.h"
#include "core/util/one_instance.h"
#include "framework/pools/pool_manager.h"

namespace rail {

class PoolBase;

// A pooled object that gets a new id on each reuse, so a holder that saved the id can detect that it was recycled.
class IdType : public Object {
public:
    void Put();  // returns it to its pool, unless it is already there
    bool IsDestroy(std::int32_t curId) const { return curId != Id || IsInPool; }

    virtual void OnInit() {}   // called when taken from the pool
    virtual void OnClear() {}  // called when returned

    std::int32_t Id = 0;  // unique across all pools
    bool IsInPool = false;
    Ref<PoolBase> Pool;  // the pool that created it

protected:
    IdType() = default;
};

// A LIFO pool of `IdType` objects.
class PoolBase : public IPool {
public:
    template <std::derived_from<IdType> T>
    Shared<T> Get() {
        const Shared<IdType> taken = _pool.empty() ? Adopt(MakeShared<T>()) : TakeIdle();
        T* typed = dynamic_cast<T*>(taken.Get());
        if (typed == nullptr) throw InvalidCastException(Name() + " holds an object of another class");
        Activate(*typed);
        return Shared<T>(typed);
    }
    void Put2(IdType& it);

    std::int32_t Count() const override { return static_cast<std::int32_t>(_pool.size()); }
    std::int32_t TotalCount() const override { return _counter; }
    void Clear() override { std::exchange(_pool, {}); }

private:
    Shared<IdType> Adopt(Shared<IdType> made);
    Shared<IdType> TakeIdle();
    static void Activate(IdType& it);

    static inline std::atomic<std::int32_t> _idCounter = 0;  // shared by all pools

    std::vector<Shared<IdType>> _pool;
    std::int32_t _counter = 0;
};

// One pool per class, created on first use.
template <class T>
class IdTypePool final : public PoolBase {
public:
    IdTypePool() { Register(); }

    static Shared<T> Get() { return Instance().Get<T>(); }
    static void Put(T& t) { Instance().Put2(t); }

private:
    static PoolBase& Instance() { return OneInstance<IdTypePool>::Get(); }
};

// A separate, thread-safe pool. It must first be used on the main thread.
template <class T>
class SynchronizedIdTypePool {
public:
    static Shared<T> Get() {
        const std::lock_guard guard(_lock);
        return Instance().Get<T>();
    }
    static void Put(T& t) {
        const std::lock_guard guard(_lock);
        Instance().Put2(t);
    }

private:
    struct Own {
        IdTypePool<T> pool;
    };
    static PoolBase& Instance() { return OneInstance<Own>::Get().pool; }

    static inline std::recursive_mutex _lock;  // `OnInit` and `OnClear` may use the pool
};

}  // namespace rail
