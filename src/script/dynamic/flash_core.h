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

// The functions that scripts have at hand everywhere.
struct FlashCore {
    static bool isUndefined(const Value& value) { return value.IsUndefined(); }
    // "boolean", "number" for ints, unsigned ints and doubles, "string"; all else is "object".
    static String typeof_(const Value& value);
    // Whether both are one box, text or object; null is only null.
    static bool EEE(const Value& v1, const Value& v2) { return v1.IsSameAs(v2); }
    static bool IEE(const Value& v1, const Value& v2) { return !EEE(v1, v2); }

    // One line in the log each, the values with tabs between.
    static void trace(std::span<const Value> args);
    static void gLog(std::span<const Value> args);
    static void gLogAndTrace(std::span<const Value> args);

    static std::int32_t getTimer();  // milliseconds since the start
    static bool isNaN(double number) { return std::isnan(number); }
    static bool isFinite(double number) { return std::isfinite(number); }
    static float parseFloat(const String& text);  // these two throw Format for what is no number
    static float parseInt(const String& text);
    static bool StringBigThen(const String& lhs, const String& rhs);  // in the order in which players read
    static bool StringSmallThen(const String& lhs, const String& rhs);

    // By full name; null when there is none.
    static const Class* getDefinitionByName(const String& id);
    static String getQualifiedClassName(const Value& value);
    static String fromCharCode(std::span<const Value> charCodes);  // a text of these UTF-16 units

    // From keys and values in turn.
    static Shared<AS3DynamicObject> createObject(std::span<const Value> args = {});
    // The same as a plain map, which wants keys of exactly its type and none of them twice.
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
    // That many default elements: of bool, double, int or `Value`.
    template <class T>
    static Shared<Seq<T>> createSeqWithLength(std::int32_t length = 0);
    // The script's "delete". An array keeps its length and holds the undefined value there.
    static void Delete(const Value& dic, const Value& index);

    // The listeners for "enterFrame", and one call of each.
    static DicBindingMethodClosureAndChain& EnterFrameEventChain();
    static void update();

    // Gives the renderers below an object the numbers after `order`, the upper ones first, and leaves the
    // last one there.
    static void refreshSorting_rec(engine::GameObject& root, std::int32_t& order);

    // Not provided: each writes so to the log and gives nothing.
    static String escape(const String& str);
    static String unescape(const String& str);
    static void registerClassAlias(const String& aliasName, const Value& classObject);
    static Value getClassByAlias(const String& aliasName);

private:
    static void CheckPairs(std::span<const Value> args);
};

}  // namespace rail::as3r
