#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/object/ref.h"
#include "base/value/callable.h"
#include "script/dynamic/script_context.h"

namespace rail {
class Class;
class Method;
}  // namespace rail

namespace rail::as3r {

class AS3Array;

// The scripts' function value. This base class calls a reflected method on the receiver that the caller passes. In some
// subclasses `apply` and `call` treat a wrong argument count differently.
class MethodClosure : public Callable {
public:
    MethodClosure() = default;  // empty; calling it throws
    explicit MethodClosure(const Method& info);
    MethodClosure(const Method& info, std::int32_t length);

    // Calls with all parameters at their defaults.
    Value apply(const Value& obj = {}) { return RunWithDefaults(obj); }
    Value call(const Value& obj = {}) { return RunWithDefaults(obj); }
    Value apply(const Value& obj, const AS3Array& ary) { return RunApplyArray(obj, ary); }
    Value apply(const Value& obj, std::span<const Value> args) { return RunApply(obj, args); }
    Value call(const Value& obj, std::span<const Value> args) { return RunCall(obj, args); }
    Value Call(std::span<const Value> arguments) final { return RunCall({}, arguments); }

    // Conversions to plain functions. The last two use the unbound method, so an instance method takes its object
    // first. They take exactly the parameters in `types`, up to five; for `MakeFuncN` the result type comes last.
    Shared<Callable> MaskAction0();
    void apply0() { apply(); }
    Shared<Callable> MakeActionN(std::vector<const Class*> types) const;
    Shared<Callable> MakeFuncN(std::vector<const Class*> types) const;

    std::int32_t Length() const { return _length; }  // the declared parameter count
    const Method* Info() const { return _info; }
    const Method& GetInfo() const;  // throws NullReferenceException if empty
    const String& FuncName() const { return _funcName; }
    // The closure's owner. A weak reference, because the owner usually holds the closure.
    const Ref<Object>& SavedSelf() const { return _saveSelf; }
    // Compares function name and owner. Bound methods have no owner, so two with the same name are equal even if their
    // receivers differ.
    static bool equals(const MethodClosure* one, const MethodClosure* two);

    std::string ToText() const override;  // the method's name and parameters

protected:
    MethodClosure(const Ref<Object>& self, String funcName, std::int32_t length);

    virtual Value RunWithDefaults(const Value& obj);
    virtual Value RunApplyArray(const Value& obj, const AS3Array& ary);
    virtual Value RunApply(const Value& obj, std::span<const Value> args);
    virtual Value RunCall(const Value& obj, std::span<const Value> args) { return RunApply(obj, args); }

private:
    const Method* _info = nullptr;
    std::int32_t _length = 0;
    String _funcName;
    Ref<Object> _saveSelf;
};

enum class Defaults : bool { Off, On };

// A reflected method bound to a receiver, which it keeps alive. Reading a method as a property returns one of these.
// With defaults on, missing arguments take the method's defaults.
class BindingMethodClosure final : public MethodClosure, public Holder {
public:
    BindingMethodClosure(const Value& saveThis, const Method& info, Defaults defaults);
    // The method must not be overloaded. If `saveThis` is a class, it is a static method.
    BindingMethodClosure(const Value& saveThis, const String& funcName, std::int32_t length, Defaults defaults);
    ~BindingMethodClosure() override { Release(_saveThis); }

    const Value& SavedThis() const { return _saveThis; }

    void ForEachHeld(const std::function<void(const Value&)>& visit) const override { visit(_saveThis); }
    void ReleaseHeld() override { _saveThis = {}; }

private:
    Value RunWithDefaults(const Value& obj) override;
    Value RunApplyArray(const Value& obj, const AS3Array& ary) override;
    Value RunApply(const Value& obj, std::span<const Value> args) override;
    Value RunCall(const Value& obj, std::span<const Value> args) override;

    // Fills in missing arguments if defaults are on.
    std::vector<Value> Completed(std::span<const Value> args) const;

    Value _saveThis;
    bool _hasDefaults;
};

// Wraps any other C++ or Lua function as a closure. Two wrappers of the same function are equal.
class DelegateClosure final : public MethodClosure {
public:
    explicit DelegateClosure(Shared<Callable> delegate);
    static Shared<MethodClosure> From(const Shared<Callable>& function);  // returns a closure unchanged

private:
    Value RunWithDefaults(const Value& obj) override;
    Value RunApply(const Value& obj, std::span<const Value> args) override;

    Shared<Callable> _delegate;
};

}  // namespace rail::as3r
