#pragma once

#include <string>
#include <string_view>

#include "data/framework/manager_base.h"
#include "script/logic/logic_context.h"

namespace rail {
class LogicCA;
}

namespace rail::logic {

class LogicCpu;

// Counts one level of nodes or expressions that run inside each other, and throws before the stack could overflow.
class LogicDepthGuard {
public:
    LogicDepthGuard();
    ~LogicDepthGuard() { --_depth; }
    LogicDepthGuard(const LogicDepthGuard&) = delete;
    LogicDepthGuard& operator=(const LogicDepthGuard&) = delete;

private:
    static inline int _depth = 0;
};

// The desktop editor, which shows the outcome of debug runs.
class EditorAlerts : public ManagerBase {
public:
    static constexpr std::string_view busName = "ZeltAirManagerForSimulator";

    virtual void Alert(const String& text, const String& title) = 0;
};

// A small program that is one row of the logic table. It runs as a root, in a context of its own, or as a step in the
// context of a sequence or a script. This base class is the kind that does nothing.
class LogicBase : public ProductOf<LogicCA> {
public:
    static inline bool DEBUG_ALLOW_RUNTIME_ECHO = false;

    void RecyclePrivate() override;

    // Returns the result. If the node's script waits, this is the result so far, and `onEnd` gets the final one. An
    // exception ends the run and reaches the caller.
    Value ExecuteAsRootLogic(const Shared<LogicCpu>& withCPU, Parameters paramStringArr = {}, const OnEnd& onEnd = {},
                             const OnCancel& onCancel = {}, const OnError& onError = {});
    // A root run with the parameters "a,b,…" in `args`. Exceptions go to `onError`, else to the log.
    Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                  const OnError& onError) override;
    // A root run for the desktop editor, which is told how it ends.
    Value ZeltDebugExecuteShell(const Shared<LogicCpu>& cpu, Parameters paramStringArr);
    Value ExecuteInner(LogicContext& runContext, Parameters paramStringArr);
    static void FinishRoot(LogicContext& runContext, const Value& result);

    virtual String OnErrorDefault(const Exception& error);  // logs it and returns a description
    void Echo(std::string_view text) const;

    // Makes the CPU of `OnApply`. The room that knows the other tables' products replaces it.
    static inline Shared<LogicCpu> (*createAppliedCpu)() = nullptr;

    Shared<LogicContext> context;  // of the latest run
    Ref<LogicBase> parent;         // the sequence that has this node as a step

protected:
    virtual Value Execute(LogicContext&, Parameters) { return {}; }

    void EchoStep(const LogicContext& runContext, std::string_view text, const Value& value = "") const;
    void RecycleIfWanted();

private:
    Value ExecuteCatching(const Shared<LogicCpu>& cpu, Parameters parameters, const OnEnd& onEnd,
                          const OnCancel& onCancel, const OnError& onError);
    void AlertEditor(std::string_view what, const String& title) const;
};

// A node with steps and labels.
class LogicContainer : public LogicBase {
public:
    virtual bool GotoLabel(std::string_view) { return false; }
};

}  // namespace rail::logic
