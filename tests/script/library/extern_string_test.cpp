/*
 * Pins how the string helpers and the regex wrapper count, cut, replace and fail, with values
 * small enough to follow by hand. Positions count UTF-16 units, so one emoji takes two. The two
 * classes meet in split, which accepts a string, an array of strings or a RegexHandler as
 * separator. For the wrapper, the "g" option decides whether it handles one match or all.
 */
#include "script/library/extern_string.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "script/containers/seq.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/regex_handler.h"

namespace rail::as3r {
namespace {

TEST(ExternString, CountsUtf16Units) {
    EXPECT_EQ(ExternString::charAt("时刻表", 1), "刻");
    EXPECT_EQ(ExternString::charCodeAt("A😀", 0), 65);
    // "A" is unit 0 and the emoji units 1 and 2, so index 2 gives its second half. The next check
    // joins both halves into one character again.
    EXPECT_EQ(ExternString::charCodeAt("A😀", 2), 0xDE00);
    EXPECT_EQ(FlashCore::fromCharCode(std::vector<Value>{65, 0xD83D, 0xDE00}), "A😀");
    EXPECT_EQ(ExternString::indexOf("时刻表:刻", "刻", 2), 4);
    EXPECT_EQ(ExternString::lastIndexOf("abcabc", "bc"), 4);
    EXPECT_EQ(ExternString::lastIndexOf("abcabc", "bc", 4), 1) << "the later one ends at 5";
    EXPECT_EQ(ExternString::indexOf("abc", "", 3), 3);
    // Overlapping finds count: one at 0 and one at 1.
    EXPECT_EQ(ExternString::CountSubString("aaa", "aa"), 2);
    EXPECT_TRUE(ExternString::beginWith("时刻表", 1, "刻"));
    EXPECT_FALSE(ExternString::beginWith("abc", 4, ""));
    EXPECT_FALSE(ExternString::beginWith("abc", 2, "cd"));

    EXPECT_THROW(ExternString::charAt("abc", 3), OutOfRangeException);
    EXPECT_THROW(ExternString::charCodeAt("abc", -1), OutOfRangeException);
    // A search may start at 3, just past the last character, but not at 4. charAt already rejects
    // 3.
    EXPECT_THROW(ExternString::indexOf("abc", "c", 4), OutOfRangeException);
    EXPECT_THROW(ExternString::charAt(nullptr, 0), NullReferenceException);
}

TEST(ExternString, CutsWithoutClamping) {
    EXPECT_EQ(ExternString::slice("hello", 1, 3), "el");
    EXPECT_EQ(ExternString::slice("hello", 1), "ello");
    // A length that runs past the end is shortened, unlike the end position of slice.
    EXPECT_EQ(ExternString::substr("hello", 1, 10), "ello");
    EXPECT_EQ(ExternString::substr("hello", 5, 1), "");
    // A null text gives an empty result before the start is looked at. With a real text, the same
    // -1 throws.
    EXPECT_EQ(ExternString::substr(nullptr, -1), "");
    EXPECT_EQ(ExternString::substr(nullptr, 0), "");
    EXPECT_EQ(ExternString::substring("hello", 2), "llo");
    EXPECT_THROW(ExternString::slice("hello", -2, 5), OutOfRangeException);
    EXPECT_THROW(ExternString::slice("hello", 1, 6), OutOfRangeException);
    EXPECT_THROW(ExternString::substring("hello", 3, 1), OutOfRangeException);
    EXPECT_THROW(ExternString::substr("hello", -1, 3), OutOfRangeException);
}

TEST(ExternString, SplitsAndReplaces) {
    EXPECT_EQ(ExternString::split("a,,b", ",")->join("|"), "a||b");
    EXPECT_EQ(ExternString::split("a,b;c", AS3Array::Of({",", ";"}))->join("|"), "a|b|c");
    EXPECT_EQ(ExternString::split("abc", "")->join("|"), "abc");
    EXPECT_EQ(ExternString::split("", ",")->Length(), 1);
    // What the group captured is put between the parts. For "22" the repeated group keeps only its
    // last digit, so a single "2" appears.
    EXPECT_EQ(ExternString::split("a1b22c", MakeShared<RegexHandler>("(\\d)+"))->join("|"), "a|1|b|2|c");
    EXPECT_EQ(ExternString::splitAtAny("a,b;;c", ",;")->join("|"), "a|b||c");
    EXPECT_EQ(ExternString::splitAtAny("a,b;;c", ",;", ExternString::RemoveEmptyEntries)->join("|"), "a|b|c");
    EXPECT_EQ(ExternString::Debine("a,b")->length(), 2);

    EXPECT_EQ(ExternString::replace("a-b-c", "-", "+"), "a+b+c");
    EXPECT_EQ(ExternString::replace("a-b-", "-", nullptr), "ab");
    EXPECT_THROW(ExternString::replace("a", "", "b"), ArgumentException);
    EXPECT_THROW(ExternString::replace("a", 5, "b"), InvalidCastException);

    const String from[] = {"ab", "a", ""}, to[] = {"a", "b", "!"};
    std::string replaced;
    // "ab" at 0 becomes "a", which is not scanned again, or it would turn into "b". The next "a"
    // is reported at 1, its place in the result, although it stands at 2 in the source.
    EXPECT_EQ(ExternString::BatchReplaceWithCallBack(
                  "abac", from, to,
                  [&](const String& old, std::int32_t at) { replaced += old.Str() + std::to_string(at) + " "; }),
              "abc");
    EXPECT_EQ(replaced, "ab0 a1 ");
}

TEST(ExternString, IncrementsATrailingNumber) {
    struct Case {
        const char *text, *next;
        int number;
    };
    // The first character never counts as part of the number: "12" gives 2, and "7" gives none.
    // Without a number, zeros of the given width are appended, so "7" becomes "7000". Existing
    // zeros keep their width, as in 009 to 010, and 99 grows to 100.
    constexpr Case cases[] = {
        {.text = "item009", .next = "item010", .number = 9}, {.text = "a99", .next = "a100", .number = 99},
        {.text = "12", .next = "13", .number = 2},           {.text = "7", .next = "7000", .number = 0},
        {.text = "abc", .next = "abc000", .number = 0},      {.text = nullptr, .next = "000", .number = 0},
    };
    for (const Case& c : cases) {
        // Names the case by its result because the text may be null.
        SCOPED_TRACE(c.next);
        EXPECT_EQ(ExternString::GetStringLastNumber(c.text), c.number);
        EXPECT_EQ(ExternString::IncLastNumber(c.text, 3), c.next);
    }
}

TEST(ExternString, ChangesCaseAndTrims) {
    EXPECT_EQ(ExternString::toUpperCase("aé工1"), "AÉ工1");
    // Besides raising the first letter, this lowers the others.
    EXPECT_EQ(ExternString::ToFirstUpperString("éCOLE"), "École");
    EXPECT_EQ(StringUtil::trim(" \u3000a b \t"), "a b");
    EXPECT_EQ(StringUtil::trim("  "), "");
    EXPECT_TRUE(StringUtil::trim(nullptr).IsNull());
}

TEST(RegexHandler, TerminatesOnAnyInput) {
    const std::string lengthy(200'000, 'a');
    EXPECT_EQ(RegexHandler("(a|b)*c").Search(lengthy + "c"), 0);
    // The anchor allows just one starting point. Without it, the failing search would begin again
    // at each of the 200,000 letters.
    EXPECT_EQ(RegexHandler("^(a|b)*c").Search(lengthy), -1);
    // Catastrophic backtracking must hit the match limit.
    EXPECT_THROW(RegexHandler("(a+)+$").Search(std::string(60, 'a') + "b"), InvalidOperationException);
}

TEST(RegexHandler, FindsOneOrAll) {
    EXPECT_EQ(RegexHandler("a", "g").Match("banana")->Length(), 3);
    EXPECT_EQ(RegexHandler("a", "gi").Match("bAnAnA")->Length(), 3);
    EXPECT_EQ(RegexHandler("a").Match("banana", 2)->Length(), 1);
    // Only units 3 and 4, "an", are searched. The "n" is the last of them, so the dot finds
    // nothing to match.
    EXPECT_EQ(RegexHandler("n.").Match("banana", 3, 2)->Length(), 0);
    EXPECT_EQ(RegexHandler("x").Search("abc"), -1);
    EXPECT_EQ(RegexHandler("[年月]+").Search("2024年"), 4);
    EXPECT_EQ(RegexHandler("a").Replace("banana", "o"), "bonana");
    EXPECT_EQ(RegexHandler("a", "g").Replace("banana", "o"), "bonono");
    // For "ab" the parts give b, a, a dollar sign and the whole match. There is no group 9, so
    // "$9" stays as written, as does the lone dollar at the end.
    EXPECT_EQ(RegexHandler("(?<first>\\w)(\\w)", "g").Replace("abcd", "$2${first}$$$&$9$"), "ba$ab$9$dc$cd$9$");
    // Empty matches count too: before "a", right after the matched "x", and at the end.
    EXPECT_EQ(RegexHandler("x*", "g").Replace("axb", "-"), "-a--b-");
    // A bad pattern fails on construction, whereas a handler without one can be built and fails on
    // first use.
    EXPECT_THROW(RegexHandler("(a"), ArgumentException);
    EXPECT_THROW(RegexHandler().Search("a"), NullReferenceException);
}

}  // namespace
}  // namespace rail::as3r
