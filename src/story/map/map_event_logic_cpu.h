#pragma once

#include "script/logic/logic_cpu.h"

namespace rail::story {

// The CPU of logic rows that are applied as products. Their scripts can apply a row of any table: the script pauses
// until the product answers, and continues with the answer in its register.
class MapEventLogicCpu final : public logic::LogicCpu {
public:
    void setVM(gs::GSVirtualMachine* machine) override;
    void CopyFlags();  // sets the script's variables to the session flags whose names start with "$"

protected:
    Value ApplySpecificFactoryProduction(CABase& record, const Value& extra) override;
};

}  // namespace rail::story
