/*
 * Fits script arguments to reflected methods and then calls them. Complete settles how many
 * arguments there are, while InvokeAdapted converts their types if they don't match as given.
 * Converted arguments end in Invoke, which matches them once more before the call.
 */
#include "script/access/argument_fitting.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/value/conversion.h"
#include "script/access/member.h"

namespace rail::as3r {

namespace {

// Leaves a value alone if the parameter isn't plain or the kind already agrees. A mismatch that
// remains is reported by Invoke.
Value Adapt(const Type& type, const Value& argument) {
    if (!IsPlain(type) || argument.Kind() == type.kind) return argument;
    return type.kind == ValueKind::Text ? Value(TextOf(argument)) : ConvertTo(type.kind, argument);
}

}  // namespace

// The range test depends on the order in which ValueKind declares its members.
bool IsPlain(const Type& type) {
    return type.kind >= ValueKind::Bool && type.kind <= ValueKind::Text && type.slot == nullptr;
}

Value ChangeType(ValueKind kind, const Value& given) {
    if (given.IsNull()) {
        if (kind == ValueKind::Text) return {};
        throw InvalidCastException("Null object cannot be converted to a value type.");
    }
    if (IsConvertible(given)) return ConvertTo(kind, given);
    throw InvalidCastException("expected " + std::string(KindName(kind)) + ", got " + Describe(given));
}

std::vector<Value> Complete(const Method& method, std::span<const Value> given, std::size_t count) {
    std::vector<Value> arguments(given.begin(), given.begin() + std::min(given.size(), count));
    const std::size_t required = method.RequiredCount();
    while (arguments.size() < count) {
        const std::size_t at = arguments.size();
        // The defaults cover only the optional parameters, so their index starts after the
        // required ones. With one required parameter out of three fixed ones, position 2 reads
        // defaults[1].
        arguments.push_back(at >= required && at < method.signature->FixedCount() ? method.defaults[at - required]
                                                                                  : Value::Undefined());
    }
    return arguments;
}

Value Invoke(const Method& method, const Value& self, std::span<const Value> arguments) {
    if (method.Match(arguments) == 0) {
        const Method* const overloads[] = {&method};
        ThrowNoOverload(overloads, method.name, arguments);
    }
    return method.Call(Receiver(self).Get(), arguments);
}

Value InvokeAdapted(const Method& method, const Value& self, std::span<const Value> arguments) {
    if (method.Match(arguments) != 0) return method.Call(Receiver(self).Get(), arguments);
    const auto parameters = method.signature->parameters;
    std::vector<Value> adapted(arguments.begin(), arguments.end());
    // Arguments beyond the declared parameters have no type to convert to and stay as they are.
    for (std::size_t i = 0; i < std::min(adapted.size(), parameters.size()); ++i) {
        adapted[i] = Adapt(*parameters[i], adapted[i]);
    }
    return Invoke(method, self, adapted);
}

}  // namespace rail::as3r
