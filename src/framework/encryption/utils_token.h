#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/error/exception.h"
#include "framework/data/json_data.h"
#include "framework/io/text_encoding.h"
#include "framework/utils/utils_time.h"

namespace rail {

enum class TokenAlgorithms : std::int32_t { Hs256, Hs384, Hs512 };

// Signed texts: the value, the algorithm's name, a payload and the signature of these three, each in Base64 with points
// between them. Everyone can read the value; only who has the key text can make a token that verifies. It has no
// expiry.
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

        String secretKey;  // only older writers gave the key away here; theirs is compared with the reader's
        TokenAlgorithms algorithms = TokenAlgorithms::Hs256;
        std::int64_t createTime = UtilsTime::GetCurDateTimeTicks();
        String tag;
    };

    enum class Result : std::int32_t { Ok, Empty, NotVerified, OtherAlgorithm, OtherKey };

    // Null for nothing. A missing key text is the one of the settings.
    static String Encode(std::string_view iValue, std::string_view iSecretKey = {},
                         TokenAlgorithms iAlgorithm = TokenAlgorithms::Hs256, const String& iPayloadTag = {},
                         const TextEncoding& iEncode = {});
    static String Encode(const JsonData& iJson, std::string_view iSecretKey = {},
                         TokenAlgorithms iAlgorithm = TokenAlgorithms::Hs256, const TextEncoding& iEncode = {});

    // Throws for what isn't built like a token.
    static Result Decode(std::string_view iToken, String& oDecodeStr, std::string_view iSecretKey = {},
                         bool iVerify = true, const TextEncoding& iEncode = {});
    // Into a record that has its defaults. Unless the answer is Ok, it may be filled in part.
    static Result Decode(std::string_view iToken, JsonData& oJson, std::string_view iSecretKey = {},
                         bool iVerify = true, const TextEncoding& iEncode = {});
};

}  // namespace rail
