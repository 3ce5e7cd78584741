#pragma once

#include <cstdint>

#include "battle/cards/card.h"

namespace rail {
class CardChargeCA;
class CardNoActionCA;
class CardRandomActionCA;
}  // namespace rail

namespace rail::battle {

// A card that charge buffs turn into the next card of a chain.
class CardCharge final : public ProductOf<CardChargeCA, Card> {
public:
    CardCharge* AsCharge() override { return this; }
    bool IsChargeable() const;
    std::int32_t chargeTotal() const;
    std::int32_t currentCharge() const;  // its place in the chain, from 0
};

// A card that starts no unit action. Its targeting is in its own record.
class CardNoAction final : public ProductOf<CardNoActionCA, Card> {
private:
    CardTargeting ReadTargeting() const override;
};

// A card that draws one of several actions by weight for each use. It aims like the first of them.
class CardRandomAction final : public ProductOf<CardRandomActionCA, Card> {
private:
    std::int32_t ChooseActionId() override;
    CardTargeting ReadTargeting() const override;
};

}  // namespace rail::battle
