/*
 * Moves pooled objects through their cycle: Put2 clears an object and stores it, TakeIdle removes
 * the newest one, and Activate gives it a fresh id before OnInit runs.
 */
#include "framework/pools/id_type_pool.h"

#include "base/registry/type_name.h"
#include "engine/log/log.h"

namespace rail {

void IdType::Put() {
    if (!IsInPool && Pool) Pool->Put2(*this);
}

void PoolBase::Put2(IdType& it) {
    if (it.IsInPool) {
        engine::Log::Error("类型对象池,重复放入对象：" + ReadableTypeName(typeid(it).name()));
        return;
    }
    it.OnClear();
    it.IsInPool = true;
    _pool.emplace_back(&it);
}

Shared<IdType> PoolBase::Adopt(Shared<IdType> made) {
    made->Pool = *this;
    ++_counter;
    return made;
}

Shared<IdType> PoolBase::TakeIdle() {
    Shared<IdType> taken = std::move(_pool.back());
    _pool.pop_back();
    return taken;
}

void PoolBase::Activate(IdType& it) {
    // Counting starts at 1, which differs from the 0 of an object not yet activated.
    it.Id = ++_idCounter;
    it.IsInPool = false;
    it.OnInit();
}

}  // namespace rail
