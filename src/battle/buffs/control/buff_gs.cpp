#include "battle/buffs/control/buff_gs.h"

#include "base/text/format.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/buff_gsca.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_cpu.h"

namespace rail::battle {

std::int32_t BuffGS::OnStart(BuffCarrier& target) {
    HOT_PATCH_UPPER(BuffGS, OnStart, target);
    BuffBase::OnStart(target);
    Peers().control->curGSBuff = this;
    const std::int32_t logicId = ca().logicId.id;
    if (logicId < 1) return branch::all;

    FactoryBase& factory = *_cbus->GetFactory("LogicFactory");
    auto* script = HasRow(factory, logicId) ? factory.Produce<logic::LogicBase>(logicId) : nullptr;
    if (script == nullptr) {
        ReportMistake(Format("logicId {0} is not a logic node", logicId));
        return branch::stop;
    }
    std::int32_t code = branch::stop;
    try {
        const Value result = script->ExecuteAsRootLogic(Peers().control->cardAILogicCPU());
        if (!result.IsInteger()) throw InvalidCastException("its result is not an integer");
        code = static_cast<std::int32_t>(result.Integer());
    } catch (const Exception& error) {
        ReportMistake(Format("logic {0} failed: {1}", logicId, error.what()));
    }
    script->Recycle();
    return code;
}

}  // namespace rail::battle
