/*
 * Looks up classes, fields and methods in the class registry for scripts, and calls or adjusts
 * what it finds. Operands are first checked by ExpectType, ExpectMethod or ExpectField, which
 * throw on a mismatch. Searches for methods start with MethodsNamed and then narrow its list in
 * place by parameter count or types. The closures they return can be passed on to the call
 * commands, which take the target separately.
 */
#include "script/vm/reflection_commands.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/value_class.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/access/argument_fitting.h"
#include "script/access/closures.h"
#include "script/access/f_ref.h"
#include "script/access/member.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/native_containers.h"
#include "script/vm/step.h"

namespace rail::gs::reflection {

namespace {

constexpr std::int32_t anyParameterCount = -1;

bool IsClassValue(const Value& value) { return value.Kind() == ValueKind::Class; }

// Throws at the first entry that is neither a class nor the name of one.
std::vector<const Class*> ExpectTypes(std::span<const Value> classesOrNames) {
    std::vector<const Class*> types;
    for (const Value& type : classesOrNames) types.push_back(&ExpectType(type));
    return types;
}

// A value that isn't callable already fails in ExpectKind; the check below is for callables of
// another sort, such as script functions. The reference belongs to the registry's method, not to
// the closure.
const Method& ExpectMethod(const Value& value) {
    const auto* closure =
        dynamic_cast<const as3r::MethodClosure*>(ExpectKind(ValueKind::Callable, value).GetCallable());
    if (closure == nullptr) throw InvalidCastException("expected a method, got another function");
    return closure->GetInfo();
}

// Fields only, no properties: static ones of a class, otherwise those of the instance.
const Field& ExpectField(const Value& subject, const Value& name, std::string_view command) {
    const Field* field = as3r::MemberClassOf(subject).FindField(ExpectKind(ValueKind::Text, name).TextView());
    // A property, a static field asked of an instance and an instance field asked of a class all
    // end in the same exception as an unknown name.
    if (field != nullptr && field->getter == nullptr && field->isStatic == IsClassValue(subject)) return *field;
    throw Exception(Format("{0}无法获得{1}的属性{2}", command, TextOf(subject), name.TextView()));
}

// In the order of their description, those of the class before those of its bases. A null name matches all.
std::vector<const Method*> MethodsNamed(const Class& type, const Value& name, bool includesStatic) {
    // Nothing removes a base's method when a derived class has one of the same name, so both can
    // be in the list, the derived one first.
    std::vector<const Method*> found;
    for (const Class* owner = &type; owner != nullptr; owner = owner->Base()) {
        for (const Method* method : owner->Methods()) {
            const bool hasName = name.IsNull() || method->name == name.TextView();
            if (hasName && (includesStatic || !method->isStatic)) found.push_back(method);
        }
    }
    return found;
}

void KeepParameterCount(std::vector<const Method*>& methods, std::int32_t count) {
    if (count == anyParameterCount) return;
    // The signed size lets any other negative count simply match nothing.
    std::erase_if(methods, [&](const Method* method) { return std::ssize(method->signature->parameters) != count; });
}

// A null type matches any list.
bool IsParameterOfType(const Type& parameter, const Class* type) {
    if (type == nullptr) return parameter.element != nullptr;
    // Types are compared by identity, so a parameter of a base class doesn't match a derived
    // class.
    if (parameter.slot != nullptr) return parameter.slot->described == type;
    // A parameter of the kind Null is matched by Object alone.
    if (parameter.kind == ValueKind::Null) return type == slotOf<Object>.described;
    if (parameter.kind == ValueKind::Class) return type == &ClassOf(type);
    // A plain kind has no class at hand, so a sample value supplies it: for a Double parameter, 0
    // is converted to a double and the class of that result is compared.
    return as3r::IsPlain(parameter) && type == &ClassOf(ConvertTo(parameter.kind, 0));
}

// The list must fit in length as well as in types. "ref", a class and null make two entries, so
// only methods with two parameters can remain, the second of them accepted by the null rule.
void KeepParameterTypes(std::vector<const Method*>& methods, std::span<const Value> written) {
    std::vector<const Class*> types;
    for (const Value& type : written) {
        // No described method takes a reference, so these words say nothing about the type after them.
        if (type.TextView() == "ref" || type.TextView() == "out") continue;
        types.push_back(type.IsNull() ? nullptr : &ExpectType(type));
    }
    std::erase_if(methods, [&](const Method* method) {
        const auto matches = [](const Type* parameter, const Class* type) {
            return IsParameterOfType(*parameter, type);
        };
        return !std::ranges::equal(method->signature->parameters, types, matches);
    });
}

Value InvokeMethod(const Value& methodValue, const Value& target, std::span<const Value> arguments) {
    const Method& method = ExpectMethod(methodValue);
    // A static method ignores the kind of its target; for others the target must be an instance of
    // the class that owns the method.
    if (!method.isStatic && !as3r::WideCast::isType(target, *method.owner)) {
        throw ArgumentException(Format("{0} can't be called on {1}", method.Describe(), Describe(target)));
    }
    return as3r::Invoke(method, target, arguments);
}

// The instance for values of any type has no type in its name: "as3R.Seq".
Value FindGenericInstance(std::string_view family, std::span<const Value> typeArguments) {
    // Types are joined by commas without spaces, as in the registered names. "as3R.Seq" with Int32
    // looks up "as3R.Seq<Int32>", with Object it looks up "as3R.Seq". A combination that isn't
    // registered throws from ExpectType.
    std::string list;
    for (const Class* type : ExpectTypes(typeArguments))
        list += Format(list.empty() ? "{0}" : ",{0}", type->ShortName());
    return ExpectType(list == "Object" ? std::string(family) : Format("{0}<{1}>", family, list));
}

// All callbacks are closures, whatever their parameters.
Value CallbackType(std::string_view family, std::span<const Value> typeArguments) {
    // Only the count matters for the result, but ExpectTypes still rejects unknown types. Action
    // accepts 1 to 5 of them, any other family 2 to 7, as Func also counts its result type.
    const std::size_t count = ExpectTypes(typeArguments).size();
    if (family == "Action" ? count >= 1 && count <= 5 : count >= 2 && count <= 7)
        return ClassIn(slotOf<as3r::MethodClosure>);
    throw Exception(
        Format("如果能触发到这里，表示回调过于复杂，必须修改原本的调用方式，仍可使用较复杂语法构建此{0}"
               "，详情自行摸索或询问Varnok",
               family));
}

}  // namespace

// Null throws NullReferenceException, another kind that isn't text throws InvalidCastException,
// and an unknown name throws MissingKeyException.
const Class& ExpectType(const Value& classOrName) {
    if (IsClassValue(classOrName)) return *classOrName.GetClass();
    const Class* type = as3r::FlashCore::getDefinitionByName(ExpectKind(ValueKind::Text, classOrName).Text());
    if (type == nullptr) throw MissingKeyException(Format("there is no class \"{0}\"", classOrName.TextView()));
    return *type;
}

Value GetType(const Value& reg, Arguments) { return as3r::MemberClassOf(reg); }

Value GetBaseType(const Value& reg, Arguments) { return as3r::MemberClassOf(reg).Base(); }

Value GetField(const Value& reg, Arguments args) {
    return ExpectField(reg, args[1], "_getPPrivate").Get(as3r::Receiver(reg).Get());
}

// The subject goes back into the register, so several fields can be set in a row.
Value SetField(const Value& reg, Arguments args) {
    ExpectField(reg, args[1], "_setPPrivate").Set(as3r::Receiver(reg).Get(), args[2]);
    return reg;
}

Value GetMethodInfo(const Value& reg, Arguments args) {
    const Value& name = ExpectKind(ValueKind::Text, args[1]);
    // A class as the subject offers static and instance methods, any other value only instance
    // methods.
    std::vector<const Method*> methods = MethodsNamed(as3r::MemberClassOf(reg), name, IsClassValue(reg));
    // Types filter strictly and can leave nothing, even when the name had a single match. They
    // start at index 3, after the count.
    if (args.Count() > 3) KeepParameterTypes(methods, args.From(3));
    // The count only chooses among overloads.
    if (args.Count() > 2 && methods.size() > 1) KeepParameterCount(methods, as3r::WideCast::ToInt(args[2]));
    return methods.empty() ? nullptr : MakeShared<as3r::MethodClosure>(*methods.front());
}

// Here the count always filters, unlike in GetMethodInfo, so a lone method with another count is
// dropped. Static methods are listed when the type is given as a class value, but not when it is
// given by name.
Value FindMethods(const Value&, Arguments args) {
    std::vector<const Method*> methods = MethodsNamed(ExpectType(args[1]), args[2], IsClassValue(args[1]));
    KeepParameterCount(methods, as3r::WideCast::ToInt(args[3]));
    const auto found = MakeShared<as3r::AS3Array>();
    for (const Method* method : methods) found->Add(MakeShared<as3r::MethodClosure>(*method));
    return found;
}

Value ConvertArguments(const Value&, Arguments args) {
    const std::span<const Value> given = args.From(2);
    const auto converted = MakeShared<as3r::AS3Array>();
    // The conversion works in place, so it gets a copy and the caller's arguments stay as they
    // were.
    std::vector<Value> values(given.begin(), given.end());
    as3r::FRef::ConvertArguments(ExpectMethod(args[1]), values);
    converted->push(values);
    return converted;
}

Value CallMethodInfo(const Value& reg, Arguments args) { return InvokeMethod(reg, args[1], args.From(2)); }

Value CallWithMethodInfo(const Value&, Arguments args) { return InvokeMethod(args[1], args[2], args.From(3)); }

Value CreateAction(const Value& reg, Arguments args) {
    const Method& method = ExpectMethod(reg);
    // The action is made without a target, so an instance method would have nothing to run on.
    if (!method.isStatic) throw ArgumentException(method.Describe() + " is not static");
    return as3r::MethodClosure(method).MakeActionN(ExpectTypes(args.From(1)));
}

// Registered methods aren't generic, so a method is returned as it is.
Value MakeGeneric(const Value& reg, Arguments args) {
    if (IsClassValue(reg)) return FindGenericInstance(reg.GetClass()->Name(), args.From(1));
    // Both calls are made for their checks alone: they throw if the register holds no method or an
    // operand names no type.
    ExpectMethod(reg);
    ExpectTypes(args.From(1));
    return reg;
}

// List and Dictionary each have one class for all element types, so their type arguments aren't
// even looked at. An unknown family gives null instead of an exception.
Value GetGenericType(const Value&, Arguments args) {
    const std::string_view family = args[1].TextView();
    if (family == "Seq" || family == "Chain" || family == "ChainNode") {
        return FindGenericInstance("as3R." + std::string(family), args.From(2));
    }
    if (family == "Action" || family == "Func") return CallbackType(family, args.From(2));
    if (family == "List") return ClassIn(slotOf<NativeList>);
    if (family == "Dictionary") return ClassIn(slotOf<NativeDictionary>);
    return {};
}

}  // namespace rail::gs::reflection
