#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "base/value/value.h"

namespace rail {
class Class;
class Method;
}  // namespace rail

namespace rail::as3r {

// Reads, writes and calls members of any value by name or key: entries of maps, elements of lists,
// members of the framework's objects as these answer themselves, described members of all others
// and, through a class value, static ones. Every failure names what was asked of what; a script
// can't catch it, but for unknown methods of texts and arrays.
struct FRef {
    // Which members a search covers.
    static constexpr std::int32_t BINDING_FLAGS_TYPE = 56;
    static constexpr std::int32_t BINDING_FLAGS_INSTANCE = 52;
    static constexpr std::int32_t BINDING_FLAGS_TYPE_REC = 120;
    static constexpr std::int32_t BINDING_FLAGS_INSTANCE_REC = 116;
    static constexpr std::int32_t BINDING_FLAGS_ALL = 60;
    static constexpr std::int32_t BINDING_FLAGS_ALL_REC = 124;

    // Lists have "Length", "length" and "Count", maps "Keys", "Values" and "Count". A method reads as
    // a new closure that is bound to `from`.
    static Value getProperty(const Value& from, const Value& key);
    static String getStringProperty(const Value& from, const Value& key, bool returnStringifiedNull);
    static const Value& setProperty(const Value& from, const Value& key, const Value& value);  // answers `from`
    // If there are as many `objs` as parameters, they are converted in place to what the method wants.
    static Value callProperty(const Value& from, const Value& key, std::span<Value> objs);
    static bool hasOwnProperty(const Value& obj, const Value& propertyName);

    // These store floating numbers, or for `selfAdd` with a text a text, and answer `from`.
    static const Value& selfAdd(const Value& from, const Value& key, const Value& value);
    static const Value& selfSub(const Value& from, const Value& key, const Value& value);
    static const Value& selfMul(const Value& from, const Value& key, const Value& value);
    static const Value& selfDiv(const Value& from, const Value& key, const Value& value);
    static const Value& selfMod(const Value& from, const Value& key, const Value& value);
    // For members that hold an int. All four answer the new value.
    static std::int32_t incAndGet(const Value& from, const Value& key);
    static std::int32_t decAndGet(const Value& from, const Value& key);
    static std::int32_t getThenInc(const Value& from, const Value& key) { return incAndGet(from, key); }
    static std::int32_t getThenDec(const Value& from, const Value& key) { return decAndGet(from, key); }

    static String getDebugName(const Value& from);  // "[object Coach]", "[class Coach]"
    static void ConvertArguments(const Method& method, std::span<Value> buffer);
    // The methods that scripts expect of texts and arrays.
    static Value Util(const Class& type, const Value& src, std::string_view methodName, std::span<const Value> args);
};

}  // namespace rail::as3r
