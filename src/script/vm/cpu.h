#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "script/dynamic/air_object.h"

namespace rail::gs {

class GSVirtualMachine;

// The operands of a host command; the first is the command's name. Valid during the call only.
class Arguments {
public:
    Arguments(std::span<const Value> values) : _values(values) {}

    std::size_t Count() const { return _values.size(); }
    const Value& operator[](std::size_t index) const;      // null beyond the end
    std::span<const Value> From(std::size_t index) const;  // empty beyond the end

private:
    std::span<const Value> _values;
};

// Connects a machine to its host: it runs the commands that the compiler doesn't know.
class GSCpu : public as3r::AirObject {
public:
    // The result becomes the register. This version knows no command and throws as3r::Error.
    virtual Value exec(Arguments args);
    virtual void destroy() { setVM(nullptr); }

    // The top machine, also while one of its sub-machines runs. Null before the first and after its end.
    GSVirtualMachine* getVM() const;
    virtual void setVM(GSVirtualMachine* machine);

    // These throw NullReferenceException without a machine.
    GSVirtualMachine& VM() const;
    const Value& getReg() const;
    // Writes to the variable that the running line passed as operand `index`; does nothing for a constant.
    void setMemWithCpuOgArgs(std::int32_t index, const Value& value);

private:
    Ref<GSVirtualMachine> _vm;
};

}  // namespace rail::gs
