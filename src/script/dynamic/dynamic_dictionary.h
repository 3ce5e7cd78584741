#pragma once

#include <concepts>

#include "script/dynamic/dynamic_map.h"

namespace rail::as3r {

// A dictionary key. Numbers and strings compare by kind and content, objects by identity. A floating-point number is
// truncated to an int, and null becomes the string "null".
class AnyKey {
public:
    using Stored = AnyKey;

    AnyKey() = default;
    AnyKey(const Value& key);
    template <std::convertible_to<Value> T>
    AnyKey(const T& key) : AnyKey(Value(key)) {}

    const AnyKey& LookupKey() const { return *this; }
    const AnyKey& ToStored() const { return *this; }
    const Value& Key() const { return _value; }
    std::size_t Hash() const;
    friend bool operator==(const AnyKey& a, const AnyKey& b);

private:
    Value _value;
};

}  // namespace rail::as3r

template <>
struct std::hash<rail::as3r::AnyKey> {
    std::size_t operator()(const rail::as3r::AnyKey& key) const noexcept { return key.Hash(); }
};

namespace rail::as3r {

extern template class DynamicMap<AnyKey>;

class AS3Dictionary : public DynamicMap<AnyKey> {};

}  // namespace rail::as3r
