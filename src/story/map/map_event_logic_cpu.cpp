#include "story/map/map_event_logic_cpu.h"

#include <memory>

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "records/map_session_ca.h"
#include "script/logic/logic_base.h"
#include "script/vm/virtual_machine.h"
#include "story/map/map_session_manager.h"

namespace rail::story {

namespace {

MapSessionManager* FindSessions() { return CBus::Instance().Find<MapSessionManager>(); }

void CopyFlagsTo(gs::GSVirtualMachine& machine) {
    const MapSessionManager* map = FindSessions();
    if (map == nullptr) return;
    for (const auto& flag : map->sessionFlagObj->All()) {
        if (flag.Key().View().starts_with('$')) machine.setMem(flag.Key(), flag.value);
    }
}

// A script's wait for one product. Only the first answer counts, and none does after the run has ended: its machine
// may be running another script by then.
class ProductWait {
public:
    ProductWait(logic::LogicContext& run, gs::GSVirtualMachine& machine, Product* toRecycle)
        : _run(run), _machine(machine), _toRecycle(toRecycle) {}

    // Call when `OnApply` has returned `result`. Returns the script's register. A product that has answered already
    // doesn't pause the script, so a loop over such products doesn't recurse.
    Value Begin(const Value& result) {
        if (_isAnswered) return _answer;
        _machine->pause();
        _isPaused = true;
        return result;
    }

    void OnProductEnd(const Value& returnValue, bool shut) {
        const Shared<logic::LogicContext> run = TakeRun();
        if (run == nullptr) return;
        const Shared<gs::GSVirtualMachine> machine(&*_machine);
        run->reg = _answer = returnValue;
        if (_isPaused) run->MakeCurrent(*machine);
        machine->setReg(returnValue);
        if (shut) return machine->shut();
        CopyFlagsTo(*machine);
        if (_isPaused) machine->resume();
    }

    void OnProductError(const Exception& error) {
        if (const Shared<logic::LogicContext> run = TakeRun()) run->FailAfterWait(error);
    }

private:
    // Null if the answer comes too late.
    Shared<logic::LogicContext> TakeRun() {
        if (std::exchange(_isAnswered, true)) return nullptr;
        if (_toRecycle) _toRecycle->Recycle();
        return _run && !_run->destroied ? Shared<logic::LogicContext>(_run.Get()) : nullptr;
    }

    Ref<logic::LogicContext> _run;
    Ref<gs::GSVirtualMachine> _machine;
    Ref<Product> _toRecycle;
    Value _answer;
    bool _isAnswered = false;
    bool _isPaused = false;
};

}  // namespace

void MapEventLogicCpu::setVM(gs::GSVirtualMachine* machine) {
    LogicCpu::setVM(machine);
    CopyFlags();
}

void MapEventLogicCpu::CopyFlags() {
    if (getVM() != nullptr) CopyFlagsTo(*getVM());
}

Value MapEventLogicCpu::ApplySpecificFactoryProduction(CABase& record, const Value& extra) {
    Product& product = record.factory->ProduceOnce(record);
    const bool staysOnStack = dynamic_cast<MapSessionCA*>(&record) != nullptr;
    const auto wait = std::make_shared<ProductWait>(*context, VM(), staysOnStack ? nullptr : &product);
    try {
        return wait->Begin(product.OnApply(
            FindSessions(), extra, [wait](const Value&, const Value& result) { wait->OnProductEnd(result, false); },
            [wait](const Value&, const Value& result, bool shut) { wait->OnProductEnd(result, shut); },
            [wait](const Value&, const Exception& error) { wait->OnProductError(error); }));
    } catch (...) {
        if (!staysOnStack) product.Recycle();
        throw;
    }
}

}  // namespace rail::story
