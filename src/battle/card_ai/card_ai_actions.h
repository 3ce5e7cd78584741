#pragma once

#include <cstdint>

#include "battle/card_ai/card_ai_script.h"
#include "data/framework/product.h"

namespace rail {
class CardAIActionBaseCA;
class CardAIActionUseCardCA;
}  // namespace rail

namespace rail::battle {

class Card;
class CardAICore;
struct PlayerInput;

// Something that the card AI can do. It acts like a player: by queueing an operation on its team.
class CardAIActionBase : public ProductOf<CardAIActionBaseCA> {
public:
    static CardAIActionBase& Produce(std::int32_t id);

    void InitParams() override;

    // Returns false when it can't be carried out yet; the core then tries again in its next update.
    virtual bool Excute(CardAICore& /*core*/) { return true; }
    virtual bool PlaysCard() const { return false; }

    std::int32_t weight = 0;  // in the current update; -1 when it isn't available
    std::int32_t value = 0;   // `param` of the replacement action that it was made from
    Card* card = nullptr;     // null for a common action
};

class CardAIActionDiscardBtn final : public CardAIActionBase {
public:
    bool Excute(CardAICore& core) override;
};

// Plays its card at the owner's current target, or at the point that its script chooses.
class CardAIActionUseCard final : public ProductOf<CardAIActionUseCardCA, CardAIActionBase> {
public:
    void RecyclePrivate() override;

    bool Excute(CardAICore& core) override;
    bool PlaysCard() const override { return true; }

private:
    void ChooseTargetPoint(CardAICore& core);
    PlayerInput AimAt(float x, float z) const;

    CardAIScript _findTarget;
};

}  // namespace rail::battle
