/*
 * Reads, writes and calls members of script values by a key known only at run time. An access
 * first sorts the value by its shape, such as null, map, list, AirObject or an object with
 * reflected members, and the order of these tests decides which meaning of a key wins. getProperty
 * serves the common shapes itself and leaves the rest to ReadOther. The compound operators combine
 * one read with one write through getProperty and setProperty. callProperty tries stored
 * callables, single methods, fields and overloads in turn, with Util as the last resort.
 */
#include "script/access/f_ref.h"

#include <algorithm>
#include <cmath>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/registry/value_class.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "engine/log/log.h"
#include "engine/lua/value.h"
#include "script/access/argument_fitting.h"
#include "script/access/closures.h"
#include "script/access/member.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/library/extern_string.h"

namespace rail::as3r {

namespace {

bool IsLengthName(const Value& key) {
    const std::string_view name = key.TextView();
    return name == "Length" || name == "length" || name == "Count";
}

// Count, Keys and Values win over entries with those names. Keys and Values fill a new list, so
// adding to that list doesn't change the map.
Value ReadMap(const Collection& map, const Value& key) {
    const std::string_view name = key.TextView();
    if (name == "Count") return static_cast<std::int32_t>(map.Count());
    const bool wantsKeys = name == "Keys";
    if (!wantsKeys && name != "Values") return map.Find(key);
    auto list = MakeShared<ValueList>();
    map.Each([&](const Value& entryKey, const Value& value) { list->items.push_back(wantsKeys ? entryKey : value); });
    return list;
}

// Lua tables count as lists, but their other keys are names.
bool IsNameInLuaTable(const Collection& list, const Value& key) {
    // A text that parses as an integer is an index: "3" is an element, while "speed" is a name if
    // the list is a Lua table.
    const bool isName = key.Kind() == ValueKind::Text && !IsLengthName(key) && !TryParse<std::int32_t>(key.TextView());
    return isName && dynamic_cast<const engine::LuaTable*>(&list) != nullptr;
}

// Returns nullopt if the key names a member of the list itself.
std::optional<Value> ReadList(const Collection& list, const Value& key) {
    if (key.Kind() == ValueKind::Int32 || IsNameInLuaTable(list, key)) return list.Find(key);
    if (IsLengthName(key)) return static_cast<std::int32_t>(list.Count());
    // Other kinds of key are converted, so 2.0 reads element 2. The text "2" is parsed to the same
    // index below, and text that isn't an integer makes the caller look for a member.
    if (key.Kind() != ValueKind::Text) return list.Find(ConvertTo<std::int32_t>(key));
    const auto index = TryParse<std::int32_t>(key.TextView());
    return index ? std::optional(list.Find(*index)) : std::nullopt;
}

void WriteList(Collection& list, const Value& key, const Value& value) {
    // Writing the length resizes the list.
    if (IsLengthName(key)) return list.SetCount(ConvertTo<std::int32_t>(value));
    if (key.Kind() == ValueKind::Int32 || IsNameInLuaTable(list, key)) return list.Set(key, value);
    // Null, any remaining text and keys that can't be converted are ignored without an error. The
    // text "2" therefore reads an element but doesn't write one.
    if (key.IsNull() || key.Kind() == ValueKind::Text || !IsConvertible(key)) return;
    list.Set(ConvertTo<std::int32_t>(key), value);
}

void WriteField(const Field& field, const Value& to, const Value& value) {
    // Converts only between plain kinds, such as an int written to a double field. Null and values
    // that can't be converted reach the field unchanged.
    const bool isConverted =
        value.Kind() != field.type->kind && IsPlain(*field.type) && !value.IsNull() && IsConvertible(value);
    field.Set(Receiver(to).Get(), isConverted ? ConvertTo(field.type->kind, value) : value);
}

const Member& FindNamed(const Value& from, const Value& key) {
    return key.Kind() == ValueKind::Text ? FindMember(from, key) : FindMember(from, TextOf(key));
}

// The cast is unchecked, so call this only after the member lookup has reported isOfAirObject.
AirObject& AsAirObject(const Value& value) { return *static_cast<AirObject*>(value.GetObject()); }

[[noreturn]] void ThrowNotCallable(const Value& from, const Value& key) {
    throw InvalidCastException("对象" + FRef::getDebugName(from).Str() + "的属性" + TextOf(key).Str() +
                               "不是方法或委托");
}

// Selects an overload by the arguments. Through an instance, only instance methods count.
const Method* ChooseOverload(const Class& type, const Value& from, std::string_view name,
                             std::span<const Value> arguments) {
    std::vector<const Method*> overloads;
    for (const Method* method : type.FindMethods(name)) {
        // The comparison works both ways: through a class value only static methods remain.
        if (method->isStatic == (from.Kind() == ValueKind::Class)) overloads.push_back(method);
    }
    return FindOverload(overloads, arguments);
}

Value CallMethod(const Method& method, const Value& from, std::span<Value> objs) {
    const std::size_t declared = method.signature->parameters.size();
    const bool hasRest = method.signature->hasRest;
    // A method without parameters is exempt from this check, so surplus arguments for it go on to
    // Invoke.
    if (objs.size() > declared && declared > 0 && !hasRest) {
        throw ParameterCountException("对无可变参数的方法" + FRef::getDebugName(from).Str() + "/" + method.name +
                                      "反射调用时传递了过多参数，需要" + std::to_string(declared) + "，实得" +
                                      std::to_string(objs.size()));
    }
    // With an exact count the conversion happens in the caller's own buffer. This saves a copy,
    // but the caller's arguments may change.
    if (objs.size() == declared && !hasRest) {
        FRef::ConvertArguments(method, objs);
        return Invoke(method, from, objs);
    }
    std::vector<Value> given(objs.begin(), objs.end());
    FRef::ConvertArguments(method, given);
    // Filling comes after ConvertArguments, so defaults and undefined values are passed on
    // unconverted. With three declared parameters and one argument, positions 1 and 2 are filled.
    // A method with rest parameters gets just what was given.
    return Invoke(method, from, hasRest ? given : Complete(method, given, std::max(declared, given.size())));
}

// Calls a value stored in a field, entry or element. Returns nullopt if it isn't callable.
std::optional<Value> CallItem(const Value& item, const Value& from, std::span<Value> objs) {
    Callable* callable = item.GetCallable();
    if (callable == nullptr) return std::nullopt;
    // A closure receives the container as its receiver and the arguments one by one. Any other
    // callable gets exactly two arguments: the container and a list of the rest.
    if (auto* closure = dynamic_cast<MethodClosure*>(callable)) return closure->apply(from, objs);
    const Value arguments[] = {from, MakeShared<ValueList>(std::vector<Value>(objs.begin(), objs.end()))};
    return callable->Call(arguments);
}

// Maps the string methods that scripts call to their implementations.
constexpr std::pair<std::string_view, std::string_view> textMethods[] = {
    {"ToLower", "toLowerCase"}, {"toLowerCase", "toLowerCase"}, {"substr", "substr"}, {"split", "split"},
    {"indexOf", "indexOf"},     {"replace", "replace"},         {"charAt", "charAt"}, {"charCodeAt", "charCodeAt"},
};

double Number(const Value& from, const Value& key) { return ConvertTo<double>(FRef::getProperty(from, key)); }

std::int32_t Step(const Value& from, const Value& key, std::int32_t by) {
    const Value current = FRef::getProperty(from, key);
    // The stored value must already be an int. Even a double that holds a whole number throws,
    // because nothing is converted here.
    if (current.Kind() != ValueKind::Int32) throw InvalidCastException("expected an int, got " + Describe(current));
    const std::int32_t next = static_cast<std::int32_t>(current.Integer()) + by;
    FRef::setProperty(from, key, next);
    return next;
}

Value ReadOther(const Value& from, const Value& key) {
    if (from.IsNull()) throw NullReferenceException("无法访问空对象的属性" + TextOrNull(key));
    if (const Collection* list = from.GetCollection()) {
        // An element wins over a member. Only a key that ReadList can't use as an index or length
        // goes on to the reflected members.
        if (std::optional<Value> element = ReadList(*list, key)) return *std::move(element);
    }
    const Member& member = FindNamed(from, key);
    if (member.isOfAirObject) return AsAirObject(from).getProperty(key);
    if (member.field != nullptr) return member.field->Get(Receiver(from).Get());
    if (key.IsNull()) throw NullReferenceException("a member's name is null");
    // Each read creates a new closure, so two reads of the same method give different objects. Use
    // MethodClosure::equals to compare them by name and owner.
    if (member.method != nullptr) return MakeShared<BindingMethodClosure>(from, *member.method, Defaults::On);
    // An unknown name on a class reads as undefined, while on an instance it throws.
    if (from.Kind() == ValueKind::Class) return Value::Undefined();
    throw MissingKeyException(FRef::getDebugName(from).Str() + "的属性" + TextOf(key).Str() + "未能找到");
}

}  // namespace

Value FRef::getProperty(const Value& from, const Value& key) {
    // Fast paths for the common cases: a map entry or a field of a host object.
    if (const Collection* collection = from.GetCollection()) {
        // A map answers every key itself, so a key with the name of one of its methods is looked
        // up as an entry.
        if (collection->IsMap()) return ReadMap(*collection, key);
    } else if (from.Kind() == ValueKind::Object && key.Kind() == ValueKind::Text) {
        const Object& object = *from.GetObject();
        const Member& member = FindMember(object, key);
        if (member.isOfAirObject) return AsAirObject(from).getProperty(key);
        if (member.field != nullptr) return member.field->Get(&object);
    }
    // Takes what the fast paths leave over: null, lists, class values, keys that aren't text, and
    // methods read as properties.
    return ReadOther(from, key);
}

String FRef::getStringProperty(const Value& from, const Value& key, bool returnStringifiedNull) {
    return WideCast::ObjectToString(getProperty(from, key), returnStringifiedNull);
}

// Returns its own first argument so that calls can be chained. The reference is valid only as long
// as that argument.
const Value& FRef::setProperty(const Value& from, const Value& key, const Value& value) {
    if (from.IsNull()) throw NullReferenceException("无法为空对象设置属性，将设置属性：" + TextOrNull(key));
    if (Collection* collection = from.GetCollection()) {
        if (collection->IsMap()) {
            // No name is special when writing, so "Count" is stored like any other key.
            collection->Set(key, value);
        } else {
            WriteList(*collection, key, value);
        }
        return from;
    }
    const Member member = FindNamed(from, key);
    if (member.isOfAirObject) {
        AsAirObject(from).setProperty(key, value);
        return from;
    }
    if (key.IsNull()) {
        throw ArgumentException("对非字典的对象" + std::string(ClassOf(from).Name()) +
                                "调用setProperty时，key不能是null");
    }
    if (!member) {
        throw MissingKeyException("类型" + std::string(member.type->Name()) + "不存在属性" + TextOf(key).Str() +
                                  "无法反射赋值");
    }
    // A member that isn't a field, such as a method, is left as it is without an error.
    if (member.field != nullptr) WriteField(*member.field, from, value);
    return from;
}

Value FRef::callProperty(const Value& from, const Value& key, std::span<Value> objs) {
    if (from.IsNull()) throw NullReferenceException("无法访问空对象的方法" + getDebugName(key).Str());
    const Member member = FindNamed(from, key);
    if (member.isOfAirObject) return AsAirObject(from).callProperty(key, objs);
    const Collection* collection = from.GetCollection();
    // Map entries can be called by any key, list elements only by an int. If the item isn't
    // callable, the search goes on among the members, so methods of the collection itself can
    // still be reached.
    if (collection != nullptr && (collection->IsMap() || key.Kind() == ValueKind::Int32)) {
        if (std::optional<Value> result = CallItem(collection->Find(key), from, objs)) return *std::move(result);
    }
    // From here on the key has to name a member, which only text can do.
    if (key.Kind() != ValueKind::Text) {
        throw ArgumentException("反射调用非法，无法从对象" + getDebugName(from).Str() + "找到非字符串属性" +
                                getDebugName(key).Str() + "的方法或者委托");
    }

    if (member.method != nullptr) return CallMethod(*member.method, from, objs);
    if (member.field != nullptr) {
        const Value value = member.field->Get(Receiver(from).Get());
        const auto* closure = dynamic_cast<const MethodClosure*>(value.GetCallable());
        // A stored method runs on the object it is called on, not the one it came from.
        if (closure != nullptr && closure->Info() != nullptr) return CallMethod(*closure->Info(), from, objs);
        if (value.GetCallable() == nullptr) ThrowNotCallable(from, key);
        // A closure without a method, such as a DelegateClosure, and any other callable get just
        // the arguments. The object isn't passed along.
        return value.GetCallable()->Call(objs);
    }
    // Reached when the name is neither a single method nor a field. The overload is chosen by the
    // arguments as given, and CallMethod converts them only afterwards.
    if (const Method* method = ChooseOverload(*member.type, from, key.TextView(), objs))
        return CallMethod(*method, from, objs);
    return Util(ClassOf(from), from, key.TextView(), objs);
}

bool FRef::hasOwnProperty(const Value& obj, const Value& propertyName) {
    // A list answers true for every name, and a map only for keys it holds.
    if (const Collection* collection = obj.GetCollection())
        return !collection->IsMap() || collection->HasKey(propertyName);
    return static_cast<bool>(FindNamed(obj, propertyName));
}

const Value& FRef::selfAdd(const Value& from, const Value& key, const Value& value) {
    const Value current = getProperty(from, key);
    const bool isText = current.Kind() == ValueKind::Text || value.Kind() == ValueKind::Text;
    // One text operand is enough to take the text path. Otherwise the sum is a double: 2 and 3
    // give 5.0, which WriteField turns back into an int if the field is one.
    return setProperty(
        from, key,
        isText ? WideCast::add(current, value) : Value(ConvertTo<double>(current) + ConvertTo<double>(value)));
}

const Value& FRef::selfSub(const Value& from, const Value& key, const Value& value) {
    return setProperty(from, key, Number(from, key) - ConvertTo<double>(value));
}

const Value& FRef::selfMul(const Value& from, const Value& key, const Value& value) {
    return setProperty(from, key, Number(from, key) * ConvertTo<double>(value));
}

const Value& FRef::selfDiv(const Value& from, const Value& key, const Value& value) {
    // The division is done in double, so 7 by 2 gives 3.5, and a zero divisor gives infinity or
    // NaN instead of an exception.
    return setProperty(from, key, Number(from, key) / ConvertTo<double>(value));
}

const Value& FRef::selfMod(const Value& from, const Value& key, const Value& value) {
    // The result takes the sign of the stored value: -7 with a divisor of 3 gives -1.
    return setProperty(from, key, std::fmod(Number(from, key), ConvertTo<double>(value)));
}

std::int32_t FRef::incAndGet(const Value& from, const Value& key) { return Step(from, key, 1); }

std::int32_t FRef::decAndGet(const Value& from, const Value& key) { return Step(from, key, -1); }

// Text is returned as it is, because callers also pass keys here. Other values give the short
// class name in brackets, with a prefix that tells a class from an instance.
String FRef::getDebugName(const Value& from) {
    if (from.IsNull()) return "null";
    if (from.Kind() == ValueKind::Text) return from.Text();
    const std::string_view kind = from.Kind() == ValueKind::Class ? "[class " : "[object ";
    return std::string(kind) + std::string(MemberClassOf(from).ShortName()) + "]";
}

// Converts in place and leaves the count alone. An object that can't be converted to an integer
// parameter stays as it is, and Invoke then decides whether it matches.
void FRef::ConvertArguments(const Method& method, std::span<Value> buffer) {
    const auto parameters = method.signature->parameters;
    for (std::size_t i = 0; i < std::min(buffer.size(), parameters.size()); ++i) {
        Value& argument = buffer[i];
        const ValueKind kind = parameters[i]->kind;
        if (argument.Kind() == kind || !IsPlain(*parameters[i])) continue;
        const bool isNumberless = argument.IsNull() || !IsConvertible(argument);
        // Must come before the null test below, which would otherwise send a null for a double
        // parameter to ConvertTo instead of making it NaN.
        if (kind == ValueKind::Double && isNumberless) {
            argument = std::nan("");
        } else if (argument.IsNull()) {
            // Null is a valid string argument and stays null. For the other plain kinds ConvertTo
            // picks the value.
            if (kind != ValueKind::Text) argument = ConvertTo(kind, argument);
        } else if (IsConvertible(argument)) {
            argument = ConvertTo(kind, argument);
        } else if (kind == ValueKind::Text) {
            argument = TextOf(argument);
        } else if (kind == ValueKind::Bool) {
            // An object that has no conversion counts as true, as in a script condition.
            argument = true;
        }
    }
}

Value FRef::Util(const Class& type, const Value& src, std::string_view methodName, std::span<const Value> args) {
    if (&type == slotOf<String>.described) {
        const auto* method =
            std::ranges::find(textMethods, methodName, &std::pair<std::string_view, std::string_view>::first);
        // A string method outside the table throws, whereas an unknown method on most other types
        // is only logged.
        if (method == std::end(textMethods)) throw Error("TODO: " + std::string(methodName));
        // The implementations run without a receiver, so the text itself goes first: calling
        // ToLower on "AB" becomes toLowerCase("AB").
        std::vector<Value> arguments = {src};
        arguments.insert(arguments.end(), args.begin(), args.end());
        return ClassIn(slotOf<ExternString>).Call(nullptr, method->second, arguments);
    }
    // Arrays have only their registered methods.
    if (type.IsA(ClassIn(slotOf<AS3Array>))) throw Error("TODO methodName: " + std::string(methodName));
    // The failed call is logged and yields null, so the script carries on.
    engine::Log::Error("找不到对象" + TextOf(src).Str() + "的方法" + std::string(methodName) + "，参数是(" +
                       WideCast::join(args, ", ").Str());
    return {};
}

}  // namespace rail::as3r
