#pragma once

#include <cstdint>
#include <tuple>

#include "script/access/argument_fitting.h"
#include "script/access/f_ref.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/emitter.h"
#include "script/vm/step.h"

// Handlers are put together from an action and the sources of its values:
//
//     sub2         Compute<Subtract, Arg, Arg>              register = operand 1 - operand 2
//     subAndSet2   AndSet<Compute<Subtract, Reg, Arg>>      register = register - operand 2, stored in slot operand 1
//     getFieldN    Load<Chain<This>>                        register = this.operand1.operand2...
//
// Each part takes the operands that it needs, from left to right. A handler has `Run` and a source `Read`; those with a
// fast form also have `Emit` or `Locate`.
namespace rail::gs {

struct Reg {
    static Value Read(Step& step) { return step.vm.reg; }
    static Place Locate(Emitter&) { return registerPlace; }
};

struct This {
    static Value Read(Step& step) { return step.vm.thisObj; }
    static Place Locate(Emitter&) { return thisPlace; }
};

struct Null {
    static Value Read(Step&) { return {}; }
};

// The next operand.
struct Arg {
    static const Value& Read(Step& step) { return step.Next(); }
    static Place Locate(Emitter& emitter) { return emitter.Next(); }
};

// The variable whose slot the next operand is.
struct Var {
    static Value Read(Step& step) { return step.Local(step.NextSlot()); }
    static Place Locate(Emitter& emitter) { return emitter.NextSlot(); }
};

// The next operand converted to T. Halves round to even, and what can't be converted throws.
template <class T>
struct Bound {
    static Value Read(Step& step) {
        constexpr ValueKind kind = std::is_arithmetic_v<T> ? Value::KindOfNumber<T>() : ValueKind::Text;
        const Value& operand = step.Next();
        return operand.Kind() == kind ? operand : as3r::ChangeType(kind, operand);
    }
    // Instructions read an int32 as a double by themselves.
    static Place Locate(Emitter& emitter) { return std::is_same_v<T, double> ? emitter.Next() : emitter.Decline(); }
};

// Also leaves the value in the register, once the command has succeeded.
template <class Source>
struct Loaded : Source {
    static constexpr bool loadsRegister = true;
};

template <class Source>
void LoadIfAsked(Step& step, const Value& value) {
    if constexpr (requires { Source::loadsRegister; }) step.vm.reg = value;
}

template <class Source>
Place Locate(Emitter& emitter) {
    if constexpr (requires { Source::Locate(emitter); }) {
        return Source::Locate(emitter);
    } else {
        return emitter.Decline();
    }
}

template <class Owner, class Key>
struct MemberOf {
    static Value Read(Step& step) {
        const Value owner = Owner::Read(step);
        return as3r::FRef::getProperty(owner, Key::Read(step));
    }
};

// Walks from `Start` through the remaining operands as keys, all but the last `kept`.
template <class Start, std::size_t kept = 0>
struct Chain {
    static Value Read(Step& step) {
        Value value = Start::Read(step);
        while (step.Remaining() > kept) value = as3r::FRef::getProperty(value, step.Next());
        return value;
    }
    static Place Locate(Emitter& emitter) {
        Place value = gs::Locate<Start>(emitter);
        while (emitter.Remaining() > kept) value = emitter.ReadMember(value, emitter.Next());
        return value;
    }
};

Value ClassByName(const Value& name);  // null if there is none

template <class Name>
struct ClassNamed {
    static Value Read(Step& step) { return ClassByName(Name::Read(step)); }
};

struct ClassOrName {
    static Value Read(Step& step);
};

struct PathValue {
    static Value Read(Step& step);
    static Place Locate(Emitter& emitter) { return emitter.NextPath(); }
};

// The next two operands: the number of steps, and the formula.
struct FormulaValue {
    static Value Read(Step& step);
    static Place Locate(Emitter& emitter) {
        emitter.Next();
        return emitter.NextFormula();
    }
};

template <class Parameter>
Parameter ReadAs(const Value& value) {
    if constexpr (std::is_same_v<Parameter, double>) {
        return as3r::WideCast::ToDouble(value);
    } else if constexpr (std::is_same_v<Parameter, std::int32_t>) {
        return as3r::WideCast::ToInt(value);
    } else if constexpr (std::is_same_v<Parameter, std::uint32_t>) {
        return Exactly<std::uint32_t>(value);
    } else if constexpr (std::is_same_v<Parameter, bool>) {
        return as3r::WideCast::ToBoolean(value);
    } else {
        return value;
    }
}

template <class Result, class... Parameters>
Result ApplyToValues(Result (*operation)(Parameters...), const auto&... values) {
    return operation(ReadAs<Parameters>(values)...);
}

// Calls the operation with a value from each source. The braces make them take their operands in order.
template <auto operation, class... Sources>
auto Evaluate([[maybe_unused]] Step& step) {
    const std::tuple<decltype(Sources::Read(step))...> values{Sources::Read(step)...};
    return std::apply([](const auto&... value) { return ApplyToValues(operation, value...); }, values);
}

// A handler that is a plain function.
template <void (*function)(Step&)>
struct Do {
    static void Run(Step& step) { function(step); }
};

}  // namespace rail::gs
