#include "script/logic/script_logics.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "engine/assets/text_asset.h"
#include "engine/lua/environment.h"
#include "records/ggs_logic_ca.h"
#include "resources/loading/res_manager.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail::logic {

namespace {

std::string AsLuaString(std::string_view text) {
    std::string quoted = "\"";
    for (const unsigned char c : text) {
        const bool needsEscape = c < ' ' || c == '"' || c == '\\';
        quoted += needsEscape ? Format("\\{0:D3}", static_cast<int>(c)) : std::string(1, static_cast<char>(c));
    }
    return quoted + '"';
}

// Only the parameters before the first one that the chunk doesn't mention are filled in.
std::string WithParameters(std::string_view chunk, Parameters parameters) {
    constexpr std::string_view prefix = "$param";
    const std::vector<std::string_view> pieces = Split(chunk, prefix);
    const auto digitsOf = [](std::string_view piece) { return piece.substr(0, piece.find_first_not_of("0123456789")); };
    std::size_t count = 0;
    const auto mentionsNext = [&](std::string_view piece) { return digitsOf(piece) == std::to_string(count); };
    while (count < parameters.size() && std::any_of(pieces.begin() + 1, pieces.end(), mentionsNext)) ++count;

    std::string filled(pieces.front());
    for (const std::string_view piece : std::span(pieces).subspan(1)) {
        const std::size_t index = TryParse<std::uint32_t>(digitsOf(piece)).value_or(count);
        if (index < count) {
            filled.append(AsLuaString(parameters[index])).append(piece.substr(digitsOf(piece).size()));
        } else {
            filled.append(prefix).append(piece);
        }
    }
    return filled;
}

}  // namespace

Value LUALogic::Execute(LogicContext&, Parameters parameters) {
    const std::vector<Value> results = _cbus->luaEnv().DoString(WithParameters(ca().script, parameters), "chunk");
    return results.empty() ? Value() : results.front();
}

ScriptLogic::ScriptLogic() = default;
ScriptLogic::~ScriptLogic() = default;

const Shared<gs::Script>& ScriptLogic::CompiledScript() {
    const String name = std::to_string(ca().id);
    if (!ca().debug_scriptCache.IsNullOrEmpty()) return _script = LogicManager::Compile(ca().debug_scriptCache, name);
    if (_script != nullptr) return _script;
    auto* manager = ca().cacheAsTZQ ? _cbus->Find<LogicManager>() : nullptr;
    if (manager == nullptr) return _script = LogicManager::Compile(LoadSource(), name);
    Shared<gs::Script>& cached = manager->compiledScripts[Ref<CABase>(ca())];
    if (cached == nullptr) cached = LogicManager::Compile(LoadSource(), name);
    return _script = cached;
}

String GGSLogic::OnErrorDefault(const Exception& error) {
    LogicBase::OnErrorDefault(error);
    return Format("【错误】{0}\n{1}\n{2}", _failedAt.IsNull() ? "GSVM运行前错误" : _failedAt, error.Message(),
                  error.Trace());
}

String GGSLogic::GetSourceCodeLine(const gs::Script* script, std::int32_t line) {
    if (script == nullptr || script->sourceCode.IsNull()) return "无源码";
    const std::string_view source = script->sourceCode;
    const auto has = [&](std::string_view text) { return source.find(text) != std::string_view::npos; };
    const std::vector<std::string_view> lines = Split(source, has("\r\n") ? "\r\n" : has("\r") ? "\r" : "\n");
    return line >= 1 && line <= std::ssize(lines) ? lines[static_cast<std::size_t>(line - 1)] : "";
}

Value GGSLogic::Execute(LogicContext& run, Parameters parameters) {
    _failedAt = nullptr;
    const Shared<gs::Script> script = CompiledScript();
    const Shared<gs::GSVirtualMachine> machine(run.CallingMachine());
    if (machine == nullptr)
        throw InvalidOperationException(ca().DebugName().Str() + " needs the LogicManager for its script");
    if (script == nullptr) return machine->getReg();

    const String& ownLabel = ca().scriptLabel.IsNullOrEmpty() ? String("main") : ca().scriptLabel;
    const String label = parameters.empty() || parameters[0].IsNullOrEmpty() ? ownLabel : parameters[0];
    // A call on a running machine also runs what follows in the script that it interrupts. That script may wait for an
    // earlier step, and the next steps come first.
    const bool isWaiting = machine->sleepTimer() > 0 || !machine->IsDispatching();
    if (machine->running() && (isWaiting || parent))
        return RunOnOwnMachine(run, script, {.ptr = label, .thisObj = &run});
    const bool isOutermost = !machine->running();
    Value result;
    try {
        result = machine->runScript(script, {.ptr = label, .thisObj = &run, .callAsFunction = true});
    } catch (const Exception&) {
        NoteFailure(*machine);
        throw;
    }
    if (machine->running()) {
        if (isOutermost) {
            machine->setEndCallback([waiting = Ref(run), ended = machine.Get()] {
                if (waiting) waiting->FinishIfOver(Value(ended->getReg()));
            });
            machine->setErrorCallback(
                [self = Ref(this), waiting = Ref(run), failed = machine.Get()](const auto& error) {
                    if (self) self->NoteFailure(*failed);
                    if (waiting) waiting->FailAfterWait(error);
                });
        }
    } else if (run.rootLogic != this) {
        RecycleIfWanted();
    }
    return result;
}

void GGSLogic::NoteFailure(const gs::GSVirtualMachine& machine) {
    const std::int32_t line = machine.getPrevLine();
    _failedAt = Format("GSVM::L{0} {1}", line, GetSourceCodeLine(machine.script().Get(), line));
}

String GGSLogic::LoadSource() {
    const String path =
        ca().scriptPath.IsNullOrEmpty() ? String("GGScript/" + std::to_string(ca().id)) : ca().scriptPath;
    const auto* asset = resManager().GetRes<engine::TextAsset>(path, this);
    if (asset == nullptr || asset->Text().empty())
        throw Exception(Format("{0}引用的脚本{1}不存在！", ca().DebugName(), path));
    return asset->Text();
}

Value RawGSLogic::Execute(LogicContext& run, Parameters parameters) {
    const Shared<gs::Script> script = CompiledScript();
    if (script == nullptr) return {};
    std::vector<Value> arguments;
    for (const String& text : parameters) arguments.push_back(text.IsNullOrEmpty() ? Value() : run.Eval(text));
    return RunOnOwnMachine(run, script, {.ptr = "main", .thisObj = &run, .args = arguments});
}

Value ScriptLogic::RunOnOwnMachine(LogicContext& run, const Shared<gs::Script>& script, const gs::RunRequest& request) {
    auto& manager = _cbus->Get<LogicManager>();
    // On the run's own CPU, so that the script can apply the same rows as its caller.
    const Shared<gs::GSVirtualMachine> caller(run.CallingMachine());
    const Shared<LogicCpu> cpu(caller == nullptr ? nullptr : dynamic_cast<LogicCpu*>(caller->getCpu()));
    if (cpu == nullptr) throw InvalidOperationException(ca().DebugName().Str() + " needs a context with a logic CPU");
    const Shared<gs::GSVirtualMachine> machine = manager.CreateVM(cpu, run.isDebug);
    Value result;
    try {
        result = machine->runScript(script, request);
    } catch (...) {
        manager.RecycleGSVM(machine);
        cpu->setVM(caller.Get());  // the caller may go on, in a try block
        throw;
    }
    if (!machine->running() || run.destroied) {
        manager.RecycleGSVM(machine);
        cpu->setVM(caller.Get());
        if (run.rootLogic != this) RecycleIfWanted();
        return result;
    }
    run.PushGSVM(machine, caller.Get());
    cpu->setVM(caller.Get());
    machine->setEndCallback([self = Ref(this), waiting = Ref(run), ended = machine.Get()] {
        if (!waiting) return;
        const Value reg = ended->getReg();
        if (self && waiting->rootLogic != self.Get()) self->RecycleIfWanted();
        if (waiting->FinishIfOver(reg)) return;
        waiting->PopVM(*ended, reg);
    });
    machine->setErrorCallback([waiting = Ref(run)](const Exception& error) {
        if (waiting) waiting->FailAfterWait(error);
    });
    return result;
}

String RawGSLogic::LoadSource() { return ca().script; }

}  // namespace rail::logic
