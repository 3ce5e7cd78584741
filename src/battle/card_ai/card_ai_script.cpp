/*
 * Asks the product handle for the script on each run, has the logic factory produce one if the
 * handle gives null, and executes it as root logic on the battle's card AI processor.
 */
#include "battle/card_ai/card_ai_script.h"

#include "battle/actions/record_reference.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "core/bus/cbus.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_cpu.h"

namespace rail::battle {

Value CardAIScript::Run(const FactoryOrder& logicId, const CABase& from, std::string_view column) {
    logic::LogicBase* script = _logic.Get();
    if (script == nullptr) {
        FactoryBase& factory = *CBus::Instance().GetFactory("LogicFactory");
        // Sets the handle and the local pointer together, so this same run goes on with the new
        // script.
        _logic = script = &ProduceReferenced<logic::LogicBase>(factory, logicId.id, from, column);
    }
    return script->ExecuteAsRootLogic(Peers().control->cardAILogicCPU());
}

void CardAIScript::Recycle() {
    if (logic::LogicBase* script = _logic.Get()) script->Recycle();
}

}  // namespace rail::battle
