#include "battle/card_ai/card_ai_logic_cpu.h"

#include <memory>

#include "battle/card_ai/card_ai_logic_base.h"
#include "data/framework/factory_base.h"
#include "records/card_ai_logic_base_ca.h"

namespace rail::battle {

Value CardAILogicCPU::ApplySpecificFactoryProduction(CABase& record, const Value& extra) {
    if (dynamic_cast<CardAILogicBaseCA*>(&record) == nullptr) {
        return LogicCpu::ApplySpecificFactoryProduction(record, extra);
    }
    // Not the factory's: it would keep a node of every application until the battle ends.
    const std::unique_ptr<Product> node = FactoryBase::MakeProduct(record);
    node->SetUp(record);
    return node->OnApply({}, extra, {}, {}, {});
}

}  // namespace rail::battle
