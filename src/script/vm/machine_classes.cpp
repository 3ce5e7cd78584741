#include "script/vm/machine_classes.h"

#include "base/bytes/base64.h"
#include "base/registry/class_builder.h"
#include "script/access/closures.h"
#include "script/compiler/assembler.h"
#include "script/compiler/assembler_v2.h"
#include "script/compiler/name_scrambler.h"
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

void DescribeCompiler(ClassRegistry& classes) {
    classes.Add<Script>(InScriptNamespace("GSScript"))
        .ReadOnlyField("name", &Script::name)
        .ReadOnlyField("sourceCode", &Script::sourceCode)
        .ReadOnlyField("fromTZQ", &Script::fromTZQ)
        .Method("LineOfLabel", &Script::LineOfLabel)
        .Method("ToContainerText", ContainerText);
    classes.Add<GSAssemblerLite, as3r::AirObject>(InScriptNamespace("GSAssemblerLite"))
        .Constructor<>()
        .ReadOnlyField("currentLineIndex", &GSAssemblerLite::currentLineIndex)
        .Method("assemble",
                +[](GSAssemblerLite& assembler, std::string_view text, const String& name) {
                    return assembler.assemble(text, {.keepSourceCode = true}, name);
                },
                {nullptr});
    classes.Add<GSAssemblerLiteV2, GSAssemblerLite>(InScriptNamespace("GSAssemblerLiteV2")).Constructor<>();
    classes.Add<GSEncrypter, as3r::AirObject>(InScriptNamespace("GSEncrypter"))
        .Static("getInstance", &GSEncrypter::getInstance)
        .Method("setDic", &GSEncrypter::setDic)
        .Method("setStrategy", &GSEncrypter::setStrategy)
        .Method("encryptScript", &GSEncrypter::encryptScript, {Value(), false})
        .Method("encryptString", &GSEncrypter::encryptString, {false})
        .Method("encryptClass", &GSEncrypter::encryptClass);
}

void DescribeCpus(ClassRegistry& classes) {
    classes.Add<GSCpu, as3r::AirObject>(InScriptNamespace("GSCpu")).Method("getVM", &GSCpu::getVM);
    classes.Add<CSharpGSCpuBase, GSCpu>(InScriptNamespace("CSharpGSCpuBase")).Constructor<>();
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
        .Property("script", &Machine::script)
        .Property("sourceCode", &Machine::sourceCode)
        .Property("scriptName", &Machine::scriptName)
        .Property("debugLogCap", &Machine::debugLogCap, &Machine::setDebugLogCap)
        .Method("runScript", RunFromScript, {nullptr, 1, nullptr, false, nullptr})
        .Method("setScript", &Machine::setScript)
        .Method("extendFromScript", &Machine::extendFromScript, {nullptr})
        .Method("hasLabel", &Machine::hasLabel)
        .Method("getPtrByLabel", &Machine::getPtrByLabel)
        .Method("quickReboot", &Machine::quickReboot)
        .Method("OEFEfficientShell", &Machine::OEFEfficientShell)
        .Method("pause", &Machine::pause)
        .Method("resume", &Machine::resume)
        .Method("shut", &Machine::shut)
        .Method("shutTree", &Machine::shutTree)
        .Method("clear", &Machine::clear, {true})
        .Method("destroy", &Machine::destroy)
        .Method("subThread", &Machine::subThread)
        .Method("setEndCallback",
                +[](Machine& vm, const Shared<Callable>& callback, const Value& args) {
                    vm.setEndCallback(as3r::DelegateClosure::From(callback), args);
                },
                {nullptr})
        .Method("getReg", &Machine::getReg)
        .Method("setReg", &Machine::setReg)
        .Method("getPtr", &Machine::getPtr)
        .Method("setPtr", &Machine::setPtr)
        .Method("getMem", &Machine::getMem)
        .Method("setMem", &Machine::setMem, {true})
        .Method("getMemByStackIndex", &Machine::getMemByStackIndex)
        .Method("setMemByStackIndex", &Machine::setMemByStackIndex)
        .Method("getCpu", &Machine::getCpu)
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
    DescribeCompiler(classes);
    DescribeCpus(classes);
    DescribeMachines(classes);
}

}  // namespace rail::gs
