#pragma once

// The kinds of logic nodes that run a script.

#include "script/logic/logic_base.h"

namespace rail {
class ExecuteScriptLogicCA;
class GGSLogicCA;
}  // namespace rail

namespace rail::gs {
class Script;
struct RunRequest;
}  // namespace rail::gs

namespace rail::logic {

// Runs a Lua chunk, in which "$param0" and so on stand for the parameters as Lua strings.
class LUALogic : public ProductOf<ExecuteScriptLogicCA, LogicBase> {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// The base of the two kinds that run a general script.
class ScriptLogic : public ProductOf<ExecuteScriptLogicCA, LogicBase> {
public:
    ScriptLogic();
    ~ScriptLogic() override;

protected:
    virtual String LoadSource() = 0;
    // Compiled once for the node, and with `cacheAsTZQ` once for the row. Null for an empty source.
    const Shared<gs::Script>& CompiledScript();
    // If the script waits, the run's other machines are paused until it has ended.
    Value RunOnOwnMachine(LogicContext& run, const Shared<gs::Script>& script, const gs::RunRequest& request);

private:
    Shared<gs::Script> _script;
};

// Runs a script file on the context's own machine, from the label that the first parameter or the record names.
class GGSLogic : public ProductOf<GGSLogicCA, ScriptLogic> {
public:
    String OnErrorDefault(const Exception& error) override;
    static String GetSourceCodeLine(const gs::Script* script, std::int32_t line);

protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
    String LoadSource() override;

private:
    void NoteFailure(const gs::GSVirtualMachine& machine);  // where it happened, for `OnErrorDefault`

    String _failedAt;
};

// Runs the record's script from "main" on a machine of its own, with the evaluated parameters as arguments.
class RawGSLogic : public ScriptLogic {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
    String LoadSource() override;
};

}  // namespace rail::logic
