#pragma once

#include "script/logic/logic_cpu.h"

namespace rail::battle {

// The processor of a battle's logic scripts. It lets them apply rows of the card AI's logic table.
class CardAILogicCPU final : public logic::LogicCpu {
private:
    Value ApplySpecificFactoryProduction(CABase& record, const Value& extra) override;
};

}  // namespace rail::battle
