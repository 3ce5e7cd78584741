#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/product.h"

namespace rail {
class GuildanceCA;
}

namespace rail::story {

class ConditionBase;
class GuildanceManager;
class OrderBase;

// One step of a battle's tutorial. It waits until all its conditions hold, then runs its orders one after another, at
// most one per fixed step and also while the battle is paused. After the last one it recycles itself.
class Guildance : public ProductOf<GuildanceCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;

    // Checks all conditions but `condition`, which has just reported or is null, and starts the orders if they hold.
    // Without an order list in the record it never starts; with an empty one it completes.
    void UpgradeState(const ConditionBase* condition);
    void CreateOrder();  // the current one; completes the guidance if there is none left
    void Update();

    bool bGoing() const { return _bGoing; }  // its conditions are being checked, or have held
    std::size_t curOrderIndex() const { return _curOrderIndex; }
    OrderBase* curOrder() const;
    bool IsStartingOrder() const;

private:
    bool DoOthersHold(const ConditionBase* reporter) const;
    void RecycleConditions();

    Ref<GuildanceManager> _guildanceManager;
    std::vector<Ref<ConditionBase>> _conditions;
    Ref<OrderBase> _curOrder;  // not owned: orders live until the scene ends
    std::size_t _curOrderIndex = 0;
    std::int64_t _createdInUpdate = 0;  // see `GuildanceManager::updateCount`
    bool _bGoing = false;
};

}  // namespace rail::story
