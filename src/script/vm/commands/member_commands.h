#pragma once

#include "script/dynamic/flash_core.h"
#include "script/vm/commands/operand_sources.h"

// Commands that write, update and delete members, and those that create objects.
namespace rail::gs {

// The key is the operand between those of the owner and the value.
template <class Owner, class Source>
struct SetMember {
    static void Run(Step& step) {
        const Value owner = Owner::Read(step);
        const Value& key = step.Next();
        const Value value = Source::Read(step);
        as3r::FRef::setProperty(owner, key, value);
        LoadIfAsked<Source>(step, value);
    }
};

void WritePath(Step& step, const Path& path, const Value& value);

template <class Source>
struct SetPath {
    static void Run(Step& step) {
        const Path& path = step.NextPath();
        const Value value = Source::Read(step);
        WritePath(step, path, value);
        LoadIfAsked<Source>(step, value);
    }
};

template <class Owner>
struct Delete {
    static void Run(Step& step) {
        const Value owner = Owner::Read(step);
        as3r::FlashCore::Delete(owner, step.Next());
    }
};

// Operands: slot, keys, value. The register gets the member's new value.
template <auto operation>
struct UpdateChain {
    static void Run(Step& step) {
        const Value owner = Chain<Var, 2>::Read(step);
        const Value& key = step.Next();
        Value result = ApplyToValues(operation, as3r::FRef::getProperty(owner, key), step.Next());
        as3r::FRef::setProperty(owner, key, result);
        step.vm.reg = std::move(result);
    }
};

// Updates a member of the object in the register, which stays there.
template <auto update>
struct UpdateMember {
    static void Run(Step& step) {
        const Value& key = step.Next();
        update(Reg::Read(step), key, step.Next());
    }
};

template <std::int32_t by, class Owner, class Key>
struct CountMember {
    static void Run(Step& step) {
        step.vm.reg = Evaluate < by == 1 ? as3r::FRef::incAndGet : as3r::FRef::decAndGet, Owner, Key > (step);
    }
};

void SetMembers(Step& step);
void AddToMember(Step& step);
void RemainderInChain(Step& step);
void LoadOwnMemberOrOther(Step& step);

Value NewInstance(const Value& type, std::span<const Value> arguments);

template <class Type>
struct Construct {
    static void Run(Step& step) {
        const Value type = Type::Read(step);
        step.vm.reg = NewInstance(type, step.Rest());
    }
};

void CreateObject(Step& step);
void CreateArray(Step& step);
void CreateVector(Step& step);
void CreateRegExp(Step& step);

}  // namespace rail::gs
