#include "framework/encryption/utils_token.h"

#include <algorithm>
#include <array>

#include "base/text/format.h"
#include "base/text/split.h"
#include "engine/log/log.h"
#include "framework/encryption/signature.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/io/utils_base64.h"
#include "framework/io/utils_json.h"

namespace rail {

using engine::Log;

namespace {

struct Algorithm {
    TokenAlgorithms id;
    std::string_view name;
    HashSize hash;
};
constexpr Algorithm algorithms[] = {
    {.id = TokenAlgorithms::Hs256, .name = "Hs256", .hash = HashSize::Bits256},
    {.id = TokenAlgorithms::Hs384, .name = "Hs384", .hash = HashSize::Bits384},
    {.id = TokenAlgorithms::Hs512, .name = "Hs512", .hash = HashSize::Bits512},
};

const Algorithm& AlgorithmOf(TokenAlgorithms id) { return *std::ranges::find(algorithms, id, &Algorithm::id); }

const Algorithm& AlgorithmCalled(std::string_view name) {
    const auto found = std::ranges::find(algorithms, name, &Algorithm::name);
    if (found == std::end(algorithms)) throw UtilsToken::UtilsTokenVerifyException("Algorithm not supported.");
    return *found;
}

}  // namespace

String UtilsToken::Encode(std::string_view iValue, std::string_view iSecretKey, TokenAlgorithms iAlgorithm,
                          const String& iPayloadTag, const TextEncoding& iEncode) {
    const String key = UtilsEncrypts::GetSecretKey(iSecretKey);
    if (iValue.empty() || key.IsNullOrEmpty()) return nullptr;
    const Algorithm& algorithm = AlgorithmOf(iAlgorithm);
    TokenPayload payload;
    payload.algorithms = iAlgorithm;
    payload.tag = iPayloadTag;
    const auto segment = [&](std::string_view text) { return UtilsBase64::Encode(iEncode.ToBytes(text)); };
    std::string token =
        segment(iValue) + "." + segment(algorithm.name) + "." + segment(UtilsJson::ConvertToJsonString(payload, false));
    token += "." + UtilsBase64::Encode(SignWithKey(algorithm.hash, iEncode.ToBytes(key), iEncode.ToBytes(token)));
    return token;
}

String UtilsToken::Encode(const JsonData& iJson, std::string_view iSecretKey, TokenAlgorithms iAlgorithm,
                          const TextEncoding& iEncode) {
    return Encode(UtilsJson::ConvertToJsonString(iJson, true), iSecretKey, iAlgorithm, iJson.ClassName(), iEncode);
}

UtilsToken::Result UtilsToken::Decode(std::string_view iToken, String& oDecodeStr, std::string_view iSecretKey,
                                      bool iVerify, const TextEncoding& iEncode) {
    oDecodeStr = nullptr;
    if (iToken.empty()) {
        Log::Error("TokenPayload::Decode():The token is null or empty!");
        return Result::Empty;
    }
    const auto segments = Split(iToken, ".");
    if (segments.size() != 4) throw ArgumentException("Invalid Token!(ErrorCode:1)");
    const auto textOf = [&](std::string_view segment) { return iEncode.ToText(UtilsBase64::Decode(segment)); };
    const Algorithm& algorithm = AlgorithmCalled(textOf(segments[1]));
    TokenPayload payload;
    payload.createTime = 0;
    UtilsJson::Read(textOf(segments[2]), payload);
    if (algorithm.id != payload.algorithms) {
        Log::Error(Format("TokenPayload::Decode():The algorithms of token is matched!({0}-{1})", algorithm.name,
                          payload.algorithms));
        return Result::OtherAlgorithm;
    }
    const String key = UtilsEncrypts::GetSecretKey(iSecretKey);
    if (!payload.secretKey.IsNullOrEmpty() && payload.secretKey != key) {
        Log::Error("TokenPayload::Decode():SecretKey Not Match!");
        return Result::OtherKey;
    }
    const String value = textOf(segments[0]);
    if (iVerify) {
        const String isSigned = iEncode.ToBytes(iToken.substr(0, iToken.rfind('.')));
        const bool holds = IsSameSignature(UtilsBase64::Decode(segments[3]),
                                           SignWithKey(algorithm.hash, iEncode.ToBytes(key), isSigned)) &&
                           payload.Valid() && payload.createTime <= UtilsTime::GetCurDateTimeTicks();
        if (!holds) return Result::NotVerified;
    }
    oDecodeStr = value;
    return Result::Ok;
}

UtilsToken::Result UtilsToken::Decode(std::string_view iToken, JsonData& oJson, std::string_view iSecretKey,
                                      bool iVerify, const TextEncoding& iEncode) {
    String text;
    const Result result = Decode(iToken, text, iSecretKey, iVerify, iEncode);
    if (result != Result::Ok) return result;
    if (!text.IsNullOrEmpty()) UtilsJson::Read(text, oJson);
    if (!text.IsNullOrEmpty() && oJson.Valid()) return Result::Ok;
    Log::Error("TokenPayload::Decode():Failed!");
    return text.IsNullOrEmpty() ? Result::Empty : Result::NotVerified;
}

}  // namespace rail
