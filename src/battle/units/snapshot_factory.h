#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "data/framework/factory_base.h"

namespace rail::battle {

class ActionData;
class Snapshot;

// Pools snapshots and action data. It reads no table: it makes its two records itself.
class SnapshotFactory : public FactoryBase {
public:
    static constexpr std::int32_t snapshotId = 10000;
    static constexpr std::int32_t actionDataId = 10001;

    using FactoryBase::FactoryBase;
    using FactoryBase::GetCA;
    using FactoryBase::Produce;

    void Init() override;
    void InitParams() override;
    void Clear() override;

    Snapshot& NewSnapshot();
    ActionData& NewActionData();
    // A copy of `source` with empty action data of its own, for a buff that no action causes. The caller recycles it.
    Snapshot& NewSnapshotOf(const Snapshot& source);

    // Takes 0 and 1, the two ids above, or those with the factory's head.
    Product* Produce(std::int32_t id) override;
    Product* CreateClass(std::int32_t id) override;
    CABase* GetCA(std::int32_t id, bool isRefresh = false) override;

    std::int32_t factoryID = 0;

private:
    void InitInternalCA();

    std::unique_ptr<CABase> _records[2];
    std::vector<Ref<Product>> _made;  // in this scene: the product list is off, being too slow for so many
};

}  // namespace rail::battle
