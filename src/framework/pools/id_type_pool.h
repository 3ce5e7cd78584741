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

// An object from a pool. Each time it is handed out it gets a new id, so whoever remembers it with its id can
// ask whether it still is what they knew.
class IdType : public Object {
public:
    void Put();  // back into its pool; nothing when it is there
    bool IsDestroy(std::int32_t curId) const { return curId != Id || IsInPool; }

    virtual void OnInit() {}   // when it is handed out
    virtual void OnClear() {}  // when it comes back

    std::int32_t Id = 0;  // no other of any pool has it
    bool IsInPool = false;
    Ref<PoolBase> Pool;  // the one that made it

protected:
    IdType() = default;
};

// Keeps what came back on a stack: the last one is the first to go out again.
class PoolBase : public IPool {
public:
    template <std::derived_from<IdType> T>
    Shared<T> Get() {
        const Shared<IdType> taken = _pool.empty() ? Adopt(MakeShared<T>()) : TakeIdle();
        T* typed = dynamic_cast<T*>(taken.Get());
        if (typed == nullptr) throw InvalidCastException(Name() + " holds an object of another class");
        HandOut(*typed);
        return Shared<T>(typed);
    }
    void Put2(IdType& it);

    std::int32_t Count() const override { return static_cast<std::int32_t>(_pool.size()); }
    std::int32_t TotalCount() const override { return _counter; }
    void Clear() override { std::exchange(_pool, {}); }

private:
    Shared<IdType> Adopt(Shared<IdType> made);
    Shared<IdType> TakeIdle();
    static void HandOut(IdType& it);

    static inline std::atomic<std::int32_t> _idCounter = 0;  // of all pools

    std::vector<Shared<IdType>> _pool;
    std::int32_t _counter = 0;
};

// One pool for each class, made on first use.
template <class T>
class IdTypePool final : public PoolBase {
public:
    IdTypePool() { Register(); }

    static Shared<T> Get() { return Instance().Get<T>(); }
    static void Put(T& t) { Instance().Put2(t); }

private:
    static PoolBase& Instance() { return OneInstance<IdTypePool>::Get(); }
};

// The same for several threads, with objects of its own. The first use is the main thread's.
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
