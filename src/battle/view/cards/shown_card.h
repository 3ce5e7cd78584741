#pragma once

#include <cstdint>

#include "battle/buffs/buff_carrier.h"
#include "battle/cards/card_property.h"
#include "battle/view/held_product.h"

namespace rail::battle {

// The screen's copy of a card. It keeps the state that the card had when it was copied, and has its own buffs.
class ShownCard {
public:
    ShownCard() = default;
    explicit ShownCard(CardProperty& original);

    void SyncCost() const;  // takes over the original's offsets and lock, as long as that is in the hand
    // Removes the buff levels that a "CardViewBuffDispelBuffById" names, and returns their number. Any other kind of
    // buff is logged.
    std::int32_t ApplyDispel(const BuffBase& buff) const;

    CardProperty* Get() const { return _copy.Get(); }  // null when empty
    CardProperty* FindOriginal() const;                // in the hand or the leader's slot
    bool Has(SpecialEffect effectType) const;          // the original's buffs don't count
    bool IsEnoughCost() const;                         // for the price that the copy shows, and for the real one

private:
    HeldProduct<CardProperty> _copy;
};

}  // namespace rail::battle
