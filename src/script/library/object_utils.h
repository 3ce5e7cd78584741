#pragma once

#include <cstdint>

#include "base/value/value.h"

namespace rail::as3r {

class AS3Array;
class AS3DynamicObject;
class Date;

// Script utilities to copy, compare, search and print objects and arrays. Elements are compared by identity. With
// `recursive`, arrays and dynamic objects are compared by content, and all other objects count as equal. Recursive
// operations throw on cyclic structures.
struct ObjectUtils {
    // Copies an array or dynamic object. A deep copy also copies nested arrays but shares everything else.
    static Value copyObject(const Value& og, bool deepCopy = false);
    static Value createReDic(const Value& dic);  // inverts a map; for duplicate values the last wins

    static bool isEmptyObj(const AS3DynamicObject& obj);
    static bool sameObj(const AS3DynamicObject& obj1, const AS3DynamicObject& obj2);
    static bool equalObject(const AS3DynamicObject* a, const AS3DynamicObject* b, bool recursive = false);
    static bool equalArray(const AS3Array* a, const AS3Array* b, bool recursive = false);
    static bool equalVector(const Value& a, const Value& b, bool recursive = false);  // any two lists

    // Returns the keys that differ, or null. Without `deepRecursive`, any two truthy values count as equal.
    static Shared<AS3Array> compareObjectAndReturnDiffs(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                        bool deepRecursive = false);
    // Returns the first differing key, or null; nested keys are joined with dots. Distinct boxes always differ here.
    static String compareObjectAndReturnFirstDiffKey(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                     bool deepRecursive = false);

    // Returns the paths at which a value occurs, like "root.a[1]". Only the first, unless `findAll` is set.
    static Shared<AS3Array> deepSearchValue(const Value& from, const Value& value, bool findAll = false,
                                            Shared<AS3Array> rt = {}, const String& prefix = "root");

    // One line per entry. Without `recursive`, three: key, "=" and value.
    static String getObjectString(const Value& obj, bool recursive = true, const String& spliter = "\r\n");
    static void getObjectString_rec(const AS3DynamicObject& obj, const String& tab, AS3Array& arr);
    static void getArrayString_rec(const Value& arr, const String& tab, AS3Array& qarr);

    static std::int32_t getHalfLength(const String& str);  // Chinese characters count as 2
    static String toShortFixed(double og, std::int32_t toFixedLevel = 1);
    static String getSizeString(double size, std::int32_t toFixedLevel = 1);  // "2.9K", "3M"

    // `date` is a `Date`, a Unix time in milliseconds, or a file (its modification time).
    static String getDateString(const Value& date, bool short_ = false);          // "2024-3-5 7:8:9"
    static String getDateStringFileName(const Value& date, bool short_ = false);  // "2024年3月5日7时8分9秒"
    static Shared<Date> getDateByString(const String& str, const String& spliter = "-");  // null if it isn't a date

    static Value convertXMLtoObj(const Value&, bool, bool) { return {}; }
};

}  // namespace rail::as3r
