/*
 * Converts GC keys to and from script values: a text key crosses as its string, an object key as
 * its object.
 */
#pragma once

#include "base/registry/convert.h"
#include "resources/loading/reference_key.h"

namespace rail {

// Scripts and patches pass the key's string or object directly.
template <>
struct Convert<ResKey> {
    static constexpr ValueKind kind = ValueKind::Null;
    static Value Box(const ResKey& key) {
        // Only the name or the object crosses. The hard flag and the use count are dropped, so a
        // round trip doesn't preserve them.
        const GCKeyStruct record = key.ToRecord();
        return record.IsText() ? Value(record.name) : Value(record.wr);
    }
    static ResKey Unbox(const Value& value) {
        return value.Kind() == ValueKind::Text ? ResKey(value.TextView()) : ResKey(value.GetObject());
    }
    static Fit Matches(const Value& value) {
        return value.Kind() == ValueKind::Text || value.IsNull() || value.GetObject() != nullptr ? Fit::Exact
                                                                                                 : Fit::None;
    }
};

}  // namespace rail
