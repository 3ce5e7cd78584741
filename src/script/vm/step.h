#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "script/vm/program.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

// A fixed number of values; a few need no allocation.
class ValueBuffer {
public:
    explicit ValueBuffer(std::size_t count)
        : _many(count > _few.size() ? count : 0), _values(_many.empty() ? _few.data() : _many.data(), count) {}
    ValueBuffer(const ValueBuffer&) = delete;
    ValueBuffer& operator=(const ValueBuffer&) = delete;

    std::span<Value> Values() { return _values; }

private:
    std::array<Value, 6> _few;
    std::vector<Value> _many;
    std::span<Value> _values;
};

// What a handler sees of the line that it runs: the operands, which it takes from left to right, and the machine. The
// operands are copies, so they stay valid whatever a called host method does to the machine.
class Step {
public:
    Step(GSVirtualMachine& machine, Binding& binding, const BoundLine& line);

    // Operands. Beyond the last one they are null.
    const Value& Next() { return _next < _operands.size() ? _operands[_next++] : _missing; }
    std::int32_t NextSlot();  // throws unless it is an int32
    std::int32_t NextLine();
    const Path& NextPath();
    const Formula& NextFormula();
    std::size_t Remaining() const { return _operands.size() - _next; }
    std::span<Value> Rest() { return _operands.subspan(std::exchange(_next, _operands.size())); }
    const BoundLine& Bound() const { return _line; }
    Script& GetScript() const { return *_binding.script; }

    // Data
    Value Local(std::int32_t slot) const { return vm.getMemByStackIndex(slot); }
    void SetLocal(std::int32_t slot, Value value) { vm.SetLocal(slot, std::move(value)); }
    void SetByName(std::string_view name, Value value);
    void Inject(Value value) { _binding.cells[_line.injected.Index()] = std::move(value); }

    // Control
    void Jump(std::int32_t line) { vm._ptr = line; }
    void SkipNextStatement() { vm._ptr = _binding.program->LineAfterStatement(vm._ptr); }
    bool JudgeFailed() const { return vm._judgeFail; }
    void SetJudgeFailed(bool failed) { vm._judgeFail = failed; }
    void Call(std::int32_t line, std::span<const Value> arguments);
    Value CallSuper(const Value& entry, std::span<const Value> arguments) { return vm.CallSuper(entry, arguments); }
    void Return(std::int32_t levels) { vm.Return(levels); }
    void EnterTry(std::int32_t slot, std::int32_t body, std::int32_t catchLine,
                  std::optional<std::int32_t> finallyLine);
    void Sleep(std::int32_t ticks) { vm.Sleep(ticks); }
    void PauseOneTick();

    GSVirtualMachine& vm;

private:
    template <class Kind>
    const Kind& NextOfKind(std::string_view what);

    Binding& _binding;
    const BoundLine& _line;
    ValueBuffer _buffer;
    const std::span<Value> _operands = _buffer.Values();
    std::size_t _next = 0;
    static const Value _missing;
};

// Returns the value if it has exactly that kind. Otherwise throws NullReferenceException or InvalidCastException.
const Value& ExpectKind(ValueKind kind, const Value& value);

template <class T>
T Exactly(const Value& value) {
    const Value& number = ExpectKind(Value::KindOfNumber<T>(), value);
    return std::is_floating_point_v<T> ? static_cast<T>(number.Real()) : static_cast<T>(number.Integer());
}

}  // namespace rail::gs
