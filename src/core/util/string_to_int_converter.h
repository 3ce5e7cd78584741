#pragma once

#include "base/registry/type.h"
#include "base/value/value.h"

namespace rail {

// Whole numbers that some senders put into JSON as texts. For who reads such a member from the tree of `ReadJson`.
class StringToIntConverter {
public:
    static bool CanConvert(const Type& objectType);  // a 32-bit whole number, or a list of such
    // A number, a text with one, null, which is 0, or a list of texts. Throws Format for anything else.
    static Value ReadJson(const Value& token);
    static const Value& WriteJson(const Value& value) { return value; }
};

}  // namespace rail
