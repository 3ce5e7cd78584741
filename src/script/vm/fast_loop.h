#pragma once

namespace rail::gs {

class GSVirtualMachine;
struct Binding;
struct Instruction;

// Runs fast code from `start` until it can't go on, and leaves the machine's pointer at the line to continue with.
class FastLoop {
public:
    enum class Stop : bool { AtLineForHandler, AfterReturn };

    static Stop Run(GSVirtualMachine& vm, Binding& binding, const Instruction* start);

private:
    class State;
};

}  // namespace rail::gs
