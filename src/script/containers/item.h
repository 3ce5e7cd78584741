#pragma once

#include <cmath>
#include <cstdint>
#include <string>
#include <type_traits>

#include "base/registry/convert.h"
#include "base/text/format.h"

// What sequences and maps ask of their items, whatever the type.
namespace rail::containers {

// Objects that know which of two goes first.
class Ordered {
public:
    virtual int CompareTo(const Object* other) const = 0;  // negative when it is this one

protected:
    ~Ordered() = default;
};

[[noreturn]] void ThrowOtherType(const Value& value, ValueKind wanted);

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

// Refuses a value of any other type, though it could be converted.
template <class T>
T Exactly(const Value& value) {
    if constexpr (std::is_same_v<T, Value>) {
        return value;
    } else if constexpr (ObjectByValue<T>) {
        const auto* object = dynamic_cast<const T*>(value.GetObject());
        if (object == nullptr) ThrowOtherType(value, ValueKind::Object);
        return *object;
    } else {
        const bool isNone = value.IsNull() && !std::is_arithmetic_v<T> && !std::is_enum_v<T>;
        if (!isNone && Convert<T>::Matches(value) != Fit::Exact) ThrowOtherType(value, Convert<T>::kind);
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

// NaN equals itself, and objects say themselves what they equal.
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

// Null has no order, nor have objects that aren't `Ordered`.
bool HasOrder(const Value& item);
// Throws NullReferenceException if `a` has no order and ArgumentException if the two are no kinds
// that can be compared.
int Compare(const Value& a, const Value& b);

template <class T>
int Compare(const T& a, const T& b) {
    if constexpr (std::is_floating_point_v<T>) {
        if (std::isnan(a) || std::isnan(b)) return std::isnan(b) - std::isnan(a);  // below all numbers
    }
    if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
        return (a > b) - (a < b);
    } else {
        return Compare(ToValue(a), ToValue(b));
    }
}

// The item's own text; null has none.
template <class T>
void AppendItem(std::string& out, const T& item) {
    if constexpr (std::is_constructible_v<FormatArgument, const T&>) {
        FormatArgument(item).AppendTo(out, {});
    } else {
        AppendTextOf(out, ToValue(item));
    }
}

// The number that stands for a key: an integer, enumeration or truth value as itself.
template <class T>
std::int32_t HashCode(const T& key) {
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<std::int32_t>(key);
    } else {
        return static_cast<std::int32_t>(std::hash<T>()(key));
    }
}

// "Seq<Int32>(3):", with "Object" for any value and the short name of a class or enumeration.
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
