/*
 * Keeps a by-name registry of pools, which add themselves through Register, and trims the heap at
 * intervals.
 */
#include "framework/pools/pool_manager.h"

#include <malloc.h>

#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"

namespace rail {

// During construction, typeid gives the class whose constructor is running, so Register must be
// called from the most derived one to get the full name.
std::string IPool::Name() const { return ReadableTypeName(typeid(*this).name()); }

void IPool::Register() {
    if (auto* manager = dynamic_cast<PoolManager*>(CBus::Instance().GetManager(PoolManager::busName)))
        manager->AddPool(*this);
}

void PoolManager::AddPool(IPool& pool) {
    HOT_PATCH(PoolManager, AddPool, pool);
    const std::string poolName = pool.Name();
    // Indexing inserts an empty reference for a new name, which is then filled in below.
    Ref<IPool>& known = _pools[poolName];
    if (known) {
        engine::Log::Error(Format("重复注册对象池:{0}", poolName));
        return;
    }
    known = pool;
}

void PoolManager::GCCollect(bool immidiaty) {
    HOT_PATCH(PoolManager, GCCollect, immidiaty);
    const double now = engine::Clock::Get().RealtimeSinceStartup();
    // After a collection at 100 s, a call at 250 s returns here, while one at 280 s goes through.
    if (!immidiaty && now - _lastGCCollect < COLLECT_TIME) return;
    ::malloc_trim(0);
    _lastGCCollect = now;
}

}  // namespace rail
