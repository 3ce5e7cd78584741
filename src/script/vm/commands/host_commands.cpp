/*
 * Runs the commands that hand control to closures, host functions and the CPU. Where a callee may
 * take two forms, a text operand names a member of the object in the register, and any other value
 * is taken as a closure. Calling passes the arguments alone, while applying also passes a
 * receiver, which may be null. The register is read before the result replaces it.
 */
#include "script/vm/commands/host_commands.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/value/conversion.h"
#include "script/access/closures.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/sparse_array.h"

namespace rail::gs {

namespace {

// Functions of Lua and other plain callables are accepted too.
Shared<as3r::MethodClosure> ExpectClosure(const Value& value) {
    return as3r::DelegateClosure::From(Shared<Callable>(ExpectKind(ValueKind::Callable, value).GetCallable()));
}

// Without arguments, every parameter takes its default.
Value CallClosure(const Value& function, std::span<const Value> arguments) {
    const Shared<as3r::MethodClosure> closure = ExpectClosure(function);
    return arguments.empty() ? closure->call() : closure->call({}, arguments);
}

Value ApplyClosure(const Value& function, const Value& receiver, std::span<const Value> arguments) {
    return ExpectClosure(function)->apply(receiver, as3r::AS3Array(arguments));
}

}  // namespace

Value ApplyMember(const Value& owner, const Value& name, std::span<const Value> arguments) {
    return ApplyClosure(as3r::FRef::getProperty(owner, name), owner, arguments);
}

Value CallApply(const Value& function, const Value& receiver, const Value& array) {
    Value arguments[] = {receiver, array};
    const bool isCallable = function.GetCallable() != nullptr;
    // A value that isn't callable goes in unchanged, so its own "apply" member is called.
    return as3r::FRef::callProperty(isCallable ? Value(ExpectClosure(function)) : function, "apply", arguments);
}

void CallMethodOrClosure(Step& step) {
    const Value& callee = step.Next();
    const bool isName = callee.Kind() == ValueKind::Text;
    step.vm.reg =
        isName ? as3r::FRef::callProperty(Reg::Read(step), callee, step.Rest()) : CallClosure(callee, step.Rest());
}

void ApplyMethodOrClosure(Step& step) {
    const Value& callee = step.Next();
    const bool isName = callee.Kind() == ValueKind::Text;
    // A named member gets its owner as the receiver, while a closure gets null.
    step.vm.reg = isName ? ApplyMember(Reg::Read(step), callee, step.Rest()) : ApplyClosure(callee, {}, step.Rest());
}

void CallRegister(Step& step) { step.vm.reg = CallClosure(Reg::Read(step), step.Rest()); }

void ApplyRegister(Step& step) {
    step.vm.reg = CallApply(Reg::Read(step), {}, MakeShared<as3r::AS3Array>(step.Rest()));
}

void CallStatic(Step& step) {
    // The class and the name count too, so 2 to 11 operands mean 0 to 9 arguments. Outside that
    // range the register keeps its value.
    constexpr std::size_t fewestOperands = 2, mostOperands = 11;  // other lines do nothing
    if (step.Remaining() < fewestOperands || step.Remaining() > mostOperands) return;
    CallMethod<ClassNamed<Arg>>::Run(step);
}

// The global functions are the static methods of FlashCore: trace, getTimer, parseFloat and so on.
void CallGlobal(Step& step) {
    const Class& globals = ClassIn(slotOf<as3r::FlashCore>);
    const Value name = Bound<String>::Read(step);
    // Checked ahead of the call, so an unknown name gets an error that names it.
    if (globals.FindMethods(name.TextView()).empty())
        throw MissingKeyException("no global function is named by " + Describe(name));
    step.vm.reg = as3r::FRef::callProperty(globals, name, step.Rest());
}

void CallCpu(Step& step) {
    const Shared<GSCpu> cpu(step.vm.getCpu());  // the command may replace it
    // Gathered before the check below, whose message takes the command's name from the first one.
    const Arguments arguments(step.Rest());
    if (!cpu)
        throw NullReferenceException("a machine without a CPU can't run the command " + TextOf(arguments[0]).Str());
    step.vm.reg = cpu->exec(arguments);
}

}  // namespace rail::gs
