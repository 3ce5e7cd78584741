#include "script/vm/function_shell.h"

namespace rail::gs {

namespace {

bool IsFixedParameterCount(std::int32_t count) { return count >= 1 && count <= 3; }

}  // namespace

GSVMFunctionShell::GSVMFunctionShell(GSVirtualMachine& vm, std::int32_t callbackPtr, std::int32_t parameterCount)
    : MethodClosure(Ref<Object>(vm), "onCall#" + std::to_string(callbackPtr),
                    IsFixedParameterCount(parameterCount) ? parameterCount : 1),
      _vm(vm),
      _saveScript(vm.script()),
      _saveThis(vm.thisObj),
      _callbackPtr(callbackPtr),
      _hasFixedCount(IsFixedParameterCount(parameterCount)) {}

Value GSVMFunctionShell::onCall(std::span<const Value> args) {
    if (!_vm || _vm->destroied()) return true;
    return _vm->runScript(_saveScript,
                          {.ptr = _callbackPtr, .thisObj = _saveThis, .callAsFunction = true, .args = args});
}

Value GSVMFunctionShell::RunApply(const Value&, std::span<const Value> args) {
    if (!_hasFixedCount) return onCall(args);
    std::vector<Value> fitted(args.begin(), args.end());
    fitted.resize(static_cast<std::size_t>(Length()), Value::Undefined());
    return onCall(fitted);
}

}  // namespace rail::gs
