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

// The function value of scripts, here over a described method that is called on whatever receiver
// the caller gives. `apply` and `call` differ in how some kinds take a wrong number of arguments.
class MethodClosure : public Callable {
public:
    MethodClosure() = default;  // without a method; to call it fails
    explicit MethodClosure(const Method& info);
    MethodClosure(const Method& info, std::int32_t length);

    // Every parameter takes its default.
    Value apply(const Value& obj = {}) { return RunWithDefaults(obj); }
    Value call(const Value& obj = {}) { return RunWithDefaults(obj); }
    Value apply(const Value& obj, const AS3Array& ary) { return RunApplyArray(obj, ary); }
    Value apply(const Value& obj, std::span<const Value> args) { return RunApply(obj, args); }
    Value call(const Value& obj, std::span<const Value> args) { return RunCall(obj, args); }
    Value Call(std::span<const Value> arguments) final { return RunCall({}, arguments); }

    // As plain functions. The last two are made of the method alone, so that one of an object takes the object first;
    // they take exactly what `types` says, up to five, and `MakeFuncN` has the type of its result behind these.
    Shared<Callable> MaskAction0();
    void apply0() { apply(); }
    Shared<Callable> MakeActionN(std::vector<const Class*> types) const;
    Shared<Callable> MakeFuncN(std::vector<const Class*> types) const;

    std::int32_t Length() const { return _length; }  // how many arguments it declares
    const Method* Info() const { return _info; }
    const Method& GetInfo() const;  // throws NullReference if there is none
    const String& FuncName() const { return _funcName; }
    // The object that the closure belongs to. It isn't kept alive: most owners keep the closure.
    const Ref<Object>& SavedSelf() const { return _saveSelf; }
    // Whether both have the same function name and owner. So two methods bound to different objects
    // pass for one function if they share their name, as neither has an owner.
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

// A described method with its receiver, which the closure keeps; what a method reads as. With
// defaults on, missing arguments take those that the method declares.
class BindingMethodClosure final : public MethodClosure, public Holder {
public:
    BindingMethodClosure(const Value& saveThis, const Method& info, Defaults defaults);
    // The method of that name, which must have no overloads; of a class value a static one.
    BindingMethodClosure(const Value& saveThis, const String& funcName, std::int32_t length, Defaults defaults);
    ~BindingMethodClosure() override { Release(_saveThis); }

    const Value& SavedThis() const { return _saveThis; }

    void EachHeld(const std::function<void(const Value&)>& visit) const override { visit(_saveThis); }
    void LetGo() override { _saveThis = {}; }

private:
    Value RunWithDefaults(const Value& obj) override;
    Value RunApplyArray(const Value& obj, const AS3Array& ary) override;
    Value RunApply(const Value& obj, std::span<const Value> args) override;
    Value RunCall(const Value& obj, std::span<const Value> args) override;

    // Arguments that are missing take their defaults, if these are on.
    std::vector<Value> Completed(std::span<const Value> args) const;

    Value _saveThis;
    bool _hasDefaults;
};

// Any other function of the program or of Lua, as a closure. It owns itself, so to speak: two over
// the same function are equal.
class DelegateClosure final : public MethodClosure {
public:
    explicit DelegateClosure(Shared<Callable> delegate);
    static Shared<MethodClosure> From(const Shared<Callable>& function);  // a closure stays what it is

private:
    Value RunWithDefaults(const Value& obj) override;
    Value RunApply(const Value& obj, std::span<const Value> args) override;

    Shared<Callable> _delegate;
};

}  // namespace rail::as3r
