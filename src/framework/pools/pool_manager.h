#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"

namespace rail {

// The pool manager's view of a pool.
class IPool : public Object {
public:
    std::string Name() const;                     // the pool's class, including the pooled type
    virtual std::int32_t Count() const = 0;       // idle objects
    virtual std::int32_t TotalCount() const = 0;  // objects created so far
    virtual void Clear() = 0;                     // frees the idle objects

protected:
    // Call from the constructor. The bus must already have a "PoolManager".
    void Register();
};

// The registry of id and type pools, by name. Pools survive scene changes.
class PoolManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "PoolManager";
    static constexpr float COLLECT_TIME = 180;  // seconds between collections

    const std::map<std::string, Ref<IPool>>& Pools() const { return _pools; }
    void AddPool(IPool& pool);  // logs and ignores a duplicate name
    void Clear() override {}
    // Returns free heap memory to the OS, at most once per `COLLECT_TIME` unless `immidiaty` is set.
    void GCCollect(bool immidiaty);

private:
    std::map<std::string, Ref<IPool>> _pools;
    double _lastGCCollect = 0;  // in real seconds since startup
};

}  // namespace rail
