#include "script/vm/fast_loop.h"

#include <atomic>
#include <typeinfo>

#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/vm/commands/operations.h"
#include "script/vm/program.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

namespace {

// Null for any other value, including objects of derived classes.
template <class T>
[[gnu::always_inline]] inline const T* ObjectOfExactType(const Value& value) {
    const Object* object = value.GetObject();
    return object != nullptr && &typeid(*object) == &typeid(T) ? static_cast<const T*>(object) : nullptr;
}

[[gnu::always_inline]] inline bool TryReadNumber(const Value& value, double& number) {
    if (value.Holds<double>()) {
        number = value.Real();
        return true;
    }
    number = static_cast<std::int32_t>(value.Integer());
    return value.Holds<std::int32_t>();
}

constinit thread_local Value::Serials fastLoopSerials;

}  // namespace

// Each operation returns the next instruction, or null if it gives up. All of it is inlined into one loop, where these
// fields live in registers.
class FastLoop::State {
public:
    using Next = const Instruction*;

    State(GSVirtualMachine& vm, Binding& binding, Value* const* spaces)
        : _vm(vm), _binding(binding), _spaces(spaces), _serials(fastLoopSerials) {}
    ~State() { fastLoopSerials = _serials; }

    [[gnu::always_inline]] Next Execute(const Instruction& in) {
        switch (in.opcode) {
            case Opcode::Exit: return nullptr;
            case Opcode::Move: return Store(in, At(in.a));
            case Opcode::Add: return Add(in);
            case Opcode::Subtract: return Calculate<Subtract>(in);
            case Opcode::Multiply: return Calculate<Multiply>(in);
            case Opcode::Divide: return Calculate<Divide>(in);
            case Opcode::Remainder: return Calculate<Remainder>(in);
            case Opcode::Count: return Count(in);
            case Opcode::GetField: return GetField(in);
            case Opcode::GetElement: return GetElement(in);
            case Opcode::Jump: return in.target;
            case Opcode::JumpIfEqual: return JumpIf<Eq>(in);
            case Opcode::JumpIfNotEqual: return JumpIf<Ne>(in);
            case Opcode::JumpIfLess: return JumpIf<Lt>(in);
            case Opcode::JumpIfLessOrEqual: return JumpIf<Le>(in);
            case Opcode::JumpIfGreater: return JumpIf<Gt>(in);
            case Opcode::JumpIfGreaterOrEqual: return JumpIf<Ge>(in);
            case Opcode::JumpIfTrue: return Branch(in, True::Holds(At(in.a)));
            case Opcode::JumpIfFalse: return Branch(in, False::Holds(At(in.a)));
            case Opcode::EndFor: return EndFor(in);
            case Opcode::EndCountedLoop: return EndCountedLoop(in);
            case Opcode::Call: return Call(in);
            case Opcode::Return: return Return();
        }
        __builtin_unreachable();
    }

private:
    [[gnu::always_inline]] Value& At(Place place) const {
        auto* base = reinterpret_cast<std::byte*>(_spaces[static_cast<std::size_t>(place.GetSpace())]);
        return *reinterpret_cast<Value*>(base + place.ByteOffset());
    }

    [[gnu::always_inline]] static Next Branch(const Instruction& in, bool isTaken) {
        return isTaken ? in.target : &in + 1;
    }

    [[gnu::always_inline]] Next Store(const Instruction& in, const Value& value) {
        At(in.to) = value;
        return &in + 1;
    }

    template <class Number>
    [[gnu::always_inline]] Next StoreNumber(const Instruction& in, Number number) {
        At(in.to).SetNumber(number, _serials);
        return &in + 1;
    }

    [[gnu::always_inline]] Next Add(const Instruction& in) {
        const Value &a = At(in.a), &b = At(in.b);
        if (a.Holds<std::int32_t>() && b.Holds<std::int32_t>()) {
            return StoreNumber(in, static_cast<std::int32_t>(a.Integer() + b.Integer()));
        }
        double left, right;
        return TryReadNumber(a, left) && TryReadNumber(b, right) ? StoreNumber(in, left + right) : nullptr;
    }

    template <double (*operation)(double, double)>
    [[gnu::always_inline]] Next Calculate(const Instruction& in) {
        const Value& a = At(in.a);
        if (!a.Holds<double>() && in.needsDoubleLeft) return nullptr;
        double left, right;
        return TryReadNumber(a, left) && TryReadNumber(At(in.b), right) ? StoreNumber(in, operation(left, right))
                                                                        : nullptr;
    }

    [[gnu::always_inline]] Next Count(const Instruction& in) {
        const Value& a = At(in.a);
        return a.Holds<std::int32_t>() ? StoreNumber(in, static_cast<std::int32_t>(a.Integer() + in.number)) : nullptr;
    }

    [[gnu::always_inline]] Next GetField(const Instruction& in) {
        const auto* object = ObjectOfExactType<as3r::AS3DynamicObject>(At(in.a));
        if (object == nullptr) return nullptr;
        const std::string_view key = At(in.b).TextView();
        const std::atomic_ref lastEntry(in.number);
        const auto* entry = object->All().EntryAt(lastEntry.load(std::memory_order_relaxed));
        if (entry == nullptr || (entry->Key().CStr() != key.data() && entry->Key().View() != key)) [[unlikely]] {
            const std::uint32_t place = object->All().PlaceOf(key);
            entry = object->All().EntryAt(place);
            if (entry == nullptr) return nullptr;
            lastEntry.store(static_cast<std::int32_t>(place), std::memory_order_relaxed);
        }
        return Store(in, entry->value);
    }

    [[gnu::always_inline]] Next GetElement(const Instruction& in) {
        const auto* array = ObjectOfExactType<as3r::AS3Array>(At(in.a));
        const Value& index = At(in.b);
        if (array == nullptr || !index.Holds<std::int32_t>()) return nullptr;
        return Store(in, (*array)[static_cast<std::int32_t>(index.Integer())]);
    }

    template <class Test>
    [[gnu::always_inline]] Next JumpIf(const Instruction& in) {
        const Value &a = At(in.a), &b = At(in.b);
        if (a.Holds<std::int32_t>() && b.Holds<std::int32_t>())
            return Branch(in, Test::Compare(a.Integer(), b.Integer()));
        double left, right;
        return TryReadNumber(a, left) && TryReadNumber(b, right) ? Branch(in, Test::Compare(left, right)) : nullptr;
    }

    [[gnu::always_inline]] Next EndFor(const Instruction& in) {
        Value& counter = At(in.a);
        double limit;
        if (!counter.Holds<std::int32_t>() || !TryReadNumber(At(in.b), limit)) return nullptr;
        const auto next = static_cast<std::int32_t>(counter.Integer() + 1);
        counter.SetNumber(next, _serials);
        return Branch(in, next < limit);
    }

    [[gnu::always_inline]] Next EndCountedLoop(const Instruction& in) {
        Value& counter = At(in.a);
        if (!counter.Holds<std::int32_t>()) return nullptr;
        const auto left = static_cast<std::int32_t>(counter.Integer() - 1);
        counter.SetNumber(left, _serials);
        return Branch(in, left > 0);
    }

    // The frame at that depth, if it already refers to the running script and its local stack.
    [[gnu::always_inline]] GSVirtualMachine::GSFunctionState* ReusableFrame(std::int32_t depth) const {
        if (static_cast<std::size_t>(depth) >= _vm._frames.size()) return nullptr;
        GSVirtualMachine::GSFunctionState* frame = _vm._frames.data() + depth;
        return frame->binding.get() == &_binding && frame->locals == _vm._locals ? frame : nullptr;
    }

    [[gnu::always_inline]] Next Call(const Instruction& in) {
        if (auto* frame = ReusableFrame(_vm._depth)) [[likely]] {
            frame->ptr = in.line + 1;
            frame->resume = &in + 1;
            ++_vm._depth;
        } else {
            _vm._ptr = in.line + 1;
            _vm.PushFrame();
        }
        return in.target;
    }

    [[gnu::always_inline]] Next Return() {
        const auto* frame = ReusableFrame(_vm._depth - 1);
        if (frame == nullptr || frame->resume == nullptr) return nullptr;
        --_vm._depth;
        return frame->resume;
    }

    GSVirtualMachine& _vm;
    const Binding& _binding;
    Value* const* const _spaces;
    Value::Serials _serials;
};

FastLoop::Stop FastLoop::Run(GSVirtualMachine& vm, Binding& binding, const Instruction* start) {
    // In the order of Place::Space. No instruction writes to a constant.
    Value* const spaces[Place::spaceCount] = {vm._locals->items.data(),
                                              const_cast<Value*>(binding.program->Constants().data()),
                                              binding.cells.data(), &vm.reg, &vm.thisObj};
    const Instruction* last = start;
    {
        State state(vm, binding, spaces);
        while (const Instruction* next = state.Execute(*last)) last = next;
    }
    vm._ptr = last->line;
    if (last->opcode != Opcode::Return) return Stop::AtLineForHandler;
    // The line's value is already in the register, so it must not run again.
    ++vm._ptr;
    vm.Return(1);
    return Stop::AfterReturn;
}

}  // namespace rail::gs
