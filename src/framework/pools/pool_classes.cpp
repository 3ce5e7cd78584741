/*
 * Registers the pool interface and the pool manager with the class registry, under the names given
 * as strings.
 */
#include "framework/pools/pool_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "framework/pools/pool_manager.h"

namespace rail {

void DescribePools(ClassRegistry& classes) {
    classes.Include(DescribeData);  // for the managers' base class
    // The strings are independent of the C++ identifiers, so renaming a member in the code doesn't
    // rename its entry here.
    classes.Add<IPool>("IPool")
        .Property("Name", &IPool::Name)
        .Property("Count", &IPool::Count)
        .Property("TotalCount", &IPool::TotalCount)
        .Method("Clear", &IPool::Clear);
    classes.Add<PoolManager, ManagerBase>("PoolManager")
        .Property("Pools", &PoolManager::Pools)
        .Method("AddPool", &PoolManager::AddPool)
        .Method("GCCollect", &PoolManager::GCCollect);
}

}  // namespace rail
