/*
 * Checks that ReadJson builds a tree of Value, ValueMap and ValueList from text, and that text it
 * can't accept ends in a FormatException. The tests look into the items of maps and lists
 * directly, so the order of members counts as well as their values.
 */
#include "base/text/json_reader.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/text/json_writer.h"
#include "base/value/collection.h"

namespace rail {
namespace {

TEST(ReadJson, KeepsMemberOrder) {
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so the check of n fails if whole
    // numbers pass through a double on their way.
    const Value root = ReadJson(R"({"b": [1, -2.5, "列\u8f66", null, true], /* why */ "a": {"n": 9007199254740993}})");
    const auto& members = static_cast<const ValueMap&>(*root.GetObject()).items;
    ASSERT_EQ(members.size(), 2u);
    EXPECT_EQ(members[0].first, Value("b"));
    const std::vector<Value> expected = {std::int64_t{1}, -2.5, "列车", Value(), true};
    EXPECT_EQ(static_cast<const ValueList&>(*members[0].second.GetObject()).items, expected);
    EXPECT_EQ(static_cast<const ValueMap&>(*members[1].second.GetObject()).FindMember("n"),
              Value(std::int64_t{9007199254740993}));
}

TEST(ReadJson, ErrorGivesThePosition) {
    struct Case {
        std::string text, error;
    };
    const Case cases[] = {
        {"", "parse error at line 1, column 1"},
        {"{\"a\": 1,\n \"b\" 2}", "parse error at line 2, column 6"},
        {"[\"\xff\"]", "parse error at line 1, column 3"},
        {"[1] 2", "parse error at line 1, column 5"},
        {std::string(100'000, '['), "nested deeper than 200 levels"},
    };
    for (const Case& c : cases) {
        try {
            ReadJson(c.text);
            ADD_FAILURE() << c.text;
        } catch (const FormatException& error) {
            EXPECT_TRUE(error.Message().starts_with(c.error)) << error.Message();
        }
    }
}

TEST(ReadJson, TheLastOfEqualKeysCounts) {
    for (const int between : {1, 40}) {
        std::string text = R"({"a": 1)";
        for (int i = 0; i < between; ++i) text += ", \"k" + std::to_string(i) + "\": 0";
        const Value root = ReadJson(text + R"(, "a": 2, "z": 3})");
        const auto& members = static_cast<const ValueMap&>(*root.GetObject()).items;
        ASSERT_EQ(std::ssize(members), between + 2);
        // The repeated key keeps its first place but takes the later value: a stays in front with
        // 2, and the map has between + 2 members, not between + 3.
        EXPECT_EQ(members.front().second, Value(std::int64_t{2}));
        EXPECT_EQ(members.back().first, Value("z"));
    }
}

TEST(WriteJson, GivesBackWhatWasRead) {
    const std::string json = R"({"a":[1,2.5,true,null,"x"],"b":{}})";
    EXPECT_EQ(WriteJson(ReadJson(json)), json);
    const auto loop = MakeShared<ValueList>();
    loop->items.emplace_back(loop.Get());
    EXPECT_THROW(WriteJson(loop), InvalidOperationException);
    loop->items.clear();  // or it would keep itself
}

// The length 7 is needed: without it the text would end at the NUL byte, leaving a valid {}.
TEST(ReadJson, ANulByteDoesNotEndTheText) { EXPECT_THROW(ReadJson({"{}\0junk", 7}), FormatException); }

}  // namespace
}  // namespace rail
