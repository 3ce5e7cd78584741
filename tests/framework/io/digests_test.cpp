/*
 * Checks MD5 and Base64 in the forms the framework writes, which differ from the usual ones: hash
 * bytes lose a leading zero, and Base64 has no padding. Text is first turned into bytes of a
 * chosen encoding, so the same character can give different results.
 */
#include <gtest/gtest.h>

#include "engine/platform/files.h"
#include "engine/testing/temp_folder.h"
#include "framework/io/utils_base64.h"
#include "framework/io/utils_md5.h"

namespace rail {
namespace {

TEST(UtilsMd5, WritesBytesWithoutLeadingZeros) {
    // The second byte is 0x01 and is written as "1", which leaves 31 digits instead of 32.
    EXPECT_EQ(UtilsMd5::EncodeContent("abc"), "90150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(UtilsMd5::EncodeContent("abc", false), "90150983CD24FB0D6963F7D28E17F72");
    EXPECT_TRUE(UtilsMd5::EncodeMd5("").IsNull());
    const engine::TempFolder folder;
    engine::Files::Write(folder / "text",
                         "\xef\xbb\xbf"
                         "abc");
    // Reading as text drops the byte order mark, while Encode hashes it with the rest of the file.
    EXPECT_EQ(UtilsMd5::EncodeTextFile(folder / "text"), "90150983cd24fb0d6963f7d28e17f72");
    EXPECT_NE(UtilsMd5::Encode(folder / "text"), "90150983cd24fb0d6963f7d28e17f72");
    EXPECT_TRUE(UtilsMd5::Encode(folder / "missing").IsNull());
}

TEST(UtilsBase64, NeedsNoPadding) {
    struct Case {
        std::string_view bytes, text;
    };
    constexpr Case cases[] = {{"\xfb\xff", "-_8"}, {"abc", "YWJj"}, {"ab", "YWI"}, {"a", "YQ"}};
    for (const Case& c : cases) {
        EXPECT_EQ(UtilsBase64::Encode(c.bytes), c.text);
        EXPECT_EQ(UtilsBase64::Decode(c.text), c.bytes);
    }
    EXPECT_EQ(UtilsBase64::Decode(""), "");
    // Five characters leave one over, whose 6 bits can't make a byte.
    EXPECT_THROW(UtilsBase64::Decode("YWJjZ"), UtilsBase64::Base64Exception);
    EXPECT_THROW(UtilsBase64::Decode("Y*"), FormatException);
    EXPECT_EQ(UtilsBase64::Encode(""), "");
}

TEST(TextDigests, UseTheBytesOfTheGivenEncoding) {
    const TextEncoding gb("gb2312");
    const engine::TempFolder folder;
    engine::Files::Write(folder / "text", "\xb3\xb5");
    EXPECT_EQ(UtilsMd5::EncodeContent("车", gb), UtilsMd5::EncodeMd5("\xb3\xb5"));
    EXPECT_EQ(UtilsMd5::EncodeTextFile(folder / "text", gb), UtilsMd5::EncodeMd5("\xb3\xb5"));
    EXPECT_EQ(UtilsBase64::Encode("车", gb), "s7U");
    // With an explicit encoding an empty text throws, unlike the call without one.
    EXPECT_THROW(UtilsBase64::Encode("", gb), UtilsBase64::Base64Exception);
}

}  // namespace
}  // namespace rail
