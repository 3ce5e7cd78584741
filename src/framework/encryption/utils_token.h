#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/error/exception.h"
#include "framework/data/json_data.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/io/text_encoding.h"
#include "framework/utils/utils_time.h"

namespace rail {

enum class TokenAlgorithms : std::int32_t { Hs256, Hs384, Hs512 };

// Signed tokens: value, algorithm name, payload and a signature over those three, each in Base64, joined by dots. The
// value is readable by anyone, but creating a valid token requires the key. Tokens don't expire.
class UtilsToken {
public:
    class UtilsTokenVerifyException : public Exception {
    public:
        using Exception::Exception;
        std::string_view TypeName() const override { return "UtilsTokenVerifyException"; }
    };

    class TokenPayload final : public JsonDataOf<TokenPayload> {
    public:
        bool Valid() const override { return createTime > 0; }

        String secretKey;  // only older writers included the key; it is compared with the reader's
        TokenAlgorithms algorithms = TokenAlgorithms::Hs256;
        std::int64_t createTime = UtilsTime::GetCurDateTimeTicks();
        String tag;
    };

    enum class Result : std::int32_t { Ok, Empty, NotVerified, OtherAlgorithm, OtherKey };

    // Returns null for an empty value. An empty key means the one from the settings.
    static String Encode(std::string_view iValue, std::string_view iSecretKey = {},
                         TokenAlgorithms iAlgorithm = TokenAlgorithms::Hs256, const String& iPayloadTag = {},
                         const TextEncoding& iEncode = {});
    static String Encode(const JsonData& iJson, std::string_view iSecretKey = {},
                         TokenAlgorithms iAlgorithm = TokenAlgorithms::Hs256, const TextEncoding& iEncode = {});

    // Throws for a malformed token.
    static Result Decode(std::string_view iToken, String& oDecodeStr, std::string_view iSecretKey = {},
                         bool iVerify = true, const TextEncoding& iEncode = {});
    // Decodes into a default-initialized record, which may be partly filled unless the result is Ok.
    static Result Decode(std::string_view iToken, JsonData& oJson, std::string_view iSecretKey = {},
                         bool iVerify = true, const TextEncoding& iEncode = {});

    // The steps of encoding and decoding.

    using Segments = std::vector<std::string>;  // in Base64

    static String GetSecretKey(std::string_view iSecretKey) { return UtilsEncrypts::GetSecretKey(iSecretKey); }
    static TokenAlgorithms ConvertHashAlgorithms(std::string_view iAlgorithm);  // throws for an unknown name
    static Segments GenerateSegments(std::string_view iValue, std::string_view iAlgorithms, std::string_view iPayload);
    static String JoinSegments(const Segments& iSegments);  // null for none
    // Signs the segments and appends the signature. Null without segments or a key.
    static String GenerateToken(Segments iSegments, TokenAlgorithms iAlgorithms, std::string_view iSecretKey,
                                const TextEncoding& iEncode = {});
    // Compares two signatures, as raw bytes, and checks the payload's date.
    static bool Verify(std::string_view iCurSignature, std::string_view iCalcSignature, const TokenPayload& iPayload);
};

}  // namespace rail
