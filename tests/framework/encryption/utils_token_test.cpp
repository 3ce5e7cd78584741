/*
 * Checks signed tokens, which consist of four parts joined by dots: the value, the algorithm's
 * name, a JSON payload and the signature. Encode makes them and Decode hands out the value when
 * the parts agree with each other, the key and the clock. A well-formed token that fails a check
 * yields a Result, whereas one that can't be parsed throws.
 */
#include "framework/encryption/utils_token.h"

#include <gtest/gtest.h>

#include "base/text/split.h"
#include "engine/testing/headless_app.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/io/utils_base64.h"
#include "framework/settings/sasset_version.h"

namespace rail {
namespace {

using Result = UtilsToken::Result;

class UtilsTokenTest : public testing::Test {
protected:
    // The token with one of its parts replaced.
    static std::string With(const String& token, std::size_t part, std::string_view other) {
        // These are views into the token, so it must stay alive until they are joined; the result
        // is a copy of its own.
        auto parts = Split(token, ".");
        parts[part] = other;
        std::string text;
        for (const std::string_view each : parts) text += (text.empty() ? "" : ".") + std::string(each);
        return text;
    }

    engine::HeadlessApp _app;
    String _value;
};

TEST_F(UtilsTokenTest, SignaturesHaveTheSizeOfTheirHash) {
    struct Case {
        TokenAlgorithms algorithm;
        std::string_view name;
        std::size_t signature;
    };
    // The hashes have 32, 48 and 64 bytes. Unpadded Base64 writes 6 bits per character, which
    // makes 43, 64 and 86 characters.
    constexpr Case cases[] = {{TokenAlgorithms::Hs256, "SHMyNTY", 43},
                              {TokenAlgorithms::Hs384, "SHMzODQ", 64},
                              {TokenAlgorithms::Hs512, "SHM1MTI", 86}};
    for (const Case& c : cases) {
        const String token = UtilsToken::Encode("value", "key", c.algorithm);
        const auto parts = Split(token, ".");
        EXPECT_EQ(parts[1], c.name);
        EXPECT_EQ(parts[3].size(), c.signature);
        EXPECT_EQ(UtilsBase64::Decode(parts[2]).find("key\":\""), std::string::npos);  // the token doesn't leak the key
        EXPECT_EQ(UtilsToken::Decode(token, _value, "key"), Result::Ok);
        EXPECT_EQ(_value, "value");
    }
}

TEST_F(UtilsTokenTest, ATamperedTokenIsRejected) {
    const String token = UtilsToken::Encode("value", "key", TokenAlgorithms::Hs512);
    const String other = UtilsToken::Encode("other", "key");
    const auto payload = [](const char* json) { return UtilsBase64::Encode(json); };
    struct Case {
        const char* name;
        std::string token;
        Result result;
    };
    // Each case replaces one part and keeps the others. The value taken from the second token was
    // signed with the same key, but the signature belongs to the first value. A disagreement about
    // the algorithm or the key has a result of its own instead of the general NotVerified.
    const Case cases[] = {
        {"nothing", "", Result::Empty},
        {"another value", With(token, 0, Split(other, ".")[0]), Result::NotVerified},
        {"another algorithm", With(token, 1, "SHMyNTY"), Result::OtherAlgorithm},
        {"an older writer's key", With(token, 2, payload(R"({"secretKey":"x","algorithms":2,"createTime":1})")),
         Result::OtherKey},
        {"another signature", With(token, 3, "YWJj"), Result::NotVerified},
        {"an unknown algorithm in the payload", With(token, 2, payload(R"({"algorithms":77})")),
         Result::OtherAlgorithm},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(UtilsToken::Decode(c.token, _value, "key"), c.result);
        // A refused token must not leave a value behind that a caller could use by mistake.
        EXPECT_TRUE(_value.IsNull());
    }
    // The token doesn't contain its key, so a wrong one shows up as a signature that doesn't
    // match, not as OtherKey.
    EXPECT_EQ(UtilsToken::Decode(token, _value, "another key"), Result::NotVerified);
    // False turns the signature check off: the token refused in the loop is now accepted and its
    // foreign value returned.
    EXPECT_EQ(UtilsToken::Decode(cases[1].token, _value, "key", false), Result::Ok);
    EXPECT_EQ(_value, "other");
}

TEST_F(UtilsTokenTest, AMalformedTokenThrows) {
    const String token = UtilsToken::Encode("value");
    EXPECT_THROW(UtilsToken::Encode("value", "key", static_cast<TokenAlgorithms>(7)), ArgumentException);
    // Exactly four parts are required, so three and five are both refused.
    EXPECT_THROW(UtilsToken::Decode("a.b.c", _value), ArgumentException);
    EXPECT_THROW(UtilsToken::Decode(token.Str() + ".e", _value), ArgumentException);
    // The name is properly encoded, but in lower case it isn't recognized.
    EXPECT_THROW(UtilsToken::Decode(With(token, 1, UtilsBase64::Encode("hs256")), _value),
                 UtilsToken::UtilsTokenVerifyException);
    // This payload is valid Base64 whose content is no JSON.
    EXPECT_THROW(UtilsToken::Decode(With(token, 2, "YWJj"), _value), FormatException);
    EXPECT_THROW(UtilsToken::Decode(With(token, 0, "*"), _value), Exception);
}

TEST_F(UtilsTokenTest, IsValidFromItsCreationTime) {
    // Static, so that the lambda can use it without a capture and still convert to a function
    // pointer.
    static DateTime now;
    now = DateTime::FromUnix(TimeSpan::Seconds(1'000'000));
    SetClock([] { return now; });
    const String token = UtilsToken::Encode("value");
    EXPECT_EQ(UtilsToken::Decode(token, _value), Result::Ok);
    // The creation instant itself is accepted, one millisecond earlier is not.
    now = now - TimeSpan::Milliseconds(1);
    EXPECT_EQ(UtilsToken::Decode(token, _value), Result::NotVerified);
    // The clock is global, so later tests would otherwise run on the fixed time.
    SetClock(nullptr);
}

TEST_F(UtilsTokenTest, CarriesRecords) {
    const String token = UtilsToken::Encode(SAssetVersion::Decode("1.2.3"));
    SAssetVersion version;
    EXPECT_EQ(UtilsToken::Decode(token, version), Result::Ok);
    EXPECT_EQ(version.Full(), "1.2.3");
    // The payload names the record's class, and the value part carries its JSON.
    EXPECT_NE(UtilsBase64::Decode(Split(token, ".")[2]).find(R"("tag":"SAssetVersion")"), std::string::npos);
    // The signature is right and the JSON readable, but a negative max makes the record invalid,
    // which also counts as NotVerified.
    EXPECT_EQ(UtilsToken::Decode(UtilsToken::Encode(R"({"max":-1})"), version), Result::NotVerified);
    EXPECT_THROW(UtilsToken::Decode(UtilsToken::Encode("no JSON"), version), FormatException);
}

}  // namespace
}  // namespace rail
