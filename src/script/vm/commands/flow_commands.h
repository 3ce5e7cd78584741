#pragma once

#include "script/vm/commands/operand_sources.h"
#include "script/vm/commands/operations.h"

// Commands that move the line pointer: branches, loops, calls of script functions, and those that suspend the run.
namespace rail::gs {

// A test together with the sources of its sides.
template <class Test, class... Sources>
struct Condition {
    static bool Holds(Step& step) { return Evaluate<Test::Holds, Sources...>(step); }

    // Jumps to the line that the next operand names, or else to `target`.
    static void EmitJump(Emitter& emitter, std::optional<std::int32_t> target = {}) {
        const Place sides[2] = {Locate<Sources>(emitter)...};
        emitter.Add(
            {.opcode = Test::jump, .a = sides[0], .b = sides[1], .targetLine = target ? *target : emitter.NextLine()});
    }
};

template <std::int32_t offset = 0>
struct Jump {
    static void Run(Step& step) { step.Jump(Exactly<std::int32_t>(Bound<std::int32_t>::Read(step)) + offset); }
    static void Emit(Emitter& emitter) {
        emitter.Add({.opcode = Opcode::Jump, .targetLine = emitter.NextLine() + offset});
    }
};

template <class Test, class... Sources>
struct JumpIf {
    static void Run(Step& step) {
        if (Condition<Test, Sources...>::Holds(step)) step.Jump(step.NextLine());
    }
    static void Emit(Emitter& emitter) { Condition<Test, Sources...>::EmitJump(emitter); }
};

// Guards and ifs fail only when the opposite test holds, so NaN passes all their orderings.
template <class Test, class... Sources>
using Failure = Condition<typename Test::Opposite, Sources...>;

template <class Test, class... Sources>
struct Guard {
    static void Run(Step& step) {
        if (Failure<Test, Sources...>::Holds(step)) step.SkipNextStatement();
    }
    static void Emit(Emitter& emitter) {
        Failure<Test, Sources...>::EmitJump(emitter, emitter.LineAfterNextStatement());
    }
};

template <class Test, class... Sources>
struct If {
    static void Run(Step& step) {
        step.SetJudgeFailed(Failure<Test, Sources...>::Holds(step));
        if (step.JudgeFailed()) step.Jump(step.NextLine());
    }
    static void Emit(Emitter& emitter) {
        if (emitter.ScriptUsesElseIf()) emitter.Decline();  // an elseif command reads whether the last test failed
        Failure<Test, Sources...>::EmitJump(emitter);
    }
};

// Our assemblers compile an elseif as a jump and an if; containers from other tools may hold the command itself.
template <class Test, class... Sources>
struct ElseIf {
    static void Run(Step& step) {
        if (step.JudgeFailed()) return If<Test, Sources...>::Run(step);
        while (step.Remaining() > 1) step.Next();
        step.Jump(step.NextLine());  // an earlier branch has run
    }
};

void EndIf(Step& step);

void JumpToCase(Step& step, const Value& selector);

template <class Selector>
struct Switch {
    static void Run(Step& step) { JumpToCase(step, Selector::Read(step)); }
};

void StartCountedLoop(Step& step);
void StartFor(Step& step);
void StartKeyLoop(Step& step);
void EndKeyLoop(Step& step);
void RefuseRetiredLoop(Step& step);

struct EndCountedLoop {
    static void Run(Step& step);
    static void Emit(Emitter& emitter);
};

struct EndFor {
    static void Run(Step& step);
    static void Emit(Emitter& emitter);
};

template <class Target>
struct CallLine {
    static void Run(Step& step) {
        const auto line = Exactly<std::int32_t>(Target::Read(step));
        step.Call(line, step.Rest());
    }
    static void Emit(Emitter& emitter) { emitter.CallWithRemainingOperands(emitter.NextLine()); }
};

template <std::int32_t levels, class Result>
struct Return {
    static void Run(Step& step) {
        step.vm.reg = Result::Read(step);
        step.Return(levels);
    }
    static void Emit(Emitter& emitter)
        requires(levels == 1)
    {
        if (const Place result = Locate<Result>(emitter); result != registerPlace) emitter.Move(registerPlace, result);
        emitter.Add({.opcode = Opcode::Return});
    }
};

void CallLabel(Step& step);
void CallSuper(Step& step);
void Try(Step& step);
void Throw(Step& step);
void MakeCallback(Step& step);
void StartSubThread(Step& step);

template <class Ticks>
struct Sleep {
    static void Run(Step& step) { step.Sleep(as3r::WideCast::ToInt(Ticks::Read(step))); }
};

void PauseOneTick(Step& step);
void BreakPoint(Step& step);

}  // namespace rail::gs
