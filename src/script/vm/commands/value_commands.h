/*
 * Builds commands from templates: Run carries a command out on a Step, and Emit, where there is
 * one, describes the same effect to an Emitter as instructions on places. The Source parameters
 * decide where operands come from, so one template serves several operand layouts. Run and Emit of
 * a command must take operands in the same order and leave the same results.
 */
#pragma once

#include "script/vm/commands/operand_sources.h"
#include "script/vm/commands/operations.h"

// Commands that move and compute values.
namespace rail::gs {

struct Nothing {
    static void Run(Step&) {}
    static void Emit(Emitter&) {}
};

template <class Source>
struct Load {
    static void Run(Step& step) { step.vm.reg = Source::Read(step); }
    static void Emit(Emitter& emitter) { emitter.Move(registerPlace, Locate<Source>(emitter)); }
};

// The first operand is a slot that also gets what the command leaves in the register.
template <class Inner>
struct AndSet {
    static void Run(Step& step) {
        // The slot is taken before Inner runs, because Inner reads on from the next operand. The
        // store has to follow Inner, which sets the register.
        const std::int32_t slot = step.NextSlot();
        Inner::Run(step);
        step.SetLocal(slot, step.vm.reg);
    }
    // Exists only if Inner can emit, so wrapping a command that has only Run gives another with
    // only Run.
    static void Emit(Emitter& emitter)
        requires requires { Inner::Emit(emitter); }
    {
        const Place variable = emitter.NextSlot();
        Inner::Emit(emitter);
        emitter.Move(variable, registerPlace);
    }
};

template <auto operation, class... Sources>
struct Compute {
    static void Run(Step& step) { step.vm.reg = Evaluate<operation, Sources...>(step); }
    // Opcode::Exit marks an operation that has no instruction of its own; such a command can only
    // Run.
    static void Emit(Emitter& emitter)
        requires(opcodeOf<operation> != Opcode::Exit)
    {
        // A braced list is evaluated from left to right, so the operands are located in source
        // order. The instruction takes two sides, hence two sources.
        const Place sides[] = {Locate<Sources>(emitter)...};
        emitter.Add({.opcode = opcodeOf<operation>, .to = registerPlace, .a = sides[0], .b = sides[1]});
    }
};

// Except for a sum, the variable must hold a double.
template <auto operation, class Right>
struct UpdateVariable {
    static constexpr bool needsDouble = opcodeOf<operation> != Opcode::Add;

    static void Run(Step& step) {
        const std::int32_t slot = step.NextSlot();
        // Copies the variable before Right is read, so the left side is its value at the start.
        // The result goes to the variable and not to the register.
        const Value left = step.Local(slot);
        if (needsDouble) ExpectKind(ValueKind::Double, left);
        step.SetLocal(slot, ApplyToValues(operation, left, Right::Read(step)));
    }
    static void Emit(Emitter& emitter) {
        const Place variable = emitter.NextSlot();
        // The variable is both input and output, and the kind check that Run makes itself travels
        // with the instruction as a flag.
        emitter.Add({.opcode = opcodeOf<operation>,
                     .needsDoubleLeft = needsDouble,
                     .to = variable,
                     .a = variable,
                     .b = Locate<Right>(emitter)});
    }
};

template <std::int32_t by>
struct CountRegister {
    static void Run(Step& step) { step.vm.reg = Exactly<std::int32_t>(step.vm.reg) + by; }
};

template <std::int32_t by>
struct CountVariable {
    static void Run(Step& step) {
        const std::int32_t slot = step.NextSlot();
        // Both places end with the new value: a slot holding 4 with `by` 1 leaves 5 in the
        // variable and in the register.
        step.vm.reg = Exactly<std::int32_t>(step.Local(slot)) + by;
        step.SetLocal(slot, step.vm.reg);
    }
    static void Emit(Emitter& emitter) {
        const Place variable = emitter.NextSlot();
        emitter.Add({.opcode = Opcode::Count, .to = variable, .a = variable, .number = by});
        emitter.Move(registerPlace, variable);
    }
};

// Pre-lines. Their first operands were resolved when the script was bound.
template <class Source>
struct Inject {
    static void Run(Step& step) {
        SkipTarget(step, *step.Bound().line);
        step.Inject(Source::Read(step));
    }
    static void Emit(Emitter& emitter) {
        SkipTarget(emitter, *emitter.Current().line);
        emitter.Move(emitter.Current().injected, Locate<Source>(emitter));
    }

private:
    // Steps over the target line and, for commands that have one, the position. Source would
    // otherwise take one of them for the value to inject. Taking `auto&` lets Run and Emit share
    // the rule.
    static void SkipTarget(auto& operands, const Line& line) {
        operands.Next();
        if (GetCommand(line.code).InjectsAtPosition()) operands.Next();
    }
};

template <class Source>
struct SetByName {
    static void Run(Step& step) {
        // Read in a statement of its own, since C++ doesn't fix the order in which call arguments
        // are evaluated and Source reads the operand after the name. A null name throws in
        // OwnText.
        const Value name = Bound<String>::Read(step);
        step.SetByName(OwnText(name), Source::Read(step));
    }
};

void WriteTraceLine(Step& step, const Value& value);

template <class Source>
struct Trace {
    static void Run(Step& step) { WriteTraceLine(step, Source::Read(step)); }
};

void LoadByName(Step& step);
void LoadScript(Step& step);
void LoadMachine(Step& step);
void SetVariables(Step& step);
void AllocateLocals(Step& step);
void PushStack(Step& step);
void SumAll(Step& step);
void AllTrue(Step& step);
void AnyTrue(Step& step);

}  // namespace rail::gs
