#pragma once

#include <cstdint>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class AS3DynamicObject;
class Date;

// What scripts do with whole objects and arrays: copy, compare, search and write them. Elements are
// equal only if they are the same box; with `recursive`, arrays and dynamic objects also if their
// elements are, and all other objects always. Structures that contain themselves are refused by what
// follows them down.
struct ObjectUtils {
    // Into an array or a dynamic object; a deep copy copies arrays in it, and shares all else.
    static Value copyObject(const Value& og, bool deepCopy = false);
    static Value createReDic(const Value& dic);  // values to keys; the last of equal values wins

    static bool isEmptyObj(const AS3DynamicObject& obj);
    static bool sameObj(const AS3DynamicObject& obj1, const AS3DynamicObject& obj2);
    static bool equalObject(const AS3DynamicObject* a, const AS3DynamicObject* b, bool recursive = false);
    static bool equalArray(const AS3Array* a, const AS3Array* b, bool recursive = false);
    static bool equalVector(const Value& a, const Value& b, bool recursive = false);  // any two lists

    // The keys that differ, or null. Without `deepRecursive` two values that are both true don't.
    static Shared<AS3Array> compareObjectAndReturnDiffs(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                        bool deepRecursive = false);
    // The first of them, or null; deep ones as a path with dots. Here two boxes always differ.
    static String compareObjectAndReturnFirstDiffKey(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                     bool deepRecursive = false);

    // The paths at which a value lies, "root.a[1]"; the first only, unless all are asked for.
    static Shared<AS3Array> deepSearchValue(const Value& from, const Value& value, bool findAll = false,
                                            Shared<AS3Array> rt = {}, const String& prefix = "root");

    // A line for each entry; without `recursive` three, for key, "=" and value.
    static String getObjectString(const Value& obj, bool recursive = true, const String& spliter = "\r\n");
    static void getObjectString_rec(const AS3DynamicObject& obj, const String& tab, AS3Array& arr);
    static void getArrayString_rec(const Value& arr, const String& tab, AS3Array& qarr);

    static std::int32_t getHalfLength(const String& str);  // Chinese characters count 2
    static String toShortFixed(double og, std::int32_t toFixedLevel = 1);
    static String getSizeString(double size, std::int32_t toFixedLevel = 1);  // "2.9K", "3M"

    // Of a `Date`, a time in milliseconds since 1970 or a file, for its last change.
    static String getDateString(const Value& date, bool short_ = false);          // "2024-3-5 7:8:9"
    static String getDateStringFileName(const Value& date, bool short_ = false);  // "2024年3月5日7时8分9秒"
    static Shared<Date> getDateByString(const String& str, const String& spliter = "-");  // null if it is none

    static Value convertXMLtoObj(const Value&, bool, bool) { return {}; }
};

}  // namespace rail::as3r
