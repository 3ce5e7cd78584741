/*
 * Pins down how the ObjectUtils helpers copy, compare, search and print script objects and arrays,
 * and how they read and write dates. Much of it turns on identity: numbers in a Value are compared
 * as separate things unless they come from the same Value, which is why several tests share one
 * constant. Comparisons of objects mostly go one way, from the first argument to the second.
 * Expected results are mostly given as text, since that shows nesting, holes and order at once.
 */
#include "script/library/object_utils.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/extern_string.h"

namespace rail::as3r {
namespace {

// Takes keys and values in turn, so the list needs an even number of entries.
Shared<AS3DynamicObject> Object(std::initializer_list<Value> pairs) { return FlashCore::createObject(pairs); }

TEST(ObjectUtils, CopiesArraysDeeply) {
    const auto inner = AS3Array::Of({1});
    auto array = AS3Array::Of({inner, Object({"a", 1})});
    // Slots 2 and 3 are skipped and stay holes. They print as undefined but aren't stored, so the
    // copy has three stored elements for a length of five.
    array->SetAt(4, "end");
    const Value copy = ObjectUtils::copyObject(array, true);
    EXPECT_EQ(TextOf(copy), "1,(a, 1),undefined,undefined,end");
    const auto& elements = static_cast<const AS3Array&>(*copy.GetCollection());
    EXPECT_EQ(elements.Elements().Size(), 3u) << "holes stay holes";
    EXPECT_FALSE(elements[0].IsSameAs(inner));
    EXPECT_TRUE(elements[1].IsSameAs((*array)[1])) << "objects are shared";
    // Without the second argument the copy is shallow, and the member is still the same inner
    // array.
    EXPECT_TRUE(ObjectUtils::copyObject(Object({"a", inner})).GetCollection()->FindMember("a").IsSameAs(inner));

    // The array now contains itself, which a deep copy could follow without end, so it has to be
    // refused.
    inner->Add(inner);
    EXPECT_THROW(ObjectUtils::copyObject(inner, true), InvalidOperationException);
    // Undoes the array's reference to itself.
    inner->Clear();
    // Keys and values change places. Both a and b have the value 1, and the later b wins.
    EXPECT_EQ(TextOf(ObjectUtils::createReDic(Object({"a", 1, "b", 1, "c", 2}))), "(1, b) | (2, c)");
    EXPECT_THROW(ObjectUtils::copyObject(5), Exception);
}

TEST(ObjectUtils, ComparesByIdentityOrOptionallyByContent) {
    // Copies of this Value count as the same number, which the arrays below need in order to be
    // equal by content.
    const Value one = 1;
    const auto array = AS3Array::Of({one, AS3Array::Of({one})}), alike = AS3Array::Of({one, AS3Array::Of({one})});
    EXPECT_FALSE(ObjectUtils::equalArray(array.Get(), alike.Get()));
    EXPECT_TRUE(ObjectUtils::equalArray(array.Get(), alike.Get(), true));
    EXPECT_FALSE(ObjectUtils::equalArray(AS3Array::Of({1}).Get(), AS3Array::Of({1}).Get(), true)) << "separate numbers";
    EXPECT_TRUE(ObjectUtils::equalArray(nullptr, nullptr));
    // Null and the number 0, which is no list, count as equal here.
    EXPECT_TRUE(ObjectUtils::equalVector(nullptr, 0));
    EXPECT_FALSE(ObjectUtils::equalVector(AS3Array::Of({1}), nullptr));
    // The kind of container doesn't matter, only the elements do.
    EXPECT_TRUE(ObjectUtils::equalVector(array, MakeShared<ValueList>(array->Elements().Values())));

    const auto object = Object({"a", one, "b", array});
    EXPECT_TRUE(ObjectUtils::sameObj(*object, *Object({"b", array, "a", one})));
    EXPECT_FALSE(ObjectUtils::sameObj(*object, *Object({"a", one})));
    // equalObject looks only at the members of the first object, so the extra c is ignored, while
    // a missing b below is a difference. sameObj above needs the same members on both sides, in
    // whatever order.
    EXPECT_TRUE(ObjectUtils::equalObject(object.Get(), Object({"a", one, "b", alike, "c", 3}).Get(), true));
    EXPECT_FALSE(ObjectUtils::equalObject(object.Get(), Object({"a", one}).Get(), true));
}

TEST(ObjectUtils, NamesDifferences) {
    const auto diffs = [](const Shared<AS3DynamicObject>& a, const Shared<AS3DynamicObject>& b, bool deep) {
        const auto keys = ObjectUtils::compareObjectAndReturnDiffs(a.Get(), b.Get(), deep);
        return keys ? keys->ToText() : "none";
    };
    const auto first = [](const Shared<AS3DynamicObject>& a, const Shared<AS3DynamicObject>& b, bool deep) {
        return ObjectUtils::compareObjectAndReturnFirstDiffKey(a.Get(), b.Get(), deep);
    };
    // Without deep the values are only compared as true or false, so 1 and 2 are alike and 1 and 0
    // are not.
    EXPECT_EQ(diffs(Object({"x", 1}), Object({"x", 2}), false), "none") << "both are true";
    EXPECT_EQ(diffs(Object({"x", 1}), Object({"x", 2}), true), "x");
    EXPECT_EQ(diffs(Object({"x", 1}), Object({"x", 0}), false), "x");
    EXPECT_EQ(diffs(Object({}), Object({"x", 1}), true), "none") << "only the second has it";
    // Unlike the list of differences, the search for the first key tells 1 from 2 even without
    // deep.
    EXPECT_EQ(first(Object({"x", 1}), Object({"x", 2}), false), "x");

    const Value one = 1;
    const auto nest = [&](const Value& value) { return Object({"a", Object({"b", one, "c", value})}); };
    // Member b is shared and equal, but the two calls make separate numbers 2, so c differs. The
    // path names the inner key, while the list below stops at the outer one.
    EXPECT_EQ(first(nest(2), nest(2), true), "a.c");
    EXPECT_TRUE(first(nest(one), nest(one), true).IsNull());
    EXPECT_EQ(diffs(nest(2), nest(2), true), "a");
}

TEST(ObjectUtils, SearchesRecursively) {
    const auto tree = Object({"a", Object({"b", 5}), "c", AS3Array::Of({1, AS3Array::Of({2, "5"})})});
    EXPECT_EQ(ObjectUtils::deepSearchValue(tree, 5)->ToText(), "root.a.b");
    // The text "5" matches the number 5, so the search finds a second place once it is told not to
    // stop at the first.
    EXPECT_EQ(ObjectUtils::deepSearchValue(tree, 5, true)->ToText(), "root.a.b,root.c[1][1]");
    EXPECT_EQ(ObjectUtils::deepSearchValue(tree, 7)->Length(), 0);
    EXPECT_THROW(ObjectUtils::deepSearchValue(AS3Array::Of({MakeShared<AS3Dictionary>()}), 7), InvalidCastException);
}

TEST(ObjectUtils, AnArrayThatIsNearlyAllHolesIsRefused) {
    constexpr std::int32_t huge = 2'000'000'000;
    const auto holes = MakeShared<AS3Array>(), more = MakeShared<AS3Array>();
    // Only sets the length and stores no elements, so the array is cheap to make but would take
    // two billion steps to walk.
    holes->SetLength(huge);
    more->SetLength(huge);
    AS3Array lines;
    EXPECT_THROW(ObjectUtils::getArrayString_rec(holes, "", lines), OverflowException);
    EXPECT_THROW(ObjectUtils::getArrayString_rec(Object({"Length", huge}), "", lines), OverflowException);
    // Both lengths are equal, so comparing them can't settle the matter early.
    EXPECT_THROW(ObjectUtils::equalArray(holes.Get(), more.Get()), OverflowException);
    EXPECT_THROW(ObjectUtils::equalVector(holes, more), OverflowException);
    EXPECT_THROW(ObjectUtils::deepSearchValue(holes, 5), OverflowException);
    EXPECT_THROW(ExternString::IncLastNumber("a", huge), OutOfRangeException);
}

TEST(ObjectUtils, WritesObjectsSizesAndNumbers) {
    EXPECT_EQ(ObjectUtils::getObjectString(Object({"a", 1}), false), "a\r\n=\r\n1");
    // A null member is written as nothing here, whereas getArrayString_rec below writes the word
    // null.
    EXPECT_EQ(ObjectUtils::getObjectString(Object({"a", 1, "b", nullptr}), true, ";"), "a = 1;b = ");
    AS3Array lines;
    ObjectUtils::getArrayString_rec(AS3Array::Of({1, nullptr}), ">", lines);
    EXPECT_EQ(lines.ToText(), ">[0] = 1,>[1] = null");

    // 2048 is still written in full and 2049 is the first to get a unit. 3000 / 1024 = 2.93
    // becomes 2.9K.
    constexpr std::pair<double, std::string_view> sizes[] = {{1000, "1000"},     {2048, "2048"},   {2049, "2K"},
                                                             {3000, "2.9K"},     {3145728, "3M"},  {-5000, "-5000"},
                                                             {3221225472, "3G"}, {-3145728, "-3M"}};
    for (const auto& [size, text] : sizes) EXPECT_EQ(ObjectUtils::getSizeString(size), text);
    EXPECT_EQ(ObjectUtils::toShortFixed(1.25), "1.3");
    EXPECT_EQ(ObjectUtils::toShortFixed(10), "10");
    // With no decimals the zeros belong to the number and must not be trimmed away.
    EXPECT_EQ(ObjectUtils::toShortFixed(100, 0), "100");
    // The wide character counts 2, so 1 + 1 + 2 = 4.
    EXPECT_EQ(ObjectUtils::getHalfLength("ab中"), 4);
}

TEST(ObjectUtils, ReadsAndWritesDates) {
    const auto rewrite = [](const char* text, const char* mark) {
        const auto date = ObjectUtils::getDateByString(text, mark);
        return date ? ObjectUtils::getDateString(date) : String("none");
    };
    EXPECT_EQ(rewrite("2024-03-05 07:08", "-"), "2024-3-5 7:8:0");
    EXPECT_EQ(rewrite("2024/01/05", "/"), "2024-1-5 0:0:0") << "January too";
    EXPECT_EQ(rewrite("2024年3月5日7时8分9秒", "年"), "2024-3-5 7:8:9");
    EXPECT_EQ(rewrite("2024-03-05 07", "-"), "none");
    EXPECT_EQ(rewrite("5 07:08", "-"), "none");
    // Months count from 0, so the 2024 that is taken for a month is stored as 2023.
    EXPECT_EQ(ObjectUtils::getDateByString("2024-03")->month, 2023) << "read as month and day";

    // With an offset of zero, 86400000 milliseconds are exactly one day after the start of 1970,
    // whatever the time zone of the machine.
    SetLocalOffset(TimeSpan());
    EXPECT_EQ(ObjectUtils::getDateStringFileName(86400000.0), "1970年1月2日0时0分0秒");
    EXPECT_EQ(ObjectUtils::getDateStringFileName(86400000.0, true), "1月2日0时0分");
    // Drops the fixed offset again so that later tests don't run with it.
    SetLocalOffset(std::nullopt);
    EXPECT_EQ(ObjectUtils::getDateString(nullptr), "--");
}

}  // namespace
}  // namespace rail::as3r
