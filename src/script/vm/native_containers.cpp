#include "script/vm/native_containers.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/registry/value_class.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/reflection_commands.h"
#include "script/vm/step.h"

namespace rail::gs {

namespace {

// 0 or false for the classes of numbers and bools; otherwise null.
Value DefaultOfClass(const Class* type) {
    for (auto kind = static_cast<int>(ValueKind::Bool); kind <= static_cast<int>(ValueKind::Double); ++kind) {
        Value zero = ConvertTo(static_cast<ValueKind>(kind), 0);
        if (&ClassOf(zero) == type) return zero;
    }
    return {};
}

// Integers widen to any number type; all else must be an instance.
Value FitToClass(const Class* type, const Value& value) {
    if (type == nullptr || as3r::WideCast::isType(value, *type)) return value;
    const Value zero = DefaultOfClass(type);
    if (value.IsNull()) return zero;
    if (zero.IsNumber() && value.IsInteger()) return ConvertTo(zero.Kind(), value);
    throw InvalidCastException(Format("a container of {0} can't hold {1}", type->Name(), Describe(value)));
}

const Class& ArrayElementType(const Value& type) {
    const std::string_view name = type.TextView();
    if (name == "string") return ClassOf("");
    if (name == "int") return ClassOf(std::int32_t{0});
    if (name == "double") return ClassOf(0.0);
    if (name == "float") return ClassOf(0.0f);
    return reflection::ExpectType(type);
}

const Class* ExpectClassValue(const Value& value) { return ExpectKind(ValueKind::Class, value).GetClass(); }

}  // namespace

NativeList::NativeList(const Class* elementType, std::size_t length)
    : _elementType(elementType), _items(length, DefaultOfClass(elementType)) {}

NativeList::~NativeList() {
    for (Value& item : _items) Release(item);
}

void NativeList::Add(const Value& item) { _items.push_back(FitToClass(_elementType, item)); }

void NativeList::RemoveAt(std::int32_t index) {
    _items.erase(_items.begin() + static_cast<std::ptrdiff_t>(CheckedIndex(index)));
}

std::int32_t NativeList::IndexOf(const Value& item) const {
    const auto found = std::ranges::find(_items, item);
    return found == _items.end() ? -1 : static_cast<std::int32_t>(found - _items.begin());
}

void NativeList::Each(const Visit& visit) const {
    for (std::size_t i = 0; i < _items.size(); ++i) visit(static_cast<std::int32_t>(i), _items[i]);
}

void NativeList::Set(const Value& key, const Value& value) {
    _items[CheckedIndex(key)] = FitToClass(_elementType, value);
}

void NativeList::SetCount(std::int32_t count) {
    _items.resize(std::min<std::size_t>(std::max(count, 0), _items.size()));
}

void NativeList::ForEachHeld(const std::function<void(const Value&)>& visit) const {
    std::ranges::for_each(_items, visit);
}

std::size_t NativeList::CheckedIndex(const Value& key) const {
    const auto index = static_cast<std::size_t>(ToNumber<std::int32_t>(key));
    if (index >= _items.size())
        throw OutOfRangeException(Format("a list of {0} has no element {1}", _items.size(), key));
    return index;
}

NativeDictionary::~NativeDictionary() {
    for (auto& [key, value] : _entries.items) {
        Release(key);
        Release(value);
    }
}

void NativeDictionary::Add(const Value& key, const Value& value) {
    if (HasKey(FitToClass(_keyType, key))) throw DuplicateKeyException("the dictionary already has " + Describe(key));
    Set(key, value);
}

bool NativeDictionary::Remove(const Value& key) {
    return std::erase_if(_entries.items, [&](const auto& entry) { return entry.first == key; }) > 0;
}

void NativeDictionary::Set(const Value& key, const Value& value) {
    if (key.IsNull()) throw NullArgumentException("the key of a dictionary is null");
    _entries.Set(FitToClass(_keyType, key), FitToClass(_valueType, value));
}

void NativeDictionary::ForEachHeld(const std::function<void(const Value&)>& visit) const {
    for (const auto& [key, value] : _entries.items) {
        visit(key);
        visit(value);
    }
}

Value CreateNativeArray(const Value&, Arguments args) {
    if (args[1].Kind() != ValueKind::Text && args[1].Kind() != ValueKind::Class) return {};
    const Class& type = ArrayElementType(args[1]);
    const auto length = Exactly<std::int32_t>(args[2]);
    if (length < 0) throw OutOfRangeException(Format("an array can't have {0} elements", length));
    const auto array = MakeShared<NativeList>(&type, static_cast<std::size_t>(length));
    std::int32_t index = 0;
    for (const Value& element : args.From(3)) array->Set(index++, element);
    return array;
}

Value CreateNativeList(const Value&, Arguments args) {
    const auto list = MakeShared<NativeList>(ExpectClassValue(args[1]));
    ExpectKind(ValueKind::Int32, args[2]);
    for (const Value& element : args.From(3)) list->Add(element);
    return list;
}

Value CreateNativeDictionary(const Value&, Arguments args) {
    const auto dictionary = MakeShared<NativeDictionary>(ExpectClassValue(args[1]), ExpectClassValue(args[2]));
    for (std::size_t i = 3; i < args.Count(); i += 2) dictionary->Add(args[i], args[i + 1]);
    return dictionary;
}

}  // namespace rail::gs
