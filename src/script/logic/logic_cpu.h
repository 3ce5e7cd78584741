#pragma once

#include <vector>

#include "base/containers/ordered_map.h"
#include "script/vm/cpu_base.h"

namespace rail {
class CABase;
}

namespace rail::logic {

class LogicBase;
class LogicContext;

// The CPU of the machines that logic nodes run on. It lets scripts run Lua ("doString") and apply table rows: any
// number of "pushParam text" or "pushProperty field text", then "applyProduction id".
class LogicCpu : public gs::CSharpGSCpuBase {
public:
    LogicCpu();
    ~LogicCpu() override;

    Value exec(gs::Arguments args) override;
    void destroy() override;

    // A logic row runs as a step of `context`, with the entries as parameters. For any other row they are pairs of
    // field name and text, which change a copy of the record. Returns the context's register.
    Value ApplyProduction(std::int32_t id, std::span<const Value> entries);
    virtual void ResumeLogic(const String&, const Value&) {}

    Ref<LogicContext> context;
    // The machine that the manager made this CPU for, and pools it with. Null for other CPUs.
    const gs::GSVirtualMachine* homeMachine = nullptr;

protected:
    // Applies a row of another table and returns the new register. `record` lives until the scene ends.
    // The base version throws.
    virtual Value ApplySpecificFactoryProduction(CABase& record, const Value& extra);

private:
    Value ApplyLogic(const CABase& record, std::span<const Value> entries, LogicContext& run);

    std::vector<Value> _pushed;
    OrderedMap<std::int32_t, Ref<LogicBase>> _logicBuffer;  // by row id
};

}  // namespace rail::logic
