#pragma once

#include <cstdint>
#include <vector>

#include "battle/buffs/i_buff_system.h"
#include "battle/cards/card_property.h"
#include "battle/view/held_product.h"

namespace rail::battle {

// A buff that only a card's view has, such as a tutorial's ban. It is a note rather than a running buff, whose
// start and end would raise the battle's events.
struct ViewBuff {
    static ViewBuff Of(BuffBase& buff);  // has no levels unless the buff is a lasting one

    std::int32_t id = -1;
    SpecialEffect effectType{};
    std::int32_t level = 0;
    std::int32_t levelMax = 0;
    std::int32_t duration = -1;  // in battle frames; -1 is for ever
    std::int32_t startFrame = 0;
};

// The screen's copy of a card, which stays as it was while the card itself moves on.
class ShownCard {
public:
    ShownCard() = default;
    explicit ShownCard(CardProperty& original);

    void SyncCost() const;  // takes over the original's offsets and lock, as long as that is in the hand
    void AddBuff(ViewBuff buff);
    void Dispel(std::int32_t buffId, std::int32_t levels);

    CardProperty* Get() const { return _copy.Get(); }  // null when empty
    CardProperty* FindOriginal() const;                // in the hand or the leader's slot
    bool Has(SpecialEffect effectType) const;          // on the view or on the original

private:
    HeldProduct<CardProperty> _copy;
    std::vector<ViewBuff> _buffs;
};

}  // namespace rail::battle
