/*
 * Checks that UTF-8 text can be measured and cut by UTF-16 units and converted both ways. Index
 * and count are in units, whereas OffsetOf returns bytes.
 */
#include "base/text/utf16.h"

#include <gtest/gtest.h>

namespace rail::utf16 {

TEST(Utf16, CountsAndCutsUnits) {
    struct Case {
        std::string_view text;
        std::size_t index, count;
        std::string_view cut;
        std::size_t length;  // of the whole text
    };
    // The emoji takes two units, here 2 and 3, so a cut from 3 or one ending after 2 splits it and
    // yields U+FFFD for the half. An invalid byte counts as one unit and is copied unchanged by
    // Cut.
    constexpr Case cases[] = {
        {.text = "", .index = 0, .count = 3, .cut = "", .length = 0},
        {.text = "a long plain text", .index = 2, .count = 9, .cut = "long plai", .length = 17},
        {.text = "a long plain text", .index = 13, .count = 99, .cut = "text", .length = 17},
        {.text = "未注册的工厂:Buff", .index = 4, .count = 4, .cut = "工厂:B", .length = 11},
        {.text = "ab😀cd", .index = 2, .count = 2, .cut = "😀", .length = 6},
        {.text = "ab😀cd", .index = 4, .count = 9, .cut = "cd", .length = 6},
        {.text = "ab😀cd", .index = 1, .count = 2, .cut = "b\uFFFD", .length = 6},
        {.text = "ab😀cd", .index = 3, .count = 2, .cut = "\uFFFDc", .length = 6},
        {.text = "broken \xE6\x9C, \xFF", .index = 6, .count = 9, .cut = " \xE6\x9C, \xFF", .length = 12},
        // An encoded surrogate is invalid UTF-8.
        {.text = "\xED\xA0\x80", .index = 1, .count = 1, .cut = "\xA0", .length = 3},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_EQ(Length(c.text), c.length);
        EXPECT_EQ(FromUtf8(c.text).size(), c.length);
        EXPECT_EQ(Cut(c.text, c.index, c.count), c.cut);
    }
    // Two characters of three bytes each give 6. An index past the end gives the size of the text.
    EXPECT_EQ(OffsetOf("工厂:B", 2), 6u);
    EXPECT_EQ(OffsetOf("工厂", 5), 6u);
}

TEST(Utf16, RoundTrips) {
    EXPECT_EQ(FromUtf8("é工😀"), u"é工😀");
    EXPECT_EQ(ToUtf8(u"aé工😀"), "aé工😀");
    const char16_t halves[] = {0xDE00, u'a', 0xD83D};
    EXPECT_EQ(ToUtf8({halves, 3}), "\uFFFDa\uFFFD");
}

}  // namespace rail::utf16
