#pragma once

#include "script/vm/commands/operand_sources.h"

// Commands that call the host: methods by name, closures, static functions and the CPU. The result goes to the
// register.
namespace rail::gs {

// Reads the member as a closure and applies it to its owner, where CallMethod chooses among overloads.
Value ApplyMember(const Value& owner, const Value& name, std::span<const Value> arguments);

template <class Owner, class Name = Arg>
struct CallMethod {
    static void Run(Step& step) {
        const Value owner = Owner::Read(step);
        const Value& name = Name::Read(step);
        step.vm.reg = as3r::FRef::callProperty(owner, name, step.Rest());
    }
};

template <class Owner>
struct ApplyMethod {
    static void Run(Step& step) {
        const Value owner = Owner::Read(step);
        const Value& name = step.Next();
        step.vm.reg = ApplyMember(owner, name, step.Rest());
    }
};

Value CallApply(const Value& function, const Value& receiver, const Value& array);

// The last operand is the array of arguments.
template <class Function, class Receiver>
struct ApplyArray {
    static void Run(Step& step) { step.vm.reg = Evaluate<CallApply, Function, Receiver, Arg>(step); }
};

template <class Owner>
struct IndexOf {
    static void Run(Step& step) {
        const Value owner = Owner::Read(step);
        step.vm.reg = as3r::FRef::callProperty(owner, "indexOf", step.Rest());
    }
};

void CallMethodOrClosure(Step& step);
void ApplyMethodOrClosure(Step& step);
void CallRegister(Step& step);
void ApplyRegister(Step& step);
void CallStatic(Step& step);
void CallGlobal(Step& step);
void CallCpu(Step& step);

}  // namespace rail::gs
