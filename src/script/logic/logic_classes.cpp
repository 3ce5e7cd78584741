/*
 * Registers the logic manager, context, CPU and node classes in a class registry, so that their
 * members can be reached by name. The strings are those names, so their spelling, odd or not, must
 * match what callers look up. Small adapters stand in where a method takes a span or another type
 * of error callback. The data classes and the script machine are described first.
 */
#include "script/logic/logic_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_kinds.h"
#include "script/logic/logic_manager.h"
#include "script/logic/script_logics.h"
#include "script/vm/machine_classes.h"
#include "script/vm/virtual_machine.h"

namespace rail::logic {

namespace {

// The vector owns the parameter strings during the call, since ExecuteAsRootLogic takes only a
// span. ReportMessageTo turns the script's error callback into an OnError.
Value RunAsRoot(LogicBase& node, const Shared<LogicCpu>& cpu, const std::vector<String>& parameters,
                const Product::OnEnd& onEnd, const Product::OnCancel& onCancel, const ScriptErrorCallback& onError) {
    return node.ExecuteAsRootLogic(cpu, parameters, onEnd, onCancel, ReportMessageTo(onError));
}

}  // namespace

void DescribeLogic(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Include(gs::DescribeScriptMachine);
    classes.Add<LogicManager, ManagerBase>("oriv.Common.Logic.LogicManager")
        .Method("CreateVM", &LogicManager::CreateVM)
        .Method("CreateContext", &LogicManager::CreateContext)
        .Method("RecycleGSVM", &LogicManager::RecycleGSVM);
    // Of these fields, only `reg` and `isDebug` can be written by name. Default values are listed
    // again because a pointer to a method does not carry its default arguments.
    classes.Add<LogicContext>("oriv.Common.Logic.LogicContext")
        .Field("reg", &LogicContext::reg)
        .Field("isDebug", &LogicContext::isDebug)
        .ReadOnlyField("asyn", &LogicContext::asyn)
        .ReadOnlyField("destroied", &LogicContext::destroied)
        .ReadOnlyField("currentLogic", &LogicContext::currentLogic)
        .ReadOnlyField("paramArr", &LogicContext::paramArr)
        .Property("gsvm", &LogicContext::gsvm)
        .Method("Eval", &LogicContext::Eval, {Value()})
        .Method("SetParam",
                +[](LogicContext& context, const Value& newReg, const std::vector<String>& parameters, bool isRaw) {
                    context.SetParam(newReg, parameters, isRaw);
                },
                {false})
        .Method("SetLocal", &LogicContext::SetLocal)
        .Method("SetMem", &LogicContext::SetMem)
        .Method("GetMem", &LogicContext::GetMem)
        .Method("Echo", &LogicContext::Echo)
        .Method("destory", &LogicContext::destory);
    // `context` is read-only by name, while the C++ code reassigns it as runs start, nest and end.
    classes.Add<LogicCpu, gs::CSharpGSCpuBase>("oriv.Common.Logic.LogicCpu")
        .Constructor<>()
        .ReadOnlyField("context", &LogicCpu::context);
    classes.Add<LogicBase, Product>("LogicBase")
        .StaticField("DEBUG_ALLOW_RUNTIME_ECHO", &LogicBase::DEBUG_ALLOW_RUNTIME_ECHO)
        .ReadOnlyField("context", &LogicBase::context)
        .ReadOnlyField("parent", &LogicBase::parent)
        .Method("ExecuteAsRootLogic", RunAsRoot, {Value(), Value(), Value(), Value(), Value()})
        .Method("ZeltDebugExecuteShell",
                +[](LogicBase& node, const Shared<LogicCpu>& cpu, const std::vector<String>& parameters) {
                    return node.ZeltDebugExecuteShell(cpu, parameters);
                },
                {Value(), Value()})
        .Method("Echo", &LogicBase::Echo);
    // A new kind of node must join this list to be registered here.
    AddProducts<LogicContainer, PatternLogic, SetPropertyLogic, CallPropertyLogic, ConditionLogicShell, GetTypeLogic,
                LinearProcessLogic, LUALogic, ScriptLogic, GGSLogic, RawGSLogic>(classes);
}

}  // namespace rail::logic
