/*
 * Runs logic as the root of a run. `ExecuteAsRootLogic` makes a context, gives it the callbacks
 * and enters `Execute` through `ExecuteInner`; unless the context is waiting or already destroyed,
 * the run ends at once in `FinishRoot`. `OnApply` and `ZeltDebugExecuteShell` go in through
 * `ExecuteCatching`, which hands an exception to the error callback or, without one, to the log.
 * The object keeps its latest context in `context`, which `RecyclePrivate` clears.
 */
#include "script/logic/logic_base.h"

#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/bdhu_manager.h"
#include "engine/log/log.h"
#include "records/logic_ca.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail::logic {

LogicDepthGuard::LogicDepthGuard() {
    constexpr int deepest = 64;
    // The check comes before the increment because a constructor that throws gets no destructor
    // call to undo it. With a depth of 64 reached, the next guard throws.
    if (_depth == deepest) throw InvalidOperationException(Format("logic is nested more than {0} deep", deepest));
    ++_depth;
}

void LogicBase::RecyclePrivate() {
    context = nullptr;
    parent = nullptr;
    Product::RecyclePrivate();
}

Value LogicBase::ExecuteAsRootLogic(const Shared<LogicCpu>& withCPU, Parameters paramStringArr, const OnEnd& onEnd,
                                    const OnCancel& onCancel, const OnError& onError) {
    // Rows are patched one by one, under their id.
    if (const std::string id = std::to_string(ca().id); BDHUManager::HasBDID(id)) {
        const Value texts = Convert<std::vector<String>>::Box({paramStringArr.begin(), paramStringArr.end()});
        // A true result ends the call with a null value before there is a context, so the
        // callbacks passed in aren't used.
        if (BDHUManager::Instance()->BDBreak(id, "beforeExecuteAsRootLogic", this, texts)) return {};
    }
    auto* manager = _cbus->Find<LogicManager>();
    const Shared<LogicContext> run =
        manager != nullptr ? manager->CreateContext(withCPU, ca().debug) : MakeShared<LogicContext>(nullptr, nullptr);
    run->SetCallbacks(onEnd, onCancel, onError);
    run->isDebug = DEBUG_ALLOW_RUNTIME_ECHO && ca().debug;
    run->rootLogic = this;
    Value result;
    try {
        result = ExecuteInner(*run, paramStringArr);
    } catch (...) {
        // Ends the failed run here; the exception goes on to `ExecuteCatching` or another caller.
        run->destory();
        throw;
    }
    // A waiting run isn't finished here, but the value `Execute` gave is still returned.
    run->asyn = run->IsWaiting();
    if (!run->asyn && !run->destroied) FinishRoot(*run, result);
    return result;
}

Value LogicBase::OnApply(const Value&, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                         const OnError& onError) {
    // The arguments arrive as one text: "1,2" gives the parameters "1" and "2", and null gives
    // none.
    const String text = TextOf(args);
    std::vector<String> parameters;
    if (!text.IsNull()) {
        for (const std::string_view parameter : Split(text.View(), ",")) parameters.emplace_back(parameter);
    }
    return ExecuteCatching(createAppliedCpu == nullptr ? nullptr : createAppliedCpu(), parameters, onEnd, onCancel,
                           onError);
}

Value LogicBase::ZeltDebugExecuteShell(const Shared<LogicCpu>& cpu, Parameters paramStringArr) {
    // An earlier run may still be waiting, so its context is destroyed before a new one starts.
    if (context != nullptr) context->destory();
    const Ref<LogicBase> self(this);
    const auto textOf = [](const Value& result) { return result.IsNull() ? "null" : TextOf(result).Str(); };
    // The callbacks copy what they use, as a waiting run can outlast this method and its locals.
    const auto onEnd = [=](const Value&, const Value& result) {
        self->AlertEditor("执行完毕并返回\n" + textOf(result), "执行完毕");
    };
    const auto onCancel = [=](const Value&, const Value& result, bool) {
        self->AlertEditor("取消并返回\n" + textOf(result), "逻辑取消");
    };
    const auto onError = [=](const Value& source, const Exception& error) {
        auto* failed = dynamic_cast<LogicBase*>(source.GetObject());
        const String name = (failed != nullptr ? failed : &*self)->ca().DebugName();
        self->AlertEditor(Format(" => {0}执行发生错误\n{1}", name, self->OnErrorDefault(error)), "错误");
    };
    return ExecuteCatching(cpu, paramStringArr, onEnd, onCancel, onError);
}

Value LogicBase::ExecuteInner(LogicContext& runContext, Parameters paramStringArr) {
    const LogicDepthGuard nesting;
    context = Shared<LogicContext>(&runContext);
    // Lets `ExecuteCatching` pass on the logic that was running when an exception came.
    runContext.currentLogic = this;
    return Execute(runContext, paramStringArr);
}

String LogicBase::OnErrorDefault(const Exception& error) {
    engine::Log::Error(ca().DebugName().Str() + " " + error.Message());
    return "【错误】" + error.Message() + "\n" + error.Trace();
}

void LogicBase::Echo(std::string_view text) const {
    engine::Log::Info(Format("{0}\t{1}::{2}", _cbus->currentFrame(), ca().DebugName(), text));
}

void LogicBase::EchoStep(const LogicContext& runContext, std::string_view text, const Value& value) const {
    if (runContext.isDebug) Echo(std::string(text) + (value.IsNull() ? "null" : TextOf(value).Str()));
}

void LogicBase::FinishRoot(LogicContext& runContext, const Value& result) {
    const Ref<LogicBase> root = runContext.rootLogic;
    if (!root) return runContext.destory();
    runContext.onEndShell(*root, result);
    // Tested again because the callback may have recycled the root.
    if (root) root->RecycleIfWanted();
}

void LogicBase::RecycleIfWanted() {
    if (ca().autoRecycle) Recycle();
}

Value LogicBase::ExecuteCatching(const Shared<LogicCpu>& cpu, Parameters parameters, const OnEnd& onEnd,
                                 const OnCancel& onCancel, const OnError& onError) {
    try {
        return ExecuteAsRootLogic(cpu, parameters, onEnd, onCancel, onError);
    } catch (const Exception& error) {
        // Keeps the context alive while the handler runs: if that recycles this logic, `context`
        // becomes null, but `reg` is still read below.
        const Shared<LogicContext> failed = context;
        if (!onError) return OnErrorDefault(error);
        onError(failed != nullptr && failed->currentLogic ? failed->currentLogic.Get() : this, error);
        return failed != nullptr ? failed->reg : Value();
    }
}

void LogicBase::AlertEditor(std::string_view what, const String& title) const {
    // Without an editor the message is dropped.
    if (auto* editor = _cbus->Find<EditorAlerts>()) {
        editor->Alert(String(ca().DebugName(), what), title);
    }
}

}  // namespace rail::logic
