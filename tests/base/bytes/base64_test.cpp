/*
 * Checks base64 in both directions, including whitespace skipped in decoding and a FormatException
 * for malformed text.
 */
#include "base/bytes/base64.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"

namespace rail {
namespace {

TEST(Base64, RoundTrips) {
    struct Case {
        std::string bytes;
        const char* text;
    };
    // One, two and three bytes need two, one and no padding signs. The bytes FB FF FE split into
    // the six-bit values 62, 63, 63, 62, which are the two characters beyond letters and digits.
    const Case cases[] = {{"", ""},
                          {"f", "Zg=="},
                          {"fo", "Zm8="},
                          {"foo", "Zm9v"},
                          {"\xfb\xff\xfe", "+//+"},
                          {std::string(3, '\0'), "AAAA"}};
    for (const Case& c : cases) {
        EXPECT_EQ(EncodeBase64(c.bytes), c.text);
        EXPECT_EQ(DecodeBase64(c.text), c.bytes);
    }
    EXPECT_EQ(DecodeBase64(" Zm\r\n9v\t"), "foo");
}

TEST(Base64, RejectsInvalidInput) {
    // Covers incomplete groups, missing, surplus and misplaced padding, text after the padding and
    // characters outside the alphabet.
    for (const char* text : {"Z", "Zg", "Zg=", "Zg===", "=", "Zg==Zg==", "Z=g=", "Zm9*", "Zm9\xff"}) {
        EXPECT_THROW(DecodeBase64(text), FormatException) << text;
    }
}

}  // namespace
}  // namespace rail
