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

// Dynamic member access by name or key: map entries, list elements, `AirObject` properties, reflected members of other
// objects, and static members through a class value. Errors name the member and the target. Scripts can't catch them,
// except for unknown string and array methods.
struct FRef {
    // Flags that select which members are searched.
    static constexpr std::int32_t BINDING_FLAGS_TYPE = 56;
    static constexpr std::int32_t BINDING_FLAGS_INSTANCE = 52;
    static constexpr std::int32_t BINDING_FLAGS_TYPE_REC = 120;
    static constexpr std::int32_t BINDING_FLAGS_INSTANCE_REC = 116;
    static constexpr std::int32_t BINDING_FLAGS_ALL = 60;
    static constexpr std::int32_t BINDING_FLAGS_ALL_REC = 124;

    // Lists have "Length", "length" and "Count"; maps have "Keys", "Values" and "Count". Reading a method returns a new
    // closure bound to `from`.
    static Value getProperty(const Value& from, const Value& key);
    static String getStringProperty(const Value& from, const Value& key, bool returnStringifiedNull);
    static const Value& setProperty(const Value& from, const Value& key, const Value& value);  // returns `from`
    // If the argument count matches, `objs` are converted in place to the parameter types.
    static Value callProperty(const Value& from, const Value& key, std::span<Value> objs);
    static bool hasOwnProperty(const Value& obj, const Value& propertyName);

    // These store a floating-point result (or a string, for `selfAdd` on strings) and return `from`.
    static const Value& selfAdd(const Value& from, const Value& key, const Value& value);
    static const Value& selfSub(const Value& from, const Value& key, const Value& value);
    static const Value& selfMul(const Value& from, const Value& key, const Value& value);
    static const Value& selfDiv(const Value& from, const Value& key, const Value& value);
    static const Value& selfMod(const Value& from, const Value& key, const Value& value);
    // For int members. All four return the new value.
    static std::int32_t incAndGet(const Value& from, const Value& key);
    static std::int32_t decAndGet(const Value& from, const Value& key);
    static std::int32_t getThenInc(const Value& from, const Value& key) { return incAndGet(from, key); }
    static std::int32_t getThenDec(const Value& from, const Value& key) { return decAndGet(from, key); }

    static String getDebugName(const Value& from);  // "[object Coach]", "[class Coach]"
    static void ConvertArguments(const Method& method, std::span<Value> buffer);
    // The built-in methods of strings and arrays.
    static Value Util(const Class& type, const Value& src, std::string_view methodName, std::span<const Value> args);
};

}  // namespace rail::as3r
