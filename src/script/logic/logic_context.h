#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "data/framework/product.h"
#include "script/dynamic/dynamic_object.h"

namespace rail::gs {
class GSVirtualMachine;
}

namespace rail::logic {

class LogicBase;
class LogicContainer;
class LogicCpu;
class LogicManager;

using Parameters = std::span<const String>;  // expressions, evaluated by the node that gets them

// The state of one run of a logic node and the nodes that it calls. It also evaluates the table's expressions, see
// expression.cpp.
class LogicContext : public Object {
public:
    // Without a machine, "$" variables live in `thisObj`.
    LogicContext(LogicManager* manager, const Shared<gs::GSVirtualMachine>& machine);
    ~LogicContext() override;

    void SetCallbacks(Product::OnEnd onEnd, Product::OnCancel onCancel, Product::OnError onError);

    // `returnType` is "object", "int", "float", "double", "bool" or "string"; null means "object".
    Value Eval(const Value& expression, const String& returnType = {});
    void SetParam(const Value& newReg, Parameters parameters, bool isRaw = false);

    // While a container is pushed, "=>" jumps to its labels. Popping restores the parameters.
    void PushState(LogicContainer& container);
    void PopState();
    Value Jump(std::string_view label);

    void SetLocal(const String& name, const Value& value);
    void SetMem(const String& name, const Value& value);  // these two need a machine
    Value GetMem(const String& name) const;
    Value ReadVariable(const String& name);  // also "$reg", "$this", "$param0", "$true" and the like
    void Echo(const String& text) const;

    gs::GSVirtualMachine* gsvm() const;            // the topmost machine, or null
    gs::GSVirtualMachine* CallingMachine() const;  // whose script calls the running node, else the topmost
    // Adds a machine whose script waits. Its caller continues once all that it called have ended.
    void PushGSVM(const Shared<gs::GSVirtualMachine>& machine, gs::GSVirtualMachine* caller);
    void PopVM(const gs::GSVirtualMachine& ended, const Value& regForCaller);
    // Puts a machine on top whose wait is over. The scripts of a sequence's steps may wait at the same time.
    void MakeCurrent(const gs::GSVirtualMachine& machine);
    bool IsWaiting() const;                  // one of its scripts is still running
    bool FinishIfOver(const Value& result);  // for scripts that end after a wait: the last one ends the run

    // Both call their callback, tear the context down and return the register.
    Value onEndShell(LogicBase& node, const Value& result);
    Value OnErrorShell(LogicBase* node, const Exception& error);
    // Ends the run for an error after a wait, when there is no caller. `OnError` gets it, or else it is logged.
    void FailAfterWait(const Exception& error);
    void destory();  // shuts the machines and returns them to the manager

    // A host call of one run may start another on the same CPU, which gives the CPU back when it ends.
    struct BorrowedCpu {
        Ref<LogicCpu> cpu;
        Ref<LogicContext> run;
        Ref<gs::GSVirtualMachine> machine;
    };
    BorrowedCpu borrowedCpu;

    Value reg;
    std::vector<Value> paramArr;
    Shared<as3r::AS3DynamicObject> thisObj;
    Ref<LogicBase> currentLogic;
    Ref<LogicBase> rootLogic;
    bool isDebug = false;  // nodes echo their steps
    bool asyn = false;     // a script is waiting, so the run ends later
    bool destroied = false;
    Product::OnEnd OnEnd;
    Product::OnCancel OnCancel;  // for CPUs that cancel a run; the context never calls it
    Product::OnError OnError;

private:
    struct LogicFunctionState {
        Ref<LogicContainer> container;
        std::vector<Value> param;
    };

    struct StackedMachine {
        Shared<gs::GSVirtualMachine> vm;
        Ref<gs::GSVirtualMachine> caller;  // null if nobody waits for it
    };

    std::vector<StackedMachine>::iterator Find(const gs::GSVirtualMachine& machine);
    bool IsCalling(const gs::GSVirtualMachine& machine) const;

    Ref<LogicManager> _logicManager;
    std::vector<LogicFunctionState> _stateStack;
    std::vector<StackedMachine> _gsvmStack;
};

}  // namespace rail::logic
