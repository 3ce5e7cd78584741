/*
 * Runs the scripts' function values. The public apply and call lead to the virtual Run methods:
 * the base class uses the receiver it is given, a bound closure ignores that one and uses its
 * saved receiver, and a delegate closure forwards to another callable. Complete fits the number of
 * arguments and InvokeAdapted their types, but some paths skip one or both. MethodFunction stands
 * apart: it turns an unbound method into a function whose argument count and types are checked
 * strictly.
 */
#include "script/access/closures.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "engine/log/log.h"
#include "script/access/argument_fitting.h"
#include "script/access/member.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

namespace rail::as3r {

namespace {

// A copy, because the callee may change the array, as in `a.push.apply(a, a)`.
std::vector<Value> Elements(const AS3Array& array) { return std::move(array.ToNativeArray()->items); }

const Method& FindMethod(const Value& saveThis, const String& name) {
    const Member member = FindMember(saveThis, name);
    const std::string type(member.type->Name());
    // Tested before the null check, so an overloaded name is reported as ambiguous and not as
    // missing.
    if (member.isOverloaded) {
        throw AmbiguousMatchException(type + " has several methods " + name.Str());
    }
    if (member.method == nullptr) {
        engine::Log::Error("MethodClosure::ctor info == null");
        throw NullReferenceException(type + " has no method " + name.Str());
    }
    return *member.method;
}

void CheckReceiver(const Method& method, const Value& self) {
    // A null receiver passes here even for an instance method. Only an object of another class is
    // rejected.
    if (method.isStatic || self.IsNull() || WideCast::isType(self, *method.owner)) return;
    throw ArgumentException(method.Describe() + " belongs to " + std::string(method.owner->Name()) +
                            " and can't be called on " + Describe(self));
}

// An unbound reflected method with the given parameter types.
class MethodFunction final : public Callable {
public:
    MethodFunction(const Method& method, std::vector<const Class*> types, bool hasResult)
        : _method(method), _types(std::move(types)) {
        // The receiver's type counts towards the five, so an instance method can have at most four
        // parameters here.
        if (_types.size() > 5 || std::ranges::count(_types, nullptr) > 0) {
            throw NullArgumentException("a function needs up to five types, none of them null");
        }
        const bool returnsValue = method.signature->result != nullptr;
        // An instance method needs one type more than it has parameters: with two parameters,
        // _types must hold three entries, the receiver's first.
        if (returnsValue != hasResult || _types.size() != method.signature->parameters.size() + OwnCount()) {
            throw ArgumentException(Format("{0} can't be a function of {1} arguments with{2} a result",
                                           method.Describe(), _types.size(), hasResult ? "" : "out"));
        }
    }

    Value Call(std::span<const Value> arguments) override {
        if (arguments.size() != _types.size()) {
            throw ParameterCountException(Format("{0} was called with {1} arguments instead of {2}", _method.Describe(),
                                                 arguments.size(), _types.size()));
        }
        for (std::size_t i = 0; i < arguments.size(); ++i) {
            // Null passes for every type at this point, and Invoke still matches it against the
            // parameter. Nothing is converted.
            if (arguments[i].IsNull() || WideCast::isType(arguments[i], *_types[i])) continue;
            throw ArgumentException(
                Format("{0} expects a {1}, got {2}", _method.Describe(), _types[i]->Name(), Describe(arguments[i])));
        }
        // The count check above and the constructor ensure that arguments[0] exists for an
        // instance method. It becomes the receiver, and subspan drops it from the arguments.
        const Value self = OwnCount() == 0 ? Value() : arguments[0];
        CheckReceiver(_method, self);
        return Invoke(_method, self, arguments.subspan(OwnCount()));
    }

private:
    std::size_t OwnCount() const { return _method.isStatic ? 0 : 1; }  // the receiver argument, if any

    // Held by reference, so the Method must outlive this function.
    const Method& _method;
    std::vector<const Class*> _types;
};

}  // namespace

MethodClosure::MethodClosure(const Method& info)
    : MethodClosure(info, static_cast<std::int32_t>(info.signature->parameters.size())) {}

MethodClosure::MethodClosure(const Method& info, std::int32_t length)
    : _info(&info), _length(length), _funcName(info.name) {}

MethodClosure::MethodClosure(const Ref<Object>& self, String funcName, std::int32_t length)
    : _length(length), _funcName(std::move(funcName)), _saveSelf(self) {}

bool MethodClosure::equals(const MethodClosure* one, const MethodClosure* two) {
    // Two null closures are equal, and a null one never equals a real one.
    if (one == nullptr || two == nullptr) return one == two;
    return one->_funcName == two->_funcName && one->_saveSelf == two->_saveSelf;
}

Shared<Callable> MethodClosure::MaskAction0() {
    // The lambda holds a shared reference, so the closure lives as long as the returned function.
    // The call stays virtual, so a bound closure still runs on its saved receiver.
    return MakeShared<BoundFunction<void>>([closure = Shared<MethodClosure>(this)] { closure->apply(); });
}

Shared<Callable> MethodClosure::MakeActionN(std::vector<const Class*> types) const {
    return MakeShared<MethodFunction>(GetInfo(), std::move(types), false);
}

Shared<Callable> MethodClosure::MakeFuncN(std::vector<const Class*> types) const {
    // Must come before pop_back, which is undefined on an empty vector.
    if (types.empty()) throw NullArgumentException("a function with a result needs a result type");
    types.pop_back();  // the result type isn't needed
    return MakeShared<MethodFunction>(GetInfo(), std::move(types), true);
}

std::string MethodClosure::ToText() const { return _info == nullptr ? _funcName.Str() : _info->Describe(); }

const Method& MethodClosure::GetInfo() const {
    if (_info == nullptr) throw NullReferenceException("call of a closure without a method");
    return *_info;
}

Value MethodClosure::RunWithDefaults(const Value& obj) {
    // GetInfo throws for an empty closure, so the uses of _info below never meet null.
    CheckReceiver(GetInfo(), obj);
    // With no arguments given, Complete supplies the declared defaults, and a required parameter
    // becomes undefined.
    return Invoke(*_info, obj, Complete(*_info, {}, _info->signature->parameters.size()));
}

Value MethodClosure::RunApply(const Value& obj, std::span<const Value> args) {
    CheckReceiver(GetInfo(), obj);
    const std::size_t count = _info->signature->parameters.size();
    // The exact count goes to Invoke without any type conversion. For a method with two
    // parameters, two arguments must match as they are, while one or three are first filled or cut
    // to two and then converted if needed.
    return args.size() == count ? Invoke(*_info, obj, args) : InvokeAdapted(*_info, obj, Complete(*_info, args, count));
}

Value MethodClosure::RunApplyArray(const Value& obj, const AS3Array& ary) { return RunApply(obj, Elements(ary)); }

BindingMethodClosure::BindingMethodClosure(const Value& saveThis, const Method& info, Defaults defaults)
    : MethodClosure(info), _saveThis(saveThis), _hasDefaults(defaults == Defaults::On) {}

BindingMethodClosure::BindingMethodClosure(const Value& saveThis, const String& funcName, std::int32_t length,
                                           Defaults defaults)
    : MethodClosure(FindMethod(saveThis, funcName), length),
      _saveThis(saveThis),
      _hasDefaults(defaults == Defaults::On) {
    // The base class has already run FindMethod, so Info() isn't null here. A negative length
    // turns into a huge unsigned number and throws as well. A length below the parameter count is
    // accepted, and Completed then yields only that many arguments.
    if (_hasDefaults && static_cast<std::size_t>(length) > Info()->signature->parameters.size()) {
        throw OutOfRangeException(Info()->Describe() + " has no defaults for " + std::to_string(length) +
                                  " parameters");
    }
}

std::vector<Value> BindingMethodClosure::Completed(std::span<const Value> args) const {
    // Without defaults the arguments pass through in whatever number they came, and the call
    // itself has to accept or reject them.
    if (!_hasDefaults) return {args.begin(), args.end()};
    const auto length = static_cast<std::size_t>(Length());
    // Complete would silently drop the surplus, so too many arguments must be rejected first.
    if (args.size() > length) {
        throw OutOfRangeException(Info()->Describe() + " takes " + std::to_string(length) + " arguments, got " +
                                  std::to_string(args.size()));
    }
    return Complete(*Info(), args, length);
}

Value BindingMethodClosure::RunWithDefaults(const Value&) { return Invoke(*Info(), _saveThis, Completed({})); }

Value BindingMethodClosure::RunApply(const Value&, std::span<const Value> args) {
    // An exact count needs no filling, which saves the copy that Completed makes.
    if (static_cast<std::int32_t>(args.size()) == Length()) return InvokeAdapted(*Info(), _saveThis, args);
    return InvokeAdapted(*Info(), _saveThis, Completed(args));
}

// Unlike the span version, this one logs an Error and returns null, so the caller can't tell such
// a failure from a null result. Exceptions that aren't an Error still propagate.
Value BindingMethodClosure::RunApplyArray(const Value&, const AS3Array& ary) {
    const std::vector<Value> elements = Elements(ary);
    const auto length = static_cast<std::size_t>(Length());
    try {
        if (elements.size() == length) return InvokeAdapted(*Info(), _saveThis, elements);
        if (_hasDefaults) return InvokeAdapted(*Info(), _saveThis, Completed(elements));
        // Without defaults the list is still brought to the declared length: for a length of
        // three, five elements are cut to the first three, and a single one is followed by two
        // undefined values.
        std::vector<Value> arguments(elements.begin(), elements.begin() + std::min(elements.size(), length));
        arguments.resize(length, Value::Undefined());
        return InvokeAdapted(*Info(), _saveThis, arguments);
    } catch (const Error& error) {
        TZKRLogDebugger::fatalError(error);
        return {};
    }
}

// Goes through Invoke on every path, so the argument types must match as given, whereas apply
// converts them.
Value BindingMethodClosure::RunCall(const Value&, std::span<const Value> args) {
    if (_hasDefaults) {
        if (static_cast<std::int32_t>(args.size()) == Length()) return Invoke(*Info(), _saveThis, args);
        return Invoke(*Info(), _saveThis, Completed(args));
    }
    try {
        return Invoke(*Info(), _saveThis, args);
    } catch (const Exception& error) {
        // The new exception adds the class and method to the message and trace. The original
        // exception type is lost, so callers can't catch by it.
        throw Exception(Format("{0}\n{1}\nBindingMethodClosure::类:{2} 方法:{3}\n{0}", error.Message(), error.Trace(),
                               Info()->owner->Name(), Info()->name));
    }
}

// The wrapped function serves as its own owner, which lets equals recognize two wrappers of it.
// The base class is initialized before _delegate, so the parameter is still intact when it is read
// there and is moved only afterwards. It must not be null, which From ensures.
DelegateClosure::DelegateClosure(Shared<Callable> delegate)
    : MethodClosure(Ref<Object>(delegate.Get()), String(delegate->ToText()), 0), _delegate(std::move(delegate)) {}

Shared<MethodClosure> DelegateClosure::From(const Shared<Callable>& function) {
    // The cast yields null for a null function too, which then comes back as a null closure.
    if (auto* closure = dynamic_cast<MethodClosure*>(function.Get())) return Shared<MethodClosure>(closure);
    return function ? MakeShared<DelegateClosure>(function) : nullptr;
}

Value DelegateClosure::RunWithDefaults(const Value&) { return _delegate->Call({}); }

// The array form and call aren't overridden, so the base versions bring them here as well.
Value DelegateClosure::RunApply(const Value&, std::span<const Value> args) { return _delegate->Call(args); }

}  // namespace rail::as3r
