#pragma once

#include <cstdint>
#include <span>

#include "script/access/closures.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

// A script function as a closure for the host. The function sees its arguments as $__param0, $__param1, ...
//
// It keeps the script and the this object that the machine had when it was made, but only a weak reference to the
// machine. Once that is destroyed or gone, calls return true and run nothing.
class GSVMFunctionShell final : public as3r::MethodClosure, public as3r::Holder {
public:
    // With 1 to 3 parameters, calls are padded or cut to that many arguments; otherwise all are passed.
    GSVMFunctionShell(GSVirtualMachine& vm, std::int32_t callbackPtr, std::int32_t parameterCount = 0);
    ~GSVMFunctionShell() override { Release(_saveThis); }

    Value onCall(std::span<const Value> args);

    void ForEachHeld(const std::function<void(const Value&)>& visit) const override { visit(_saveThis); }
    void ReleaseHeld() override { _saveThis = {}; }

private:
    Value RunWithDefaults(const Value& obj) override { return RunApply(obj, {}); }
    Value RunApply(const Value& obj, std::span<const Value> args) override;

    Ref<GSVirtualMachine> _vm;
    Shared<Script> _saveScript;
    Value _saveThis;
    std::int32_t _callbackPtr;
    bool _hasFixedCount;
};

}  // namespace rail::gs
