#pragma once

#include <cmath>
#include <cstdint>
#include <string>
#include <type_traits>

#include "base/registry/convert.h"
#include "base/text/format.h"

// Generic item operations for sequences and maps.
namespace rail::containers {

// The interface of comparable objects.
class Ordered {
public:
    virtual int CompareTo(const Object* other) const = 0;  // negative if this sorts first

protected:
    ~Ordered() = default;
};

[[noreturn]] void ThrowWrongType(const Value& value, ValueKind wanted);

template <class T>
concept ObjectByValue = std::is_convertible_v<T*, const Object*>;

template <class T>
Value ToValue(const T& item) {
    if constexpr (ObjectByValue<T>) {
        return &item;
    } else {
        return Convert<T>::Box(item);
    }
}

// Throws for a value of any other type, even a convertible one.
template <class T>
T Exactly(const Value& value) {
    if constexpr (std::is_same_v<T, Value>) {
        return value;
    } else if constexpr (ObjectByValue<T>) {
        const auto* object = dynamic_cast<const T*>(value.GetObject());
        if (object == nullptr) ThrowWrongType(value, ValueKind::Object);
        return *object;
    } else {
        const bool isNone = value.IsNull() && !std::is_arithmetic_v<T> && !std::is_enum_v<T>;
        if (!isNone && Convert<T>::Matches(value) != Fit::Exact) ThrowWrongType(value, Convert<T>::kind);
        return Convert<T>::Unbox(value);
    }
}

template <class T>
bool IsAbsent(const T& item) {
    if constexpr (requires { item.IsNull(); }) {
        return item.IsNull();
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return false;
    } else {
        return ToValue(item).IsNull();
    }
}

// NaN equals itself, and objects are compared with `Equals`.
template <class T>
bool AreEqual(const T& a, const T& b) {
    if constexpr (std::is_floating_point_v<T>) {
        return a == b || (std::isnan(a) && std::isnan(b));
    } else if constexpr (ObjectByValue<T>) {
        return a.Equals(b);
    } else {
        return a == b;
    }
}

// False for null and for objects that aren't `Ordered`.
bool HasOrder(const Value& item);
// Throws NullReferenceException if `a` isn't comparable, and ArgumentException if the two kinds can't be compared.
int Compare(const Value& a, const Value& b);

template <class T>
int Compare(const T& a, const T& b) {
    if constexpr (std::is_floating_point_v<T>) {
        if (std::isnan(a) || std::isnan(b)) return std::isnan(b) - std::isnan(a);  // NaN sorts first
    }
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return (a > b) - (a < b);
    } else {
        return Compare(ToValue(a), ToValue(b));
    }
}

// Appends the item's string form; nothing for null.
template <class T>
void AppendItem(std::string& out, const T& item) {
    if constexpr (std::is_constructible_v<FormatArgument, const T&>) {
        FormatArgument(item).AppendTo(out, {});
    } else {
        AppendTextOf(out, ToValue(item));
    }
}

// A key's hash code. Integers, enums and bools hash to themselves.
std::int32_t HashCode(const Value& key);
template <class T>
std::int32_t HashCode(const T& key) {
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<std::int32_t>(key);
    } else {
        return static_cast<std::int32_t>(std::hash<T>()(key));
    }
}

// Returns "Seq<Int32>(3):". The type is "Object" for `Value`, or the short name of a class or enum.
std::string SeqTitle(ValueKind kind, const ClassSlot* slot, std::size_t count);
template <class T>
std::string SeqTitle(std::size_t count) {
    if constexpr (ObjectByValue<T>) {
        return SeqTitle(ValueKind::Object, &slotOf<T>, count);
    } else {
        return SeqTitle(Convert<T>::kind, convert::SlotIn<Convert<T>>(), count);
    }
}

}  // namespace rail::containers
