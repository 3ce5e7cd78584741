#pragma once

#include <cmath>
#include <cstdint>
#include <span>

#include "base/containers/slot_dictionary.h"
#include "base/value/collection.h"
#include "script/containers/item.h"

namespace rail::engine {
class GameObject;
}

namespace rail::as3r {

class AS3DynamicObject;
class DicBindingMethodClosureAndChain;
template <class T>
class Seq;

// The scripts' global functions.
struct FlashCore {
    static bool isUndefined(const Value& value) { return value.IsUndefined(); }
    // Returns "boolean", "number" (int, unsigned int or double), "string", or else "object".
    static String typeof_(const Value& value);
    // Strict equality: the same box, string or object. Null equals only null.
    static bool EEE(const Value& v1, const Value& v2) { return v1.IsSameAs(v2); }
    static bool IEE(const Value& v1, const Value& v2) { return !EEE(v1, v2); }

    // Each logs one line, with the values separated by tabs.
    static void trace(std::span<const Value> args);
    static void gLog(std::span<const Value> args);
    static void gLogAndTrace(std::span<const Value> args);

    static std::int32_t getTimer();  // milliseconds since the start
    static bool isNaN(double number) { return std::isnan(number); }
    static bool isFinite(double number) { return std::isfinite(number); }
    static float parseFloat(const String& text);  // these two throw FormatException for a non-number
    static float parseInt(const String& text);
    static bool StringBigThen(const String& lhs, const String& rhs);  // in dictionary order
    static bool StringSmallThen(const String& lhs, const String& rhs);

    // Looks a class up by full name. Returns null if unknown.
    static const Class* getDefinitionByName(const String& id);
    static String getQualifiedClassName(const Value& value);
    static String fromCharCode(std::span<const Value> charCodes);  // builds a string from UTF-16 code units

    // The arguments alternate between keys and values.
    static Shared<AS3DynamicObject> createObject(std::span<const Value> args = {});
    // The same as a typed map. Keys must have exactly type T and be unique.
    template <class T>
    static SlotDictionary<T, Value> createObject(std::span<const Value> args) {
        CheckPairs(args);
        SlotDictionary<T, Value> map;
        for (std::size_t i = 0; i < args.size(); i += 2) map.Add(containers::Exactly<T>(args[i]), args[i + 1]);
        return map;
    }
    template <class T>
    static SlotDictionary<T, Value> KeyAsNewType(const Collection& dic) {
        SlotDictionary<T, Value> map;
        dic.Each([&](const Value& key, const Value& value) { map.Add(containers::Exactly<T>(key), value); });
        return map;
    }
    // Creates `length` default elements. T is bool, double, int or `Value`.
    template <class T>
    static Shared<Seq<T>> createSeqWithLength(std::int32_t length = 0);
    // The script's "delete". An array keeps its length, and the element becomes undefined.
    static void Delete(const Value& dic, const Value& index);

    // The "enterFrame" listeners, and the function that calls them, once a frame.
    static DicBindingMethodClosureAndChain& EnterFrameEventChain();
    static void update();

    // Numbers the renderers below an object consecutively after `order`, top down, and leaves the last number in
    // `order`.
    static void refreshSorting_rec(engine::GameObject& root, std::int32_t& order);

    // Unsupported: these log a message and return an empty result.
    static String escape(const String& str);
    static String unescape(const String& str);
    static void registerClassAlias(const String& aliasName, const Value& classObject);
    static Value getClassByAlias(const String& aliasName);

private:
    static void CheckPairs(std::span<const Value> args);
};

}  // namespace rail::as3r
