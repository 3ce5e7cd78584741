#pragma once

#include "base/registry/type.h"
#include "base/value/value.h"

namespace rail {

// Reads integers that some peers send as JSON strings. Works on the tree from `ReadJson`.
class StringToIntConverter {
public:
    static bool CanConvert(const Type& objectType);  // true for int32 and lists of int32
    // Accepts a number, a numeric string, null (as 0) or a list of strings. Otherwise throws FormatException.
    static Value ReadJson(const Value& token);
    static const Value& WriteJson(const Value& value) { return value; }
};

}  // namespace rail
