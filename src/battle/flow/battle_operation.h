#pragma once

#include <cstdint>

#include "data/framework/factory_base.h"
#include "data/framework/product_use.h"

namespace rail::battle {

class CardProperty;

// A player's input in a team's queue, waiting for its battle frame.
class BattleOperation : public Product {
public:
    void InitParams() override;

    std::int32_t battleFrame = -1;
    std::int32_t cardIndex = -1;     // in the hand
    std::int32_t cardUniqueId = -1;  // the card that had this index when it was played; -1 to go by the index
    std::int64_t cardTargetXSN = 0;
    std::int64_t cardTargetZSN = 0;
    String targetUniqueId;
    bool isRefreshCard = false;
    std::int32_t getTeamCardIndex = -1;  // in the deck
    // The card that had this index when it was picked. If it is null or has left the deck, the index counts.
    ProductUse<CardProperty> pickedCard;
    std::int32_t teamNO = -1;
};

// Makes operations from two records that it builds itself; it has no table file.
class BattleOperationFactory : public FactoryBase {
public:
    BattleOperationFactory();
    void Init() override;

    using FactoryBase::Produce;
    // Takes no record id: 0 makes a `BattleOperation`, 1 a `BattleOperationCardView`.
    Product* Produce(std::int32_t id) override;
    BattleOperation& NewOperation();

    std::int32_t factoryID = 0;  // the id of its first record
};

}  // namespace rail::battle
