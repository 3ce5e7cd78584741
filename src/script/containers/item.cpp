/*
 * Handles items whose type is known only at run time, held in a `Value`: hashing, ordering, and
 * the texts of errors and titles. The header's templates settle plain numbers and enums themselves
 * and box other items to be ordered here. `Compare` asks `HasOrder` about its first operand before
 * anything else, then either leaves the decision to an `Ordered` object or compares two values of
 * the same kind.
 */
#include "script/containers/item.h"

#include "base/error/exception.h"
#include "base/error/nesting_guard.h"
#include "base/registry/class.h"
#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "script/dynamic/culture_order.h"

namespace rail::containers {

namespace {

const Ordered* OrderedIn(const Value& item) { return dynamic_cast<const Ordered*>(item.GetObject()); }

std::string ShortNameOf(const ClassSlot& slot) {
    const std::string name = slot.described != nullptr     ? std::string(slot.described->Name())
                             : slot.enumeration != nullptr ? slot.enumeration->name
                                                           : ReadableTypeName(slot.cppName);
    // Keeps what follows the last dot or colon, so "a.b::C" gives "C". If there is neither, npos +
    // 1 wraps to 0 and the whole name stays.
    return name.substr(name.find_last_of(".:") + 1);
}

std::string ShortNameOf(ValueKind kind) {
    switch (kind) {
        case ValueKind::Bool: return "Boolean";
        case ValueKind::Int32: return "Int32";
        case ValueKind::Float: return "Single";
        case ValueKind::Double: return "Double";
        case ValueKind::Text: return "String";
        default: return "Object";
    }
}

}  // namespace

void ThrowWrongType(const Value& value, ValueKind wanted) {
    throw InvalidCastException("expected exactly " + std::string(KindName(wanted)) + ", got " + Describe(value));
}

std::int32_t HashCode(const Value& key) {
    const bool isText = key.Kind() == ValueKind::Text;
    // Text is hashed by its characters, so equal strings share a code wherever they are stored.
    // The cast keeps the low 32 bits, and the result may be negative.
    return static_cast<std::int32_t>(isText ? std::hash<std::string_view>()(key.TextView()) : key.IdentityHash());
}

bool HasOrder(const Value& item) {
    return item.IsNumber() || item.Kind() == ValueKind::Bool || item.Kind() == ValueKind::Text ||
           OrderedIn(item) != nullptr;
}

int Compare(const Value& a, const Value& b) {
    // Tested before the null check on `b`, so comparing null with null throws instead of returning
    // 0.
    if (!HasOrder(a)) throw NullReferenceException("no ordering is defined for " + Describe(a));
    if (b.IsNull()) return 1;
    if (const Ordered* ordered = OrderedIn(a)) {
        // A list's `CompareTo` calls back into `Compare` for its items, so nested lists recurse
        // through this branch. The guard must live until the inner call returns.
        const NestingGuard guard;
        return ordered->CompareTo(b.GetObject());
    }
    // Kinds must match exactly: an Int32 against a Double throws, although both are numbers.
    if (a.Kind() != b.Kind()) throw ArgumentException("can't compare " + Describe(a) + " with " + Describe(b));
    switch (a.Kind()) {
        case ValueKind::Text: return as3r::CompareCulture(a.TextView(), b.TextView());
        case ValueKind::Float:
        case ValueKind::Double: return Compare(a.Real(), b.Real());
        case ValueKind::UInt64:
            // Compared as unsigned, since a value of 2^63 or more would be negative as a signed
            // integer and sort before 0.
            return Compare(static_cast<std::uint64_t>(a.Integer()), static_cast<std::uint64_t>(b.Integer()));
        default: return Compare(a.Integer(), b.Integer());
    }
}

std::string SeqTitle(ValueKind kind, const ClassSlot* slot, std::size_t count) {
    return Format("Seq<{0}>({1}):", slot != nullptr ? ShortNameOf(*slot) : ShortNameOf(kind), count);
}

}  // namespace rail::containers
