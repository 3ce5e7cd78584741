#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"

namespace rail {

// A pool as the pool manager knows it.
class IPool : public Object {
public:
    std::string Name() const;                     // its class with what it keeps
    virtual std::int32_t Count() const = 0;       // idle ones
    virtual std::int32_t TotalCount() const = 0;  // those that it has made
    virtual void Clear() = 0;                     // lets the idle ones go

protected:
    // Each pool does so when it is made; the bus must have a "PoolManager" by then.
    void Register();
};

// Knows the pools of ids and of types by name. They outlast scene changes.
class PoolManager : public ManagerBase {
public:
    static constexpr float COLLECT_TIME = 180;  // seconds between collections

    const std::map<std::string, Ref<IPool>>& Pools() const { return _pools; }
    void AddPool(IPool& pool);  // of two with one name only the first is known
    void Clear() override {}
    // Gives the system back what memory is free: not sooner after the last time, unless at once.
    void GCCollect(bool immidiaty);

private:
    std::map<std::string, Ref<IPool>> _pools;
    double _lastGCCollect = 0;  // in real time since the start
};

}  // namespace rail
