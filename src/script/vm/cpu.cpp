/*
 * Gives commands tolerant access to their operands and passes a CPU's requests on to the machine
 * it is attached to.
 */
#include "script/vm/cpu.h"

#include "script/dynamic/script_error.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

const Value& Arguments::operator[](std::size_t index) const {
    // Static, so that the returned reference outlives the call.
    static const Value missing{};
    return index < _values.size() ? _values[index] : missing;
}

// Clamped because `subspan` is undefined for an offset beyond the end: index 5 of 2 values becomes
// 2.
std::span<const Value> Arguments::From(std::size_t index) const { return _values.subspan(std::min(index, Count())); }

Value GSCpu::exec(Arguments args) { throw as3r::Error("GSVM无法执行命令" + TextOf(args[0]).Str()); }

GSVirtualMachine* GSCpu::getVM() const { return _vm.Get(); }

void GSCpu::setVM(GSVirtualMachine* machine) { _vm = machine; }

GSVirtualMachine& GSCpu::VM() const { return *_vm; }

const Value& GSCpu::getReg() const { return _vm->getReg(); }

void GSCpu::setMemWithCpuOgArgs(std::int32_t index, const Value& value) { _vm->setMemWithCpuOgArgs(index, value); }

}  // namespace rail::gs
