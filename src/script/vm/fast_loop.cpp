/*
 * Runs translated instructions without calling handlers. `Run` jumps from one instruction to the
 * next through a table of labels, and each operation in `State` returns the instruction that
 * follows, or null if its operands aren't the usual case. An operation that gives up must not have
 * changed anything, because the handler then executes the whole line again. The machine's `_ptr`
 * isn't kept current on the way: it is set when the loop stops and when a call needs a new frame.
 */
#include "script/vm/fast_loop.h"

#include <atomic>
#include <iterator>
#include <memory>
#include <typeinfo>

#include "base/registry/class.h"
#include "script/access/member.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/vm/commands/operations.h"
#include "script/vm/program.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

namespace {

constinit thread_local Value::Serials fastLoopSerials;

// Null for any other value, including objects of derived classes.
template <class T>
[[gnu::always_inline]] inline const T* ObjectOfExactType(const Value& value) {
    if (!value.KeepsObject()) [[unlikely]]
        return nullptr;
    const Object* object = value.GetObject();
    // Comparing addresses is cheaper than comparing types. Should one type have two descriptors,
    // as can happen across shared libraries, the value merely isn't recognised and takes a slower
    // way.
    return &typeid(*object) == &typeid(T) ? static_cast<const T*>(object) : nullptr;
}

[[gnu::always_inline]] inline bool TryReadNumber(const Value& value, double& number) {
    if (value.Holds<std::int32_t>()) {
        number = static_cast<std::int32_t>(value.Integer());
        return true;
    }
    // For a value that is neither an int32 nor a double the result is false, and `number` must not
    // be used.
    number = value.Real();
    return value.Holds<double>();
}

// Finds an entry of a dynamic object, and remembers where for the next time, or reads a plain field of a host object.
// Properties run host code, which is for handlers to call.
[[gnu::noinline]] bool TryReadField(Value& result, const Value& owner, const Value& key, std::int32_t& lastEntry) {
    if (const auto* object = ObjectOfExactType<as3r::AS3DynamicObject>(owner)) {
        const std::uint32_t place = object->All().PlaceOf(key.TextView());
        const auto* entry = object->All().EntryAt(place);
        if (entry == nullptr) return false;
        // Threads share the instruction, so the hint is stored atomically. Relaxed order is
        // enough: `GetField` checks the key of the entry before it believes the hint.
        std::atomic_ref(lastEntry).store(static_cast<std::int32_t>(place), std::memory_order_relaxed);
        result = entry->value;
        return true;
    }
    if (owner.Kind() != ValueKind::Object || owner.GetCollection() != nullptr) return false;
    const Object* host = owner.GetObject();
    const as3r::Member& member = as3r::FindMember(*host, key);
    // A refusal here costs only time, since the handler then reads the member in full.
    if (member.isOfAirObject || member.field == nullptr || member.field->getter != nullptr) return false;
    result = member.field->Get(host);
    return true;
}

}  // namespace

// Each operation returns the next instruction, or null if it gives up. All of them are inlined into the loop, where
// these fields live in registers.
class FastLoop::State {
public:
    using Next = const Instruction*;

    State(GSVirtualMachine& vm, Binding& binding, Value* const* spaces)
        : _vm(vm), _binding(binding), _spaces(spaces), _locals(spaces[0]), _serials(fastLoopSerials) {}
    ~State() { fastLoopSerials = _serials; }

    [[gnu::always_inline]] Next Move(const Instruction& in) { return Store(in, At(in.a)); }

    [[gnu::always_inline]] Next Swap(const Instruction& in) {
        // Unlike std::swap, this doesn't check moved-from values for a reference to release.
        Value &to = At(in.to), &from = At(in.a);
        Value old = std::move(to);
        std::construct_at(&to, std::move(from));
        // The old value of `to`, with any reference that it holds, ends up in `from`. The next
        // instruction overwrites that place and thereby releases it.
        std::construct_at(&from, std::move(old));
        return &in + 1;
    }

    [[gnu::always_inline]] Next Add(const Instruction& in) {
        const Value &a = At(in.a), &b = At(in.b);
        if (a.Holds<std::int32_t>() && b.Holds<std::int32_t>()) {
            // Two int32 operands give an int32 that wraps around: 2147483647 + 1 becomes
            // -2147483648. As soon as one operand is a double, the sum is computed in doubles.
            return StoreNumber(in, static_cast<std::int32_t>(a.Integer() + b.Integer()));
        }
        double left, right;
        if (!TryReadNumber(a, left) || !TryReadNumber(b, right)) [[unlikely]]
            return nullptr;
        return StoreNumber(in, left + right);
    }

    template <double (*operation)(double, double)>
    [[gnu::always_inline]] Next Calculate(const Instruction& in) {
        const Value& a = At(in.a);
        double left, right;
        // Unlike `Add`, this has no path for integers: 5 - 3 is computed as 5.0 - 3.0. All checks
        // come before the store, since `to` may be the same place as an operand.
        if (!TryReadNumber(a, left) || !TryReadNumber(At(in.b), right) || (in.needsDoubleLeft && !a.Holds<double>()))
            [[unlikely]]
            return nullptr;
        return StoreNumber(in, operation(left, right));
    }

    [[gnu::always_inline]] Next Count(const Instruction& in) {
        const Value& a = At(in.a);
        if (!a.Holds<std::int32_t>()) [[unlikely]]
            return nullptr;
        return StoreNumber(in, static_cast<std::int32_t>(a.Integer() + in.number));
    }

    [[gnu::always_inline]] Next GetField(const Instruction& in) {
        const Value &owner = At(in.a), &key = At(in.b);
        if (const auto* object = ObjectOfExactType<as3r::AS3DynamicObject>(owner)) [[likely]] {
            // If the key sits at entry 3, the first run tries entry 0, finds another key there,
            // and `TryReadField` stores 3 for the next time. Objects laid out differently just
            // miss and are searched again.
            const auto* entry = object->All().EntryAt(std::atomic_ref(in.number).load(std::memory_order_relaxed));
            // Compares the addresses of the keys, not their characters. An equal key stored
            // elsewhere fails this test, but `TryReadField` still finds it by its text.
            if (entry != nullptr && entry->Key().CStr() == key.TextView().data()) [[likely]]
                return Store(in, entry->value);
        }
        return TryReadField(At(in.to), owner, key, in.number) ? &in + 1 : nullptr;
    }

    [[gnu::always_inline]] Next GetElement(const Instruction& in) {
        const auto* array = ObjectOfExactType<as3r::AS3Array>(At(in.a));
        const Value& index = At(in.b);
        // An index held as a double, even a whole one such as 2.0, goes to the handler.
        if (array == nullptr || !index.Holds<std::int32_t>()) [[unlikely]]
            return nullptr;
        return Store(in, (*array)[static_cast<std::int32_t>(index.Integer())]);
    }

    template <class Test>
    [[gnu::always_inline]] Next JumpIfNumbers(const Instruction& in) {
        const Value &a = At(in.a), &b = At(in.b);
        // Integers are compared as they are; a mixed pair is compared as doubles. A test that
        // fails returns the next instruction, whereas null means that the operands weren't
        // numbers.
        if (a.Holds<std::int32_t>() && b.Holds<std::int32_t>()) [[likely]]
            return Branch(in, Test::Compare(a.Integer(), b.Integer()));
        double left, right;
        return TryReadNumber(a, left) && TryReadNumber(b, right) ? Branch(in, Test::Compare(left, right)) : nullptr;
    }

    template <class Test>
    [[gnu::always_inline]] Next JumpIfTruth(const Instruction& in) {
        // Takes a value of any kind, so this branch has no case to give up on.
        return Branch(in, Test::Holds(At(in.a)));
    }

    [[gnu::always_inline]] Next EndFor(const Instruction& in) {
        Value& counter = At(in.a);
        const Value& limit = At(in.b);
        // Both operands are checked before the counter changes; if the limit were refused
        // afterwards, the handler would count a second time. With counter 4 and limit 5 the
        // counter becomes 5 and the loop ends, while a limit of 5.5 sends it round once more.
        if (!counter.Holds<std::int32_t>() || (!limit.Holds<std::int32_t>() && !limit.Holds<double>())) [[unlikely]]
            return nullptr;
        counter.SetNumber(static_cast<std::int32_t>(counter.Integer() + 1), _serials);
        if (limit.Holds<std::int32_t>()) [[likely]]
            return Branch(in, counter.Integer() < limit.Integer());
        return Branch(in, static_cast<double>(counter.Integer()) < limit.Real());
    }

    [[gnu::always_inline]] Next EndCountedLoop(const Instruction& in) {
        Value& counter = At(in.a);
        if (!counter.Holds<std::int32_t>()) [[unlikely]]
            return nullptr;
        // Counts down before the test: a counter of 3 jumps back at 2 and at 1 and stops at 0, so
        // a body that precedes this line runs three times.
        counter.SetNumber(static_cast<std::int32_t>(counter.Integer() - 1), _serials);
        return Branch(in, counter.Integer() > 0);
    }

    [[gnu::always_inline]] Next Call(const Instruction& in) {
        // Frames stay in the vector after a return. One left by an earlier call of the same script
        // on the same stack needs only its return position, stored both as a line for handlers and
        // as an instruction for `Return`.
        if (auto* frame = ReusableFrame(_vm._depth)) [[likely]] {
            frame->ptr = in.line + 1;
            frame->resume = &in + 1;
            ++_vm._depth;
        } else {
            // `PushFrame` saves `_ptr` as the place to return to, so it has to be set first.
            _vm._ptr = in.line + 1;
            _vm.PushFrame();
        }
        return in.target;
    }

    [[gnu::always_inline]] Next Return() {
        // The frame of a call lies at the depth from which the call was made, hence one below the
        // current depth. At depth 0 this asks for -1, which `ReusableFrame` turns into a huge
        // index and answers with null.
        const auto* frame = ReusableFrame(_vm._depth - 1);
        // A frame without `resume` has only a line to go back to. The loop then stops with
        // `AtReturn`, and `RunLines` does the return.
        if (frame == nullptr || frame->resume == nullptr) [[unlikely]]
            return nullptr;
        --_vm._depth;
        return frame->resume;
    }

private:
    [[gnu::always_inline]] Value& At(const Place& place) const {
        // The branch is well predicted, so the address of a local doesn't wait for a load from the table.
        Value* base = _locals;
        if (place.GetSpace() != Place::Space::Local) [[unlikely]]
            base = _spaces[static_cast<std::size_t>(place.GetSpace())];
        // The offset is already in bytes, so no multiplication by the size of a value is needed.
        return *reinterpret_cast<Value*>(reinterpret_cast<std::byte*>(base) + place.ByteOffset());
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

    // The frame at that depth, if it already refers to the running script and its local stack.
    [[gnu::always_inline]] GSVirtualMachine::GSFunctionState* ReusableFrame(std::int32_t depth) const {
        if (static_cast<std::size_t>(depth) >= _vm._frames.size()) return nullptr;
        GSVirtualMachine::GSFunctionState* frame = _vm._frames.data() + depth;
        return frame->binding.get() == &_binding && frame->locals == _vm._locals ? frame : nullptr;
    }

    GSVirtualMachine& _vm;
    const Binding& _binding;
    Value* const* const _spaces;
    Value* const _locals;
    Value::Serials _serials;
};

FastLoop::Stop FastLoop::Run(GSVirtualMachine& vm, Binding& binding, const Instruction* in) {
    // In the order of Place::Space. No instruction writes to a constant.
    Value* const spaces[Place::spaceCount] = {vm._locals->items.data(),
                                              const_cast<Value*>(binding.program->Constants().data()),
                                              binding.cells.data(), &vm.reg, &vm.thisObj};
    State state(vm, binding, spaces);

    // Threaded dispatch: the compiler copies the jump through this table to the end of every operation.
    // clang-format off
    static const void* const labels[] = {
        &&exit, &&move, &&add, &&subtract, &&multiply, &&divide, &&remainder, &&count, &&getField, &&getElement,
        &&swap, &&jump, &&equal, &&notEqual, &&less, &&lessOrEqual, &&greater, &&greaterOrEqual, &&isTrue, &&isFalse,
        &&endFor, &&endCountedLoop, &&call, &&return_,
    };
    // This checks the number of labels but not their order, so a new opcode must be put at the
    // same position in both lists.
    static_assert(std::size(labels) == static_cast<std::size_t>(Opcode::Return) + 1);
    for (const Instruction* next = in; __builtin_expect(next != nullptr, true);) {
        in = next;
        goto *labels[static_cast<std::size_t>(in->opcode)];
    exit:           break;
    move:           next = state.Move(*in); continue;
    add:            next = state.Add(*in); continue;
    subtract:       next = state.Calculate<Subtract>(*in); continue;
    multiply:       next = state.Calculate<Multiply>(*in); continue;
    divide:         next = state.Calculate<Divide>(*in); continue;
    remainder:      next = state.Calculate<Remainder>(*in); continue;
    count:          next = state.Count(*in); continue;
    getField:       next = state.GetField(*in); continue;
    getElement:     next = state.GetElement(*in); continue;
    swap:           next = state.Swap(*in); continue;
    jump:           next = in->target; continue;
    equal:          next = state.JumpIfNumbers<Eq>(*in); continue;
    notEqual:       next = state.JumpIfNumbers<Ne>(*in); continue;
    less:           next = state.JumpIfNumbers<Lt>(*in); continue;
    lessOrEqual:    next = state.JumpIfNumbers<Le>(*in); continue;
    greater:        next = state.JumpIfNumbers<Gt>(*in); continue;
    greaterOrEqual: next = state.JumpIfNumbers<Ge>(*in); continue;
    isTrue:         next = state.JumpIfTruth<True>(*in); continue;
    isFalse:        next = state.JumpIfTruth<False>(*in); continue;
    endFor:         next = state.EndFor(*in); continue;
    endCountedLoop: next = state.EndCountedLoop(*in); continue;
    call:           next = state.Call(*in); continue;
    return_:        next = state.Return(); continue;
    }
    // clang-format on

    vm._ptr = in->line;
    return in->opcode == Opcode::Return ? Stop::AtReturn : Stop::AtLineForHandler;
}

}  // namespace rail::gs
