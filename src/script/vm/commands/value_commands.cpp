/*
 * Runs commands that load, store and combine values. A Step hands out the operands in order, so
 * the sequence of reads in a command is its operand layout. Results go to the machine's register
 * or to local slots, and the text and class helpers throw on unfit input.
 */
#include "script/vm/commands/value_commands.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/dynamic/framework_log.h"
#include "script/vm/error_report.h"

namespace rail::gs {

String OwnText(const Value& value) {
    if (value.IsNull()) throw NullReferenceException("null has no text");
    return TextOf(value);
}

bool IsInstance(const Value& value, const Value& type) {
    // Text is first resolved to a class by name; another kind must itself yield a class, or the
    // cast error follows.
    const Class* wanted = (type.Kind() == ValueKind::Text ? ClassByName(type) : type).GetClass();
    if (wanted == nullptr) throw InvalidCastException("expected a class or its name, got " + Describe(type));
    return as3r::WideCast::isType(value, *wanted);
}

void WriteTraceLine(Step& step, const Value& value) {
    as3r::TZKRLogDebugger::Log(Format("GSVM[{0}]:{1}", step.vm.getPrevLine(), TextOrNull(value)));
}

// The source may write the name as a string, or as the variable itself, which compiles to its slot.
void LoadByName(Step& step) {
    const Value& name = step.Next();
    const bool isSlot = name.Kind() == ValueKind::Int32;
    step.vm.reg = isSlot ? step.Local(Exactly<std::int32_t>(name)) : step.vm.getMem(OwnText(name));
}

void LoadScript(Step& step) { step.vm.reg = &step.GetScript(); }

void LoadMachine(Step& step) { step.vm.reg = &step.vm; }

void SetVariables(Step& step) {
    const std::int32_t firstSlot = step.NextSlot();
    const Value& first = step.Next();
    step.SetLocal(firstSlot, first);
    while (step.Remaining() > 0) {
        const std::int32_t slot = as3r::WideCast::ToInt(step.Next());
        step.SetLocal(slot, step.Next());
    }
    // The register gets the first value, not the last: operands 0, 7, 1, 8 put 7 in slot 0 and 8
    // in slot 1, and leave 7.
    step.vm.reg = first;
}

void AllocateLocals(Step& step) {
    const auto wanted = Exactly<std::int32_t>(Bound<std::int32_t>::Read(step));
    // Writes only the last wanted slot: with 3 items and 5 wanted, that is slot 4. With enough
    // items nothing is written, so existing values stay.
    if (wanted > std::ssize(step.vm.getLocalStack()->items)) step.SetLocal(wanted - 1, {});
}

void PushStack(Step& step) { step.vm._pushStack0(); }

void SumAll(Step& step) {
    // Starts from the first operand rather than zero, so a single operand comes back unchanged.
    Value sum = step.Next();
    while (step.Remaining() > 0) sum = Sum(sum, step.Next());
    step.vm.reg = std::move(sum);
}

// Without operands this gives true, whereas AnyTrue gives false.
void AllTrue(Step& step) { step.vm.reg = std::ranges::all_of(step.Rest(), True::Holds); }

void AnyTrue(Step& step) { step.vm.reg = std::ranges::any_of(step.Rest(), True::Holds); }

}  // namespace rail::gs
