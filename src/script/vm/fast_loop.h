#pragma once

namespace rail::gs {

class GSVirtualMachine;
struct Binding;
struct Instruction;

// Runs fast code from `in` until it can't go on, and leaves the machine's pointer at the line to continue with.
class FastLoop {
public:
    enum class Stop : bool {
        AtLineForHandler,
        AtReturn,  // its value is in the register already, so the line must not run again
    };

    static Stop Run(GSVirtualMachine& vm, Binding& binding, const Instruction* in);

private:
    class State;
};

}  // namespace rail::gs
