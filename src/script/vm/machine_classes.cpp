#include "script/vm/machine_classes.h"

#include <algorithm>

#include "base/bytes/base64.h"
#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "script/access/closures.h"
#include "script/bytes/byte_array.h"
#include "script/compiler/assembler.h"
#include "script/compiler/assembler_v2.h"
#include "script/compiler/container.h"
#include "script/compiler/name_scrambler.h"
#include "script/dynamic/sparse_array.h"
#include "script/vm/cpu_base.h"
#include "script/vm/debugger.h"
#include "script/vm/native_containers.h"

namespace rail::gs {

namespace {

using Machine = GSVirtualMachine;

std::string InScriptNamespace(std::string_view name) {
    return "as3R.tarnwick.execLogic.generalScript." + std::string(name);
}

// The text that `assemble` reads back.
std::string ContainerText(Script& script) {
    return "#" +
           EncodeBase64(WriteContainer(script, {.flags = ENCRYPT_OPTION_MASK_TZQ | ENCRYPT_OPTION_MASK_COMPRESS}));
}

// The command codes by name, for scripts that replace a command of their machine.
class CommandNames : public as3r::AirObject {};
class DirectiveNames : public as3r::AirObject {};

void DescribeCommandCodes(ClassRegistry& classes) {
    auto commands = classes.Add<CommandNames, as3r::AirObject>(InScriptNamespace("Enum_GSCmd"));
    commands.Static(
        "getCommandCode", +[](std::string_view cmd, std::int32_t numArgs) {
            return getCommandCode(cmd, static_cast<std::size_t>(std::max(numArgs, 0)));
        });
    for (const CommandInfo& info : AllCommands()) {
        if (info.code == Command::cpuExec0) continue;
        commands.StaticField(info.name, &info.code);
        for (const std::string_view alias : Split(info.aliases, " ")) {
            if (!alias.empty()) commands.StaticField(alias, &info.code);
        }
    }
    auto directivesAlone = classes.Add<DirectiveNames, as3r::AirObject>(InScriptNamespace("Enum_GSPreCmd"));
    for (const auto& [name, code] : directives) {
        commands.StaticField(name, &code);
        directivesAlone.StaticField(name, &code);
    }
}

void DescribeCompiler(ClassRegistry& classes) {
    classes.Add<Script>(InScriptNamespace("GSScript"))
        .ReadOnlyField("name", &Script::name)
        .ReadOnlyField("sourceCode", &Script::sourceCode)
        .ReadOnlyField("fromTZQ", &Script::fromTZQ)
        .Method("LineOfLabel", &Script::LineOfLabel)
        .Method("ToContainerText", ContainerText);
    using Options = GSAssemblerOptions;
    classes.Add<Options>(InScriptNamespace("GSAssemblerOptions"))
        .Constructor<bool, bool>({false, false})
        .Field("keepSourceCode", &Options::keepSourceCode)
        .Field("usePrivateStack", &Options::usePrivateStack)
        .Field("useRecursive", &Options::useRecursive)
        .Field("useECMAPostfix", &Options::useECMAPostfix)
        .Field("optimize", &Options::optimize)
        .Field("keepMemoryForVM", &Options::keepMemoryForVM);
    classes.Add<GSAssemblerLite, as3r::AirObject>(InScriptNamespace("GSAssemblerLite"))
        .Constructor<>()
        .Field("defaultZipSeed", &GSAssemblerLite::defaultZipSeed)
        .ReadOnlyField("currentLineIndex", &GSAssemblerLite::currentLineIndex)
        .Method("assemble",
                +[](GSAssemblerLite& assembler, std::string_view text, const Value& options, const String& name) {
                    return assembler.assemble(text, options.IsNull() ? Options() : Convert<Options>::Unbox(options),
                                              name);
                },
                {nullptr, nullptr})
        .Method("assembleTZQ",
                +[](GSAssemblerLite& assembler, const as3r::ByteArray& tzq, std::int32_t commandSeed,
                    std::uint32_t zipSeed) { return assembler.assembleTZQ(tzq.Bytes(), commandSeed, zipSeed); },
                {-1, 0u});
    classes.Add<GSAssemblerLiteV2, GSAssemblerLite>(InScriptNamespace("GSAssemblerLiteV2")).Constructor<>();
    classes.Add<GSEncrypter, as3r::AirObject>(InScriptNamespace("GSEncrypter"))
        .Static("getInstance", &GSEncrypter::getInstance)
        .Method("setDic", &GSEncrypter::setDic)
        .Method("setStrategy", &GSEncrypter::setStrategy)
        .Method("encryptScript", &GSEncrypter::encryptScript, {Value(), false})
        .Method("encryptString", &GSEncrypter::encryptString, {false})
        .Method("encryptClass", &GSEncrypter::encryptClass);
}

// The function gets the operands, of which the first is the command's name, and their number.
void AddScriptedExtension(CSharpGSCpuBase& cpu, const String& cmd, const Shared<Callable>& func) {
    if (func == nullptr) throw NullArgumentException(Format("the command {0} has no function", cmd));
    cpu.AddExtension(cmd, [func](Arguments args) {
        const Value given[] = {MakeShared<as3r::AS3Array>(args.From(0)), static_cast<std::int32_t>(args.Count())};
        return func->Call(given);
    });
}

void DescribeCpus(ClassRegistry& classes) {
    classes.Add<GSCpu, as3r::AirObject>(InScriptNamespace("GSCpu"))
        .Method(
            "exec", +[](GSCpu& cpu, const std::vector<Value>& args) { return cpu.exec(std::span(args)); })
        .Method("getVM", &GSCpu::getVM)
        .Method("getReg", &GSCpu::getReg)
        .Method("setMemWithCpuOgArgs", &GSCpu::setMemWithCpuOgArgs);
    classes.Add<CSharpGSCpuBase, GSCpu>(InScriptNamespace("CSharpGSCpuBase"))
        .Constructor<>()
        .Method("AddExtension", AddScriptedExtension);
    classes.Add<NativeList>(InScriptNamespace("NativeList"))
        .Constructor<>()
        .Method("Add", &NativeList::Add)
        .Method("RemoveAt", &NativeList::RemoveAt)
        .Method("Clear", &NativeList::Clear)
        .Method("IndexOf", &NativeList::IndexOf)
        .Method("Contains", &NativeList::Contains);
    classes.Add<NativeDictionary>(InScriptNamespace("NativeDictionary"))
        .Constructor<>()
        .Method("Add", &NativeDictionary::Add)
        .Method("Remove", &NativeDictionary::Remove)
        .Method("Clear", &NativeDictionary::Clear)
        .Method("ContainsKey", &NativeDictionary::HasKey);
}

template <class Kind>
Shared<Kind> NewMachine(const Shared<GSCpu>& cpu, const String& id) {
    return MakeShared<Kind>(cpu, nullptr, id);
}

Value RunFromScript(Machine& vm, const Shared<Script>& script, const Value& ptr, const Value& thisObj,
                    bool callAsFunction, const Shared<Collection>& args) {
    std::vector<Value> values;
    if (args) args->EachItem([&](const Value& item) { values.push_back(item); });
    return vm.runScript(script, {.ptr = ptr, .thisObj = thisObj, .callAsFunction = callAsFunction, .args = values});
}

void DescribeMachines(ClassRegistry& classes) {
    classes.Add<Machine, as3r::AirObject>(InScriptNamespace("GSVirtualMachine"))
        .Constructor(NewMachine<Machine>, {nullptr, "main"})
        .Field("id", &Machine::id)
        .Field("reg", &Machine::reg)
        .Field("thisObj", &Machine::thisObj)
        .ReadOnlyField("errorMessage", &Machine::errorMessage)
        .Property("running", &Machine::running)
        .Property("isPaused", &Machine::isPaused)
        .Property("destroied", &Machine::destroied)
        .Property("script", &Machine::script)
        .Property("sourceCode", &Machine::sourceCode)
        .Property("scriptName", &Machine::scriptName)
        .Property("debugLogCap", &Machine::debugLogCap, &Machine::setDebugLogCap)
        .Method("runScript", RunFromScript, {nullptr, 1, nullptr, false, nullptr})
        .Method("setScript", &Machine::setScript)
        .Method("extendFromScript", &Machine::extendFromScript, {nullptr})
        .Static("ScriptHasLabel", &Machine::ScriptHasLabel)
        .Static("toVersionString", &Machine::toVersionString)
        .Method("hasLabel", &Machine::hasLabel)
        .Method("getPtrByLabel", &Machine::getPtrByLabel)
        .Method("addTempFunctionPatch", &Machine::addTempFunctionPatch)
        .Method("quickReboot", &Machine::quickReboot)
        .Method("inner_quickCall", &Machine::inner_quickCall)
        .Method("OEFEfficientShell", &Machine::OEFEfficientShell)
        .Method("pause", &Machine::pause)
        .Method("resume", &Machine::resume)
        .Method("shut", &Machine::shut)
        .Method("shutTree", &Machine::shutTree)
        .Method("clear", &Machine::clear, {true})
        .Method("destroy", &Machine::destroy)
        .Method("releaseDirtyDic", &Machine::releaseDirtyDic)
        .Method("subThread", &Machine::subThread)
        .Method("removeChild", &Machine::removeChild)
        .Method("setEndCallback",
                +[](Machine& vm, const Shared<Callable>& callback, const Value& args) {
                    vm.setEndCallback(as3r::DelegateClosure::From(callback), args);
                },
                {nullptr})
        .Method("runEndCallback", &Machine::runEndCallback)
        .Method("getReg", &Machine::getReg)
        .Method("setReg", &Machine::setReg)
        .Method("getPtr", &Machine::getPtr)
        .Method("setPtr", &Machine::setPtr)
        .Method("getMem", &Machine::getMem)
        .Method("setMem", &Machine::setMem, {true})
        .Method("getMemByStackIndex", &Machine::getMemByStackIndex)
        .Method("setMemByStackIndex", &Machine::setMemByStackIndex)
        .Method(
            "setParamsWithArray", +[](Machine& vm, const std::vector<Value>& args) { vm.setParamsWithArray(args); })
        .Method("getCpu", &Machine::getCpu)
        .Method("setCpu", &Machine::setCpu)
        .Method("changeCpu", &Machine::changeCpu)
        .Method("getCurrentLine", &Machine::getCurrentLine, {-1})
        .Method("getPrevLine", &Machine::getPrevLine)
        .Method("setScriptName", &Machine::setScriptName)
        .Method("GenerateErrorReport", &Machine::GenerateErrorReport, {2000})
        .Method("getDebugContext", &Machine::getDebugContext, {nullptr});
    classes.Add<GSVirtualMachineTheDebugger, Machine>(InScriptNamespace("GSVirtualMachineTheDebugger"))
        .Constructor(NewMachine<GSVirtualMachineTheDebugger>, {nullptr, "main"})
        .Field("echoOn", &GSVirtualMachineTheDebugger::echoOn);
}

}  // namespace

void DescribeScriptMachine(ClassRegistry& classes) {
    DescribeCommandCodes(classes);
    DescribeCompiler(classes);
    DescribeCpus(classes);
    DescribeMachines(classes);
}

}  // namespace rail::gs
