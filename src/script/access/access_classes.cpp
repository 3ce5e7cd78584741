/*
 * Registers the closure classes, MethodObject and FRef under names that start with "as3R.".
 * DescribeAccess is the entry point: it runs DescribeClosures, then adds FRef's static functions
 * and finally its flag values. Many entries point straight at a C++ member; lambdas are used where
 * an overload must be picked, a parameter adapted or a null pointer rejected. The registered name
 * can differ from the C++ one, as with ToString, which calls ToText.
 */
#include "script/access/access_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "script/access/closures.h"
#include "script/access/f_ref.h"
#include "script/access/method_object.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

// The names "apply" and "call" are registered once for each supported parameter list. Each lambda
// spells out its parameter types, because the address of an overloaded method would be ambiguous
// without a cast.
void DescribeClosures(ClassRegistry& classes) {
    classes.Add<MethodClosure>("as3R.MethodClosure")
        .Property("Length", &MethodClosure::Length)
        .Property("funcName", &MethodClosure::FuncName)
        .Method("apply", +[](MethodClosure& closure, const Value& obj) { return closure.apply(obj); }, {nullptr})
        .Method(
            "apply",
            +[](MethodClosure& closure, const Value& obj, const AS3Array& ary) { return closure.apply(obj, ary); })
        .Method(
            "apply", +[](MethodClosure& closure, const Value& obj,
                         const std::vector<Value>& args) { return closure.apply(obj, args); })
        .Method("call", +[](MethodClosure& closure, const Value& obj) { return closure.call(obj); }, {nullptr})
        .Method(
            "call", +[](MethodClosure& closure, const Value& obj,
                        const std::vector<Value>& args) { return closure.call(obj, args); })
        .Method("MaskAction0", &MethodClosure::MaskAction0)
        .Method("apply0", &MethodClosure::apply0)
        .Method("MakeActionN", &MethodClosure::MakeActionN)
        .Method("MakeFuncN", &MethodClosure::MakeFuncN)
        .Method("ToString", &MethodClosure::ToText)
        .Static("equals", &MethodClosure::equals);
    // Offers two ways to bind a this value: to the method info taken from an existing closure, or
    // to a function name with an explicit length. In both, the flag is wrapped in Defaults, which
    // gives it a type of its own in the constructor call.
    classes.Add<BindingMethodClosure, MethodClosure>("as3R.BindingMethodClosure")
        .Constructor(+[](const Value& saveThis, const MethodClosure& parent, bool hasDefaultParamters) {
            return MakeShared<BindingMethodClosure>(saveThis, parent.GetInfo(), Defaults{hasDefaultParamters});
        })
        .Constructor(+[](const Value& saveThis, const String& funcName, std::int32_t length, bool hasDefaultParamters) {
            return MakeShared<BindingMethodClosure>(saveThis, funcName, length, Defaults{hasDefaultParamters});
        })
        .Property("saveThis", &BindingMethodClosure::SavedThis);
    // Can be constructed only from a shared Callable; the remaining members come from the
    // MethodClosure base.
    classes.Add<DelegateClosure, MethodClosure>("as3R.DelegateClosure").Constructor<const Shared<Callable>&>();
    // An object can be created empty and given its callbacks through the two fields, or created
    // directly from a function that takes the arguments and returns a Value.
    classes.Add<MethodObject>("as3R.MethodObject")
        .Constructor<>()
        .Constructor(+[](const std::function<Value(const MethodObject::Arguments&)>& cb) {
            return MakeShared<MethodObject>(cb);
        })
        .Field("cbAction", &MethodObject::cbAction)
        .Field("cbFunc", &MethodObject::cbFunc)
        .Method("apply", &MethodObject::apply)
        .Method("call", &MethodObject::call);
}

}  // namespace

void DescribeAccess(ClassRegistry& classes) {
    DescribeClosures(classes);
    // The builder is kept in a variable because the flags are added in a loop after the chained
    // calls.
    auto access = classes.Add<FRef>("as3R.FRef");
    // In this chain callProperty takes its argument list by value, so FRef works on a separate
    // vector and can't change the caller's.
    access.Static("getProperty", &FRef::getProperty)
        .Static("getStringProperty", &FRef::getStringProperty)
        .Static("setProperty", &FRef::setProperty)
        .Static(
            "callProperty", +[](const Value& from, const Value& key,
                                std::vector<Value> objs) { return FRef::callProperty(from, key, objs); })
        .Static("hasOwnProperty", &FRef::hasOwnProperty)
        .Static("selfAdd", &FRef::selfAdd)
        .Static("selfSub", &FRef::selfSub)
        .Static("selfMul", &FRef::selfMul)
        .Static("selfDiv", &FRef::selfDiv)
        .Static("selfMod", &FRef::selfMod)
        .Static("incAndGet", &FRef::incAndGet)
        .Static("decAndGet", &FRef::decAndGet)
        .Static("getThenInc", &FRef::getThenInc)
        .Static("getThenDec", &FRef::getThenDec)
        .Static("getDebugName", &FRef::getDebugName)
        .Static(
            "Util",
            +[](const Class* type, const Value& src, std::string_view methodName, const std::vector<Value>& args) {
                // The registered function takes a pointer, which may be null, but FRef::Util takes
                // a reference. The check has to come before the dereference, so that a missing
                // type ends in an exception and not in undefined behaviour.
                if (type == nullptr) throw NullArgumentException("Util was called without a type");
                return FRef::Util(*type, src, methodName, args);
            });
    // Pairs each registered name with the address of the constant, not with a copy of its value.
    // The addresses refer to static members, so they stay valid after this function returns. A
    // further flag needs just another row here.
    static constexpr std::pair<std::string_view, const std::int32_t*> flags[] = {
        {"BINDING_FLAGS_TYPE", &FRef::BINDING_FLAGS_TYPE},
        {"BINDING_FLAGS_INSTANCE", &FRef::BINDING_FLAGS_INSTANCE},
        {"BINDING_FLAGS_TYPE_REC", &FRef::BINDING_FLAGS_TYPE_REC},
        {"BINDING_FLAGS_INSTANCE_REC", &FRef::BINDING_FLAGS_INSTANCE_REC},
        {"BINDING_FLAGS_ALL", &FRef::BINDING_FLAGS_ALL},
        {"BINDING_FLAGS_ALL_REC", &FRef::BINDING_FLAGS_ALL_REC},
    };
    for (const auto& [name, value] : flags) access.StaticField(name, value);
}

}  // namespace rail::as3r
