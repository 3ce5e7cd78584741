/*
 * Copies, reverses, compares, searches and prints script values, and also turns sizes and dates
 * into text and text into dates. The helpers at the top hide the differences between kinds of
 * value: AsArray and AsObject give null on a mismatch, while EachEntry and LengthOf let one loop
 * serve arrays and other containers. Deep comparison is mutually recursive: the equality functions
 * call AreEqualDeeply, which calls back into them, and the functions that report differences work
 * with FindDifference in the same way.
 */
#include "script/library/object_utils.h"

#include "base/error/exception.h"
#include "base/error/nesting_guard.h"
#include "base/text/format.h"
#include "base/text/utf16.h"
#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/extern_number.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/files/file_reference.h"
#include "script/library/extern_string.h"
#include "script/library/regex_handler.h"

namespace rail::as3r {

namespace {

const AS3Array* AsArray(const Value& value) { return dynamic_cast<const AS3Array*>(value.GetObject()); }

const AS3DynamicObject* AsObject(const Value& value) {
    return dynamic_cast<const AS3DynamicObject*>(value.GetObject());
}

bool IsOfObjectType(const Value& value) { return FlashCore::typeof_(value) == "object"; }

// The length for a loop over all elements of anything with a "Length" member.
std::int32_t LengthOf(const Value& list) {
    // A negative length becomes 0, so that the loops of the callers simply don't run.
    const std::int32_t length = std::max(WideCast::ToInt(FRef::getProperty(list, "Length")), 0);
    if (const AS3Array* array = AsArray(list)) {
        array->CheckHoles();
    } else {
        const Collection* collection = list.GetCollection();
        // A value that isn't an array passes its reported length together with the number of
        // entries it really holds, or 0 if it isn't a collection.
        AS3Array::CheckHoles(static_cast<std::size_t>(length), collection == nullptr ? 0 : collection->Count());
    }
    return length;
}

// Visits the entries of a map, an array, or any object with a "Keys" member.
void EachEntry(const Value& from, const Collection::Visit& visit) {
    const Collection* collection = from.GetCollection();
    // Maps and arrays can be visited directly. Any other collection falls through to its "Keys"
    // member, as does an object that isn't a collection.
    if (collection != nullptr && (collection->IsMap() || AsArray(from) != nullptr)) return collection->Each(visit);
    const Value keys = FRef::getProperty(from, "Keys");
    if (keys.GetCollection() == nullptr)
        throw InvalidCastException("the keys of " + Describe(from) + " are not a list");
    // The list of keys is itself visited as pairs, so the second argument is the key and the first
    // is ignored.
    keys.GetCollection()->Each([&](const Value&, const Value& key) { visit(key, FRef::getProperty(from, key)); });
}

// Deep equality for two elements that aren't identical.
bool AreEqualDeeply(const Value& a, const Value& b) {
    const NestingGuard guard;
    // If only `a` is an array, AsArray(b) is null and equalArray returns false.
    if (const AS3Array* array = AsArray(a)) return ObjectUtils::equalArray(array, AsArray(b), true);
    return IsOfObjectType(a) && ObjectUtils::equalObject(AsObject(a), AsObject(b), true);
}

// Like the above, but returns the path to a difference: "" if the elements themselves differ, null if they are equal.
String FindDifference(const Value& a, const Value& b) {
    const NestingGuard guard;
    if (const AS3Array* array = AsArray(a)) {
        // A difference inside an array is reported as "", so a path ends at the array's own key
        // and names no element.
        return AsArray(b) != nullptr && ObjectUtils::equalArray(array, AsArray(b), true) ? String() : String("");
    }
    if (!IsOfObjectType(a) || !IsOfObjectType(b)) return "";
    const AS3DynamicObject *one = AsObject(a), *two = AsObject(b);
    if (one == nullptr || two == nullptr) return one == two ? String() : String("");
    return ObjectUtils::compareObjectAndReturnFirstDiffKey(one, two, true);
}

bool AreBothTrue(const Value& a, const Value& b) { return WideCast::ToBoolean(a) && WideCast::ToBoolean(b); }

Shared<Date> MakeDate(const DateFields& fields) {
    // Avoid the script constructor, which treats the year as a timestamp in January.
    auto date = MakeShared<Date>();
    date->fullYear = fields.year;
    // Date counts months from 0 and DateFields from 1, so month 3 is stored as 2. The functions
    // that print dates add the 1 back.
    date->month = fields.month - 1;
    date->date = fields.day;
    date->hours = fields.hour;
    date->minutes = fields.minute;
    date->seconds = fields.second;
    return date;
}

// Accepts a Double as milliseconds since the Unix epoch, shown in local time with fractions of a
// millisecond dropped. A file gives its modification date and a Date is returned as it is.
Shared<Date> DateOf(const Value& value) {  // null if it can't be read as a date
    if (!WideCast::ToBoolean(value)) return {};
    if (value.Kind() == ValueKind::Double) {
        const auto sinceEpoch = TimeSpan::Milliseconds(static_cast<std::int64_t>(value.Real()));
        return MakeShared<Date>(DateTime::FromUnix(sinceEpoch).ToLocal());
    }
    if (const auto* file = dynamic_cast<FileReference*>(value.GetObject())) return file->modificationDate();
    return Shared<Date>(dynamic_cast<Date*>(value.GetObject()));
}

}  // namespace

Value ObjectUtils::copyObject(const Value& og, bool deepCopy) {
    const NestingGuard guard;
    // The result is an array only for an array; everything else, dictionaries included, is copied
    // into a dynamic object.
    const Value copy = AsArray(og) != nullptr ? Value(MakeShared<AS3Array>()) : Value(MakeShared<AS3DynamicObject>());
    EachEntry(og, [&](const Value& key, const Value& value) {
        // Even with deepCopy only nested arrays are copied in turn. Other nested objects are
        // passed on as they are, so the copy and the source both refer to them.
        copy.GetCollection()->Set(key, deepCopy && AsArray(value) != nullptr ? copyObject(value, true) : value);
    });
    return copy;
}

// Swaps keys and values. If two keys hold the same value, both are set under the same new key, one
// after the other in visiting order.
Value ObjectUtils::createReDic(const Value& dic) {
    const bool isDictionary = dynamic_cast<const AS3Dictionary*>(dic.GetObject()) != nullptr;
    const Value reversed = isDictionary ? Value(MakeShared<AS3Dictionary>()) : Value(MakeShared<AS3DynamicObject>());
    EachEntry(dic, [&](const Value& key, const Value& value) { reversed.GetCollection()->Set(value, key); });
    return reversed;
}

bool ObjectUtils::isEmptyObj(const AS3DynamicObject& obj) { return obj.Count() == 0; }

bool ObjectUtils::sameObj(const AS3DynamicObject& obj1, const AS3DynamicObject& obj2) {
    const auto isIn = [](const AS3DynamicObject& object) {
        return [&](const auto& entry) { return object.getObject(entry.Key()).IsSameAs(entry.value); };
    };
    // Checks both directions, because a single pass would not visit keys that only the other
    // object has.
    return std::ranges::all_of(obj1.All(), isIn(obj2)) && std::ranges::all_of(obj2.All(), isIn(obj1));
}

bool ObjectUtils::equalObject(const AS3DynamicObject* a, const AS3DynamicObject* b, bool recursive) {
    if (a == nullptr || b == nullptr) return a == b;
    for (const auto& entry : a->All()) {
        const Value other = b->getObject(entry.Key());
        if (!entry.value.IsSameAs(other) && !(recursive && AreEqualDeeply(entry.value, other))) return false;
    }
    // An extra key in `b` is ignored unless `a` holds undefined for it.
    return std::ranges::none_of(b->All(), [&](const auto& entry) { return a->getObject(entry.Key()).IsUndefined(); });
}

bool ObjectUtils::equalArray(const AS3Array* a, const AS3Array* b, bool recursive) {
    if (a == nullptr || b == nullptr) return a == b;
    // With equal lengths, an index that is within `a` is also within `b`, so the loop needs one
    // bound.
    if (a->Length() != b->Length()) return false;
    a->CheckHoles();
    for (std::int32_t i = 0; i < a->Length(); ++i) {
        const Value one = a->getElement(i), two = b->getElement(i);
        if (!one.IsSameAs(two) && !(recursive && AreEqualDeeply(one, two))) return false;
    }
    return true;
}

bool ObjectUtils::equalVector(const Value& a, const Value& b, bool recursive) {
    // If either value converts to false, the two are equal only if both do. Past this line both
    // can be read as lists.
    if (!AreBothTrue(a, b)) return !WideCast::ToBoolean(a) && !WideCast::ToBoolean(b);
    if (!WideCast::CompareAnyType(FRef::getProperty(a, "Length"), FRef::getProperty(b, "Length"))) return false;
    for (std::int32_t i = 0, length = LengthOf(a); i < length; ++i) {
        const Value one = FRef::getProperty(a, i), two = FRef::getProperty(b, i);
        if (!one.IsSameAs(two) && !(recursive && AreEqualDeeply(one, two))) return false;
    }
    return true;
}

Shared<AS3Array> ObjectUtils::compareObjectAndReturnDiffs(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                          bool deepRecursive) {
    if (a == b) return {};
    // One null is an error here, but two nulls already returned as equal above.
    if (a == nullptr || b == nullptr) throw NullReferenceException("an object was compared with null");
    auto keys = MakeShared<AS3Array>();
    for (const auto& entry : a->All()) {
        const Value other = b->getObject(entry.Key());
        if (entry.value.IsSameAs(other)) continue;
        const bool mayBeEqual = AreBothTrue(entry.value, other);
        if (!mayBeEqual || (deepRecursive && !FindDifference(entry.value, other).IsNull())) keys->Add(entry.Key());
    }
    for (const auto& entry : b->All()) {
        if (a->getObject(entry.Key()).IsUndefined()) keys->Add(entry.Key());
    }
    // Returns null rather than an empty list if no key was collected, so callers test for null.
    return keys->Length() == 0 ? Shared<AS3Array>() : keys;
}

String ObjectUtils::compareObjectAndReturnFirstDiffKey(const AS3DynamicObject* a, const AS3DynamicObject* b,
                                                       bool deepRecursive) {
    if (a == b) return {};
    if (a == nullptr || b == nullptr) throw NullReferenceException("an object was compared with null");
    for (const auto& entry : a->All()) {
        const Value other = b->getObject(entry.Key());
        if (entry.value.IsSameAs(other)) continue;
        // A value that converts to false has nothing inside to compare, so the difference is the
        // key itself.
        if (!deepRecursive || !AreBothTrue(entry.value, other)) return entry.Key();
        const String path = FindDifference(entry.value, other);
        // Builds the path from the inside out. If `size` holds an object whose `w` is 1 on one
        // side and 2 on the other, the inner call returns "w" and this one "size.w". An empty path
        // means that the values themselves differ, so the key is enough.
        if (!path.IsNull()) return path.IsNullOrEmpty() ? entry.Key() : String(entry.Key().Str() + ".", path);
    }
    for (const auto& entry : b->All()) {
        if (a->getObject(entry.Key()).IsUndefined()) return entry.Key();
    }
    return {};
}

Shared<AS3Array> ObjectUtils::deepSearchValue(const Value& from, const Value& value, bool findAll, Shared<AS3Array> rt,
                                              const String& prefix) {
    const NestingGuard guard;
    if (!rt) rt = MakeShared<AS3Array>();
    // The recursive calls share one list, so a match at any depth ends the loops of all outer
    // levels. A list that the caller passes in with entries already counts as done unless findAll
    // is set.
    const auto isDone = [&] { return !findAll && rt->Length() > 0; };
    if (WideCast::CompareAnyType(from, value)) {
        // A match isn't searched any further. Looking for 7 in an object whose `items` is [5, 7]
        // adds "root.items[1]" when the prefix is "root".
        rt->Add(prefix);
    } else if (const AS3Array* array = AsArray(from)) {
        array->CheckHoles();
        for (std::int32_t i = 0; i < array->Length() && !isDone(); ++i) {
            deepSearchValue(array->getElement(i), value, findAll, rt, Format("{0}[{1}]", prefix, i));
        }
    } else if (const AS3DynamicObject* object = AsObject(from)) {
        for (const auto& entry : object->All()) {
            if (isDone()) break;
            deepSearchValue(entry.value, value, findAll, rt, Format("{0}.{1}", prefix, entry.Key()));
        }
    } else if (!from.IsNull() && IsOfObjectType(from)) {
        // Fails loudly on an object that can't be walked, since skipping it would look like a
        // search without a match.
        throw InvalidCastException(Describe(from) + " at " + prefix.Str() + " can't be searched");
    }
    return rt;
}

String ObjectUtils::getObjectString(const Value& obj, bool recursive, const String& spliter) {
    AS3Array lines;
    if (!recursive) {
        EachEntry(obj, [&](const Value& key, const Value& value) {
            for (const Value& line : {key, Value("="), value}) lines.Add(line);
        });
    } else if (const AS3DynamicObject* object = AsObject(obj)) {
        getObjectString_rec(*object, "", lines);
    } else {
        // Only the recursive form insists on a dynamic object; the other one accepts whatever
        // EachEntry can visit.
        throw InvalidCastException("expected a dynamic object, got " + Describe(obj));
    }
    return lines.join(spliter);
}

void ObjectUtils::getObjectString_rec(const AS3DynamicObject& obj, const String& tab, AS3Array& arr) {
    for (const auto& entry : obj.All()) {
        arr.Add(Format("{0}{1} = {2}", tab, entry.Key(), obj.getString(entry.Key())));
    }
}

void ObjectUtils::getArrayString_rec(const Value& arr, const String& tab, AS3Array& qarr) {
    // Reads the length once, before the loop, and fetches each element by index through FRef, so
    // the list needn't be an AS3Array.
    for (std::int32_t i = 0, length = LengthOf(arr); i < length; ++i) {
        qarr.Add(Format("{0}[{1}] = {2}", tab, i, FRef::getStringProperty(arr, i, true)));
    }
}

std::int32_t ObjectUtils::getHalfLength(const String& str) {
    std::int32_t length = 0;
    // Counts UTF-16 units, not bytes or characters. "a中" gives 1 + 2 = 3, and a character outside
    // the basic plane gives 4, since both of its surrogates are above 254.
    for (const char16_t unit : utf16::FromUtf8(str)) length += unit > 254 ? 2 : 1;
    return length;
}

String ObjectUtils::toShortFixed(double og, std::int32_t toFixedLevel) {
    const String text = ExternNumber::toFixed(og, toFixedLevel);
    std::string_view shown = text;
    // Without this check the zeros of a whole number would be cut, turning "100" into "1".
    if (shown.find('.') == std::string_view::npos) return text;
    // Cuts the zeros first and then the point they leave bare: "2.50" becomes "2.5", and "3.00"
    // becomes "3." and then "3". `shown` is a view into `text`, which therefore has to live until
    // the return.
    shown = shown.substr(0, shown.find_last_not_of('0') + 1);
    return shown.substr(0, shown.find_last_not_of('.') + 1);
}

String ObjectUtils::getSizeString(double size, std::int32_t toFixedLevel) {
    constexpr double kilo = 1024, mega = kilo * 1024, giga = mega * 1024;
    const auto show = [&](double unit, std::string_view letter) {
        return String(toShortFixed(size / unit, toFixedLevel), letter);
    };
    // A unit is used only above twice its size, so 2048 stays "2048", 3072 becomes "3K" and
    // exactly two megabytes still show as "2048K".
    if (std::abs(size) > 2 * giga) return show(giga, "G");
    if (std::abs(size) > 2 * mega) return show(mega, "M");
    return size > 2 * kilo ? show(kilo, "K") : TextOf(size);
}

String ObjectUtils::getDateString(const Value& date, bool short_) {
    const Shared<Date> shown = DateOf(date);
    if (shown == nullptr) return "--";
    // Both patterns get the same six arguments; the short one skips {0} and {5}, the year and the
    // seconds.
    const std::string_view pattern = short_ ? "{1}-{2} {3}:{4}" : "{0}-{1}-{2} {3}:{4}:{5}";
    return Format(pattern, shown->fullYear, shown->month + 1, shown->date, shown->hours, shown->minutes,
                  shown->seconds);
}

String ObjectUtils::getDateStringFileName(const Value& date, bool short_) {
    const Shared<Date> shown = DateOf(date);
    if (shown == nullptr) return {};
    // This pattern has no colons, which Windows file names can't contain. A value that isn't a
    // date gives a null string here, not the "--" of getDateString.
    const std::string_view pattern = short_ ? "{1}月{2}日{3}时{4}分" : "{0}年{1}月{2}日{3}时{4}分{5}秒";
    return Format(pattern, shown->fullYear, shown->month + 1, shown->date, shown->hours, shown->minutes,
                  shown->seconds);
}

Shared<Date> ObjectUtils::getDateByString(const String& str, const String& spliter) {
    if (spliter.IsNullOrEmpty() || spliter == "年") {
        // Built once, on first use. It treats a run of unit characters as one separator, so the
        // numbers come out in order from year to second.
        static const RegexHandler chineseUnits("[年月日点时分秒]+", RegexOptionsEnum::Global);
        const Shared<AS3Array> pieces = chineseUnits.Split(str);
        const auto number = [&](std::int32_t i) { return WideCast::string2Int(pieces->getString(i)); };
        return MakeDate({.year = number(0),
                         .month = number(1),
                         .day = number(2),
                         .hour = number(3),
                         .minute = number(4),
                         .second = number(5)});
    }
    const auto numbers = [](const String& text, const String& mark) {
        std::vector<std::int32_t> read;
        const Shared<AS3Array> pieces = ExternString::split(text, mark);
        for (const Value& piece : pieces->Elements().Values()) read.push_back(WideCast::ToInt(piece));
        return read;
    };
    const Shared<AS3Array> halves = ExternString::split(str, " ");
    const bool hasTime = halves->Length() == 2;
    std::vector<std::int32_t> date = numbers(halves->getString(0), spliter);
    std::vector<std::int32_t> time = hasTime ? numbers(halves->getString(1), ":") : std::vector<std::int32_t>{0, 0, 0};
    // Rejects unsuitable text before anything is indexed. The date needs at least two numbers and
    // so does the time, if there is one. A date without a time may have three at most.
    if (halves->Length() > 2 || date.size() < 2 || time.size() < 2 || (!hasTime && date.size() > 3)) return {};
    // Two numbers are a month and a day, and the current local year goes in front. With "-" as the
    // separator, "3-7 8:30" gives month 3, day 7, hour 8, minute 30 and second 0.
    if (date.size() == 2) date.insert(date.begin(), DateTime::UtcNow().ToLocal().Fields().year);
    // Adds a zero for missing seconds, so that time[2] exists. Longer lists keep their size, and
    // the extra numbers go unread.
    time.resize(std::max<std::size_t>(time.size(), 3));
    return MakeDate(
        {.year = date[0], .month = date[1], .day = date[2], .hour = time[0], .minute = time[1], .second = time[2]});
}

}  // namespace rail::as3r
