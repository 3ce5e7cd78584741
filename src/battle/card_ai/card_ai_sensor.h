#pragma once

#include <cstdint>

#include "battle/card_ai/card_ai_script.h"
#include "data/framework/product.h"

namespace rail {
class CardAISensorCA;
}

namespace rail::battle {

// Runs a logic script for the card AI every few steps of a fight.
class CardAISensor final : public ProductOf<CardAISensorCA> {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    void Excute();  // once per step

private:
    std::int32_t _intervalIndex = 0;  // steps until the next run
    CardAIScript _script;
};

}  // namespace rail::battle
