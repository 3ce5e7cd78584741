/*
 * Covers the helpers that give scripts their built-in functions: type names, equality, object
 * creation and deletion, tracing, number formatting and dates. Arguments go in as flat value lists
 * made by Values, and whatever is written to the log is gathered by Logged. Many results differ
 * from what the script language or C++ would suggest, and the tests hold these differences fixed.
 */
#include "script/dynamic/flash_core.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/log/log.h"
#include "script/describe.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/extern_number.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_date.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {
namespace {

std::vector<Value> Values(std::initializer_list<Value> values) { return values; }

// Returns what an action logs, line by line.
std::string Logged(const std::function<void()>& act) {
    std::string lines;
    // The subscription lives until the function returns, so only lines logged during the action
    // are gathered.
    const engine::LogSubscription subscription =
        engine::Log::Subscribe([&](const engine::LogLine& line) { lines += line.text + "\n"; });
    act();
    return lines;
}

TEST(FlashCore, NamesTypesAndClasses) {
    EXPECT_EQ(FlashCore::typeof_(1u), "number");
    // A float isn't counted as a number here, unlike an unsigned integer.
    EXPECT_EQ(FlashCore::typeof_(1.0f), "object");
    EXPECT_EQ(FlashCore::typeof_(""), "string");
    EXPECT_EQ(FlashCore::typeof_(true), "boolean");
    EXPECT_EQ(FlashCore::typeof_(Value::Undefined()), "object");

    const Value object = FlashCore::createObject();
    EXPECT_EQ(FlashCore::getQualifiedClassName(object), "as3R.AS3DynamicObject");
    EXPECT_EQ(FlashCore::getQualifiedClassName(nullptr), "null");
    // The part from the comma on is ignored when the class is looked up.
    EXPECT_EQ(FlashCore::getDefinitionByName("as3R.AS3DynamicObject, Tarnwick"), &object.GetObject()->GetClass());
    EXPECT_EQ(FlashCore::getDefinitionByName("AS3DynamicObject"), nullptr) << "only full names count";
}

TEST(FlashCore, StrictEqualityComparesIdentity) {
    const Value one = 1;
    // A copy of a value shares its identity, while a literal 1 makes a new value that is equal but
    // not identical. Null has no such distinction.
    EXPECT_TRUE(FlashCore::EEE(one, Value(one)));
    EXPECT_FALSE(FlashCore::EEE(one, 1));
    EXPECT_TRUE(FlashCore::EEE(nullptr, Value()));
    EXPECT_TRUE(FlashCore::IEE(1, 1.0));
    // By character code "B" would come before "a", so the order isn't a plain comparison of codes.
    EXPECT_TRUE(FlashCore::StringSmallThen("a", "B"));
    EXPECT_TRUE(FlashCore::StringBigThen("票", "z"));
    EXPECT_TRUE(FlashCore::StringBigThen("a", nullptr));
}

TEST(FlashCore, MakesAndEmptiesObjects) {
    // The list alternates keys and values. A repeated key takes the later value but keeps its
    // first place; a key without a value throws.
    EXPECT_EQ(FlashCore::createObject(Values({"a", 1, "b", 2, "a", 3}))->ToText(), "(a, 3) | (b, 2)");
    EXPECT_THROW(FlashCore::createObject(Values({"a"})), OutOfRangeException);

    const auto array = AS3Array::Of({1, 2, 3});
    // Deleting from an array stores undefined at the index, so the later elements don't move and
    // the length stays 3.
    FlashCore::Delete(array, "1");
    EXPECT_EQ(array->ToText(), "1,undefined,3");
    EXPECT_EQ(array->Elements().Size(), 3u) << "no hole";
    const auto object = FlashCore::createObject(Values({"5", 1}));
    FlashCore::Delete(object, 5);
    EXPECT_EQ(object->Count(), 0u);
    EXPECT_THROW(FlashCore::Delete(MakeShared<ValueList>(), 0), InvalidCastException);
}

TEST(FlashCore, MakesPlainMapsOfOneKeyType) {
    const auto prices = FlashCore::createObject<std::int32_t>(Values({7, "coal", 5, "milk"}));
    EXPECT_EQ(prices.Get(5), Value("milk"));
    // A typed map rejects a repeated key, where the dynamic object above overwrites it. Keys
    // aren't converted either: 7.0 is no int.
    EXPECT_THROW(FlashCore::createObject<std::int32_t>(Values({7, 1, 7, 2})), DuplicateKeyException);
    EXPECT_THROW(FlashCore::createObject<std::int32_t>(Values({7.0, 1})), InvalidCastException);

    AS3Dictionary names;
    names.Set("b", 1);
    names.Set("a", 2);
    EXPECT_EQ(FlashCore::KeyAsNewType<String>(names).begin()->Key(), "b") << "in the same order";
    names.Set(1, 3);
    EXPECT_THROW(FlashCore::KeyAsNewType<String>(names), InvalidCastException);

    const auto plain = MakeShared<ValueMap>();
    plain->Set("a", 1);
    FlashCore::Delete(plain, "a");
    EXPECT_EQ(plain->Count(), 0u);
}

TEST(FlashCore, TracesOneLine) {
    EXPECT_EQ(Logged([] {
                  // In a trace undefined leaves an empty field between tabs, while gLog spells it
                  // out.
                  FlashCore::trace(Values({"a", nullptr, 1, true, Value::Undefined()}));
              }),
              "a\tnull\t1\tTrue\t\n");
    EXPECT_EQ(Logged([] { FlashCore::gLog(Values({1, Value::Undefined()})); }), "1\tundefined\n");
}

TEST(FrameworkLog, RaisesFatalErrorsOnRequest) {
    const Error error("m");
    const std::string logged = Logged([&] { TZKRLogDebugger::fatalError(error); });
    EXPECT_TRUE(logged.starts_with("Tarnwick(R)::发生致命错误：m\nm\r\n")) << logged;
    EXPECT_EQ(Logged([] { TZKRLogDebugger::fatalError("x"); }), "Tarnwick(R)::发生致命错误：x\n");
    // The switch is static and shared by later tests, so it must be turned off again. While it is
    // on, a fatal error is thrown and not logged.
    TZKRLogDebugger::strongDebugMode = true;
    EXPECT_EQ(Logged([&] { EXPECT_THROW(TZKRLogDebugger::fatalError(error), Error); }), "");
    TZKRLogDebugger::strongDebugMode = false;
    EXPECT_EQ(TZKRLogDebugger::LogArray(Values({1, nullptr, "a"})), "1\tnull\ta");
}

TEST(ExternNumber, WritesNumbers) {
    EXPECT_EQ(ExternNumber::toFixed(3.14159, 2), "3.14");
    EXPECT_EQ(ExternNumber::toFixed(2.5, 0), "3");
    // The double nearest to 1.005 lies slightly below it, so rounding its exact binary value would
    // give 1.00. Halves go up, as 2.5 to 3 shows.
    EXPECT_EQ(ExternNumber::toFixed(1.005, 2), "1.01");
    EXPECT_EQ(ExternNumber::toFixed(5, 2), "5.00");
    EXPECT_EQ(ExternNumber::toFixed(5, -1), "5");
    // The precision counts the digits behind the point, so 3 gives four significant digits.
    EXPECT_EQ(ExternNumber::toPrecision(12345, 3), "1.235E+004");
    // Negative numbers are written as their 32 bits, and a single hex digit gets a leading zero.
    EXPECT_EQ(ExternNumber::ToString(-1, 16), "FFFFFFFF");
    EXPECT_EQ(ExternNumber::ToString(5, 16), "05");
}

TEST(Date, TreatsTheYearAsATimestampInJanuary) {
    EXPECT_EQ(Date(2024, 5, 1).fullYear, 2024);
    EXPECT_EQ(Date(2024, 5, 1).time, 0);
    // With month 0 the first argument becomes the time in milliseconds, and the year reads 0.
    EXPECT_EQ(Date(2024, 0, 15).time, 2024);
    EXPECT_EQ(Date(2024, 0, 15).fullYear, 0);
    const Date date(DateTime({.year = 1970, .month = 3, .day = 1, .hour = 1}));
    EXPECT_EQ(date.month, 2);
    EXPECT_EQ(date.day, 0) << "a Sunday";
    // January and February 1970 have 31 + 28 = 59 days; one hour more makes 1417 hours, or
    // 5,101,200,000 milliseconds.
    EXPECT_EQ(date.time, (59 * 24 + 1) * 3600000.0);
}

}  // namespace
}  // namespace rail::as3r
