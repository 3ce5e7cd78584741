#pragma once

#include <span>
#include <string_view>

#include "base/object/shared.h"
#include "base/value/value.h"

namespace rail::gs {
class GSCpu;
class GSVirtualMachine;
}  // namespace rail::gs

namespace rail {

// Runs the script texts that a developer types or sends, on a machine of its own.
class ScriptExecutor {
public:
    ScriptExecutor(Shared<gs::GSCpu> cpu, const String& name);
    ~ScriptExecutor();

    // Runs from the first line and returns the register. Throws what the compiler or the script throws, and stays
    // usable.
    Value Execute(std::string_view source, std::span<const Value> args = {});

private:
    Shared<gs::GSVirtualMachine> _machine;
};

}  // namespace rail
