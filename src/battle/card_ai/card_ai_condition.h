#pragma once

#include <cstdint>

#include "data/framework/product.h"

namespace rail {
class CardAIConditionCA;
}

namespace rail::battle {

class CardAICore;

// A yes-or-no test of the card AI, nearly always about the core's current card, its owner or the core's team.
// The kinds are in card_ai_conditions.cpp.
class CardAICondition : public ProductOf<CardAIConditionCA> {
public:
    static CardAICondition& Produce(std::int32_t id);
    static CardAICondition* ProduceIfSet(std::int32_t id) { return id < 1 ? nullptr : &Produce(id); }

    bool Excute(CardAICore& core);  // inverted if the record says so
    // Replaces the record's threshold, in whole units. Kinds without one ignore it.
    virtual void SetValue(std::int32_t /*value*/) {}

private:
    virtual bool ExcutePrivate(CardAICore& /*core*/) { return true; }
};

}  // namespace rail::battle
