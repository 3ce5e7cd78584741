#include "online/hotpatch/patch_manager.h"

#include <algorithm>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "devtools/scripts/bdhu_cpu.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "script/compiler/assembler_v2.h"
#include "script/compiler/container.h"

namespace rail::online {

using engine::Log;

namespace {

Shared<gs::GSVirtualMachine> CreatePatchMachine() {
    const auto cpu = MakeShared<BDHUCpu>();
    if (PatchManager::WIP_USE_GSVM_SAFE_STACK) return MakeShared<gs::GSVirtualMachineSafeStack>(cpu, nullptr, "BDHU");
    return MakeShared<gs::GSVirtualMachine>(cpu, nullptr, "BDHU");
}

// A patch function takes the last of these that it has parameters for.
std::vector<Value> LastOf(std::vector<Value> values, std::size_t count) {
    values.erase(values.begin(), values.end() - static_cast<std::ptrdiff_t>(std::min(count, values.size())));
    return values;
}

Value TryCall(const Method& method, Object* from, const Value& args) {
    try {
        return method.Call(nullptr, LastOf({from, args}, method.signature->FixedCount()));
    } catch (const Exception&) {
        return Value::Undefined();
    }
}

}  // namespace

PatchManager& PatchManager::Get() {
    InitInstance();
    return dynamic_cast<PatchManager&>(*Instance());
}

BDHUManager& PatchManager::Provide() {
    static PatchManager manager;
    return manager;
}

void PatchManager::PushRawScript(const String& name, const String& text) {
    if (name.IsNull()) return Log::Error("BDHU::添加脚本失败，脚本名称不能为空");
    if (text.IsNull()) return Log::Error(Format("BDHU::添加脚本失败，{0}脚本内容不能为空", name));
    if (text.IsNullOrEmpty()) {
        _rawScripts.Erase(name);
    } else {
        _rawScripts.Set(name, text);
    }
}

void PatchManager::TryPushEncComScript(const String& name, const as3r::ByteArray& container) {
    try {
        _compiledScripts.Set(name,
                             gs::ReadContainer(container.Bytes(), {.commandSeed = COMMAND_SEED, .zipSeed = ZIP_SEED}));
    } catch (const Exception& error) {
        Log::Error(Format("加载已编译的ENC_COM_GS错误：\n{0}\n{1}", error.Message(), error.Trace()));
    }
}

void PatchManager::PushClosure(std::string_view key, const Shared<Callable>& closure) {
    _closures[key] = closure ? as3r::DelegateClosure::From(closure) : nullptr;
}

void PatchManager::RemovePatch(std::string_view bdid) {
    if (!HasBDID(bdid)) return;
    BDHUManager::RemovePatch(bdid);
    _rawScripts.Erase(bdid);
    _compiledScripts.Erase(bdid);
    _closures.Erase(bdid);
}

void PatchManager::Clear() {
    BDHUManager::Clear();
    InitGSVM();
}

void PatchManager::ClearDataBase(int type) {
    BDHUManager::ClearDataBase(type);
    if (type <= 0 || type == PATCH_TYPE_RAW_GS || type == PATCH_TYPE_LUA) _rawScripts.Clear();
    if (type <= 0 || type == PATCH_TYPE_CLOSURE) _closures.Clear();
    if (type <= 0 || type == PATCH_TYPE_COM_GS) _compiledScripts.Clear();
    if (type != PATCH_TYPE_COM_GS) return;
    for (const BDPatch& patch : Patches()) {
        if (patch.type == PATCH_TYPE_COM_GS && _rawScripts.Contains(patch.name)) {
            AddPatch(patch.bdid, PATCH_TYPE_RAW_GS, patch.name);
        }
    }
}

Value PatchManager::GetWValue(std::string_view key) {
    const Scratch* kept = _scratch.Find(key);
    if (kept == nullptr) return {};
    const Value value = kept->object ? Value(kept->object) : kept->plain;
    if (value.IsNull()) _scratch.Erase(key);
    return value;
}

void PatchManager::SetWValue(std::string_view key, const Value& value) {
    Object* object = value.GetObject();
    _scratch[key] = object != nullptr ? Scratch{.object = object} : Scratch{.plain = value};
}

Value PatchManager::TryRunGS(const Shared<gs::Script>& script, std::string_view bdid, std::string_view label,
                             Object* from, const Value& args, bool asFunction) {
    if (!script) return Value::Undefined();
    if (label.empty()) label = "main";
    std::string entry = Format("{0}_{1}", bdid, label);
    if (script->LineOfLabel(entry) == 0) entry = label;
    if (script->LineOfLabel(entry) == 0) return Value::Undefined();

    if (!_machine) _machine = CreatePatchMachine();
    // A script that reaches another patch point must find its own place and variables untouched afterwards.
    const auto machine = _machine->IsDispatching() && !asFunction ? CreatePatchMachine() : _machine;
    try {
        machine->thisObj = from;
        machine->reg = Value::Undefined();
        return machine->runScript(script, {.ptr = entry,
                                           .thisObj = from,
                                           .callAsFunction = asFunction,
                                           .args = std::span(&args, args.IsNull() ? 0 : 1)});
    } catch (const Exception& error) {
        if (echoOn) {
            Log::Info(Format("BD脚本[{0}/{1}]执行出错P{2}L{3}\n{4}\n{5}", bdid, label, machine->getPtr(),
                             machine->getCurrentLine(), error.Message(), error.Trace()));
        }
        return Value::Undefined();
    }
}

Value PatchManager::TryCreateInstance(const Class& type, Object* from, const Value& args) {
    return type.Constructors().empty() ? Value::Undefined() : TryCall(*type.Constructors().front(), from, args);
}

Value PatchManager::TryCallStaticFunc(const Class& type, std::string_view label, Object* from, const Value& args) {
    const auto methods = type.FindMethods(label);
    const auto method = std::ranges::find_if(methods, &Method::isStatic);
    return method == methods.end() ? Value::Undefined() : TryCall(**method, from, args);
}

void PatchManager::InitGSVM() {
    const Shared<gs::GSVirtualMachine> old = std::exchange(_machine, nullptr);
    if (old && !old->IsDispatching()) old->destroy();
}

void PatchManager::ClearGSVM() {
    if (!_machine || _machine->IsDispatching()) return;
    _machine->clear();
    _machine->thisObj = _machine->reg = {};
}

void PatchManager::GC(bool destroyScripts, bool recreateMachine) {
    _gcCounter = 0;
    if (destroyScripts) {
        ClearDataBase(PATCH_TYPE_COM_GS);
    } else if (_machine && !_machine->IsDispatching()) {
        _machine->releaseDirtyDic();
    }
    if (recreateMachine) {
        InitGSVM();
    } else {
        ClearGSVM();
    }
}

void PatchManager::StepTick() {
    if (++_gcCounter > gcInterval && !(_machine && _machine->IsDispatching())) GC(false, false);
}

Value PatchManager::Run(const BDPatch& patch, std::string_view label, Object* from, const Value& args) {
    if (!IsMainThread()) return BDHUManager::Run(patch, label, from, args);
    switch (patch.type) {
        case PATCH_TYPE_LOCAL_REFLECT:
        case PATCH_TYPE_DLL: {
            const Class* type = dll ? dll->FindClass(patch.name) : nullptr;
            if (type == nullptr) break;
            return label.empty() ? TryCreateInstance(*type, from, args) : TryCallStaticFunc(*type, label, from, args);
        }
        case PATCH_TYPE_RAW_GS: return TryRunGS(Compile(patch), patch.bdid, label, from, args, false);
        case PATCH_TYPE_COM_GS:
            if (const auto* script = _compiledScripts.Find(patch.name)) {
                return TryRunGS(Shared(*script), patch.bdid, label, from, args, false);
            }
            break;
        case PATCH_TYPE_LUA: RunLua(patch); break;
        case PATCH_TYPE_CLOSURE: RunClosure(patch, label, from, args); break;
        default: return BDHUManager::Run(patch, label, from, args);
    }
    return Value::Undefined();
}

Shared<gs::Script> PatchManager::Compile(const BDPatch& patch) {
    const bool isSecondSyntax = GameSetting::Instance().WIP_USE_GS_ASM_V2;
    const String* text = _rawScripts.Find(patch.name);
    if (text == nullptr) return nullptr;
    gs::GSAssemblerLite first;
    gs::GSAssemblerLiteV2 second;
    gs::GSAssemblerLite& assembler = isSecondSyntax ? second : first;
    try {
        const Shared<gs::Script> script = assembler.assemble(*text, {.keepSourceCode = true}, patch.name);
        _compiledScripts.Set(patch.name, script);
        if (optimizeGS) AddPatch(patch.bdid, PATCH_TYPE_COM_GS, patch.name);
        return script;
    } catch (const Exception& error) {
        Unregister(patch.bdid);
        Log::Error(Format("BDHU_RAW_GS编译失败，出错位置L{0}，已移除：{1}\n{2}", assembler.currentLineIndex,
                          error.Message(), error.Trace()));
        return nullptr;
    }
}

void PatchManager::RunLua(const BDPatch& patch) {
    const String* found = _rawScripts.Find(patch.name);
    if (found == nullptr || !CBus::HasInstance()) return;
    const String text = *found;  // a copy, since the chunk may replace itself
    CBus::Instance().luaEnv().DoString(text, "chunk");
}

void PatchManager::RunClosure(const BDPatch& patch, std::string_view label, Object* from, const Value& args) {
    const auto* found = _closures.Find(patch.name);
    if (found == nullptr || !*found) return;
    const Shared<as3r::MethodClosure> closure = *found;
    // A wrapped function doesn't declare its parameters, so it gets all.
    const bool isWrapped = dynamic_cast<as3r::DelegateClosure*>(closure.Get()) != nullptr;
    const std::size_t count = isWrapped ? 3 : static_cast<std::size_t>(closure->Length());
    if (count == 0) {
        closure->apply();
    } else {
        closure->call(closure->SavedSelf(), LastOf({label, from, args}, count));
    }
}

}  // namespace rail::online
