/*
 * Calls the utility classes by name through the class registry, as scripts do, and checks what
 * comes back. Arguments are passed as Values, and their number and types decide which overload
 * runs. Where the C++ function reports success and fills an output parameter, the caller here gets
 * the parsed value itself, or null on failure. JSON conversion, function names and curves chosen
 * by name are covered too.
 */
#include "core/util/util_classes.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/convert.h"
#include "base/text/json_reader.h"
#include "core/util/string_to_int_converter.h"
#include "core/util/util.h"
#include "engine/describe.h"
#include "engine/math/vector.h"
#include "script/access/closures.h"

namespace rail {
namespace {

// Passes no instance, so it suits static methods only.
Value Call(std::string_view type, std::string_view method, const std::vector<Value>& arguments) {
    return ClassRegistry::Get().Get(type).Call(nullptr, method, arguments);
}

TEST(UtilityClasses, ParsingReturnsTheValueOrNullToScripts) {
    EXPECT_EQ(Call("StringUtil", "TryParse", {"1"}), Value(true));
    EXPECT_TRUE(Call("StringUtil", "TryParse", {"yes"}).IsNull());
    EXPECT_EQ(Convert<engine::Vector3>::Unbox(Call("StringUtil", "TryParse", {"1|2|3", "|"})),
              (engine::Vector3{1, 2, 3}));
    const Class& int32 = ClassRegistry::Get().Get("System.Int32");
    // The leading number is the nesting depth and the class tells which type to parse. Without a
    // depth, as two lines below, the result for plain text is the same.
    EXPECT_EQ(Call("StringUtil", "TryParse", {0, "12", int32}), Value(12));
    EXPECT_EQ(Call("StringUtil", "TryParsePercent", {"50%"}), Value(0.5f));
    EXPECT_EQ(Call("StringUtil", "TryParse", {"12", int32}), Value(12));
    const auto list = [](std::vector<Value> items) { return MakeShared<ValueList>(std::move(items)); };
    EXPECT_EQ(Convert<std::vector<int>>::Unbox(Call("StringUtil", "TryParse", {list({"4", "-5"})})),
              (std::vector{4, -5}));
    // One bad item makes the whole list null, so a script does not see the 4 that was read before
    // it.
    EXPECT_TRUE(Call("StringUtil", "TryParse", {list({"4", "five"})}).IsNull());
    EXPECT_EQ(Call("StringTool", "RepleaceText", {"", "#r of #r", list({"3"})}), Value("3 of #r"));
}

TEST(UtilityClasses, JsonIntegersMayBeStrings) {
    // The tree holds one member for each kind of input: numbers and text that convert, null,
    // lists, and values that have to be refused.
    const Value tree = ReadJson(R"({"number": 5, "text": "-7", "none": null, "empty": "", "list": ["1", "", "3"],
                                    "word": "five", "flag": true, "mixed": ["1", 2]})");
    const auto read = [&](std::string_view member) {
        return Call("StringToIntConverter", "ReadJson", {tree.GetCollection()->FindMember(member)});
    };
    // A JSON number is returned as the 64-bit integer it was read as, while text is parsed into a
    // 32-bit one.
    EXPECT_EQ(read("number"), Value(std::int64_t{5}));
    EXPECT_EQ(read("text"), Value(-7));
    EXPECT_EQ(read("none"), Value(0));
    EXPECT_EQ(read("empty"), Value(0));
    EXPECT_EQ(Convert<std::vector<int>>::Unbox(read("list")), (std::vector{1, 0, 3}));
    EXPECT_THROW(read("word"), FormatException);
    EXPECT_THROW(read("flag"), FormatException);
    // Within a list the items have to be strings. The plain number 2 is refused there, although it
    // would be accepted on its own.
    EXPECT_THROW(read("mixed"), InvalidCastException);

    EXPECT_TRUE(StringToIntConverter::CanConvert(typeOf<std::int32_t>));
    EXPECT_TRUE(StringToIntConverter::CanConvert(typeOf<std::vector<std::int32_t>>));
    // The converter offers itself for 32-bit integers and lists of them, not for 64-bit ones.
    EXPECT_FALSE(StringToIntConverter::CanConvert(typeOf<std::int64_t>));
}

TEST(UtilityClasses, ValuesAndFunctionsReportTheirNames) {
    // Items are turned into text by their own type, so a bool is written as True with a capital.
    EXPECT_EQ(Call("StringUtil", "Join", {MakeShared<ValueList>(std::vector<Value>{1, true, "a"}), "|"}),
              Value("1|True|a"));
    // An empty list gives null and not an empty array, so callers have to check before they loop.
    EXPECT_TRUE(Call("StringUtil", "ToArr", {MakeShared<ValueList>()}).IsNull());
    EXPECT_EQ(Convert<std::vector<std::string>>::Unbox(
                  Call("StringUtil", "ToArr", {MakeShared<ValueList>(std::vector<Value>{2.5, "a"})})),
              (std::vector<std::string>{"2.5", "a"}));

    const Class& timeTool = ClassRegistry::Get().Get("TimeTool");
    // Wraps the first StartCount method that the registry lists. The reported name is made of the
    // class and the method, joined by a dot.
    const auto closure = MakeShared<as3r::MethodClosure>(*timeTool.FindMethods("StartCount")[0]);
    EXPECT_EQ(Util::GetDelegateName(closure.Get()), "TimeTool.StartCount");
    EXPECT_EQ(Util::GetDelegateName(nullptr), "");
}

TEST(UtilityClasses, CurvesAreCalledByNameAndByType) {
    EXPECT_EQ(Call("MathUtil", "easeInQuad", {0, 10, 0.5}), Value(2.5f));
    // The curve's type is an enumeration in C++, and the text is converted to the member of that
    // name. Both calls give 10 * 0.5 * 0.5 = 2.5.
    EXPECT_EQ(Call("MathUtil", "Curve", {"easeInQuad", 0, 10, 0.5}), Value(2.5f));
    EXPECT_EQ(Call("TimeTool", "TimeStamp", {2000, 1, 1, 0, 0, 0}), Value(std::int64_t{946684800}));
}

}  // namespace
}  // namespace rail
