/*
 * Builds and checks tokens of four dot-separated Base64 segments. Encode makes the first three
 * with GenerateSegments, and GenerateToken signs their joined text and appends the signature.
 * Decode splits the token, compares the algorithm and any key in the payload with what it expects,
 * then recomputes the signature over the same text and lets Verify judge it. The overloads for
 * records wrap those for strings. Both sides must use the same key and encoding, since these
 * determine the signed bytes.
 */
#include "framework/encryption/utils_token.h"

#include <algorithm>
#include <array>
#include <span>

#include "base/error/exception.h"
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
// The names are written into tokens and matched exactly, case included, when reading, so changing
// one makes existing tokens with it unreadable.
constexpr Algorithm algorithms[] = {
    {.id = TokenAlgorithms::Hs256, .name = "Hs256", .hash = HashSize::Bits256},
    {.id = TokenAlgorithms::Hs384, .name = "Hs384", .hash = HashSize::Bits384},
    {.id = TokenAlgorithms::Hs512, .name = "Hs512", .hash = HashSize::Bits512},
};

const Algorithm& AlgorithmOf(TokenAlgorithms id) {
    const auto* found = std::ranges::find(algorithms, id, &Algorithm::id);
    if (found != std::end(algorithms)) return *found;
    throw ArgumentException(Format("there is no token algorithm {0}", static_cast<std::int32_t>(id)));
}

// Returns the raw bytes of the MAC. GenerateToken encodes them in Base64, whereas Decode compares
// them raw.
String SignatureOf(std::string_view text, TokenAlgorithms algorithm, std::string_view key,
                   const TextEncoding& encoding) {
    return SignWithKey(AlgorithmOf(algorithm).hash, encoding.ToBytes(key), encoding.ToBytes(text));
}

}  // namespace

String UtilsToken::Encode(std::string_view iValue, std::string_view iSecretKey, TokenAlgorithms iAlgorithm,
                          const String& iPayloadTag, const TextEncoding& iEncode) {
    if (iValue.empty()) return nullptr;
    TokenPayload payload;
    payload.algorithms = iAlgorithm;
    payload.tag = iPayloadTag;
    // The algorithm goes into the token twice, as the second segment and inside the payload, and
    // Decode requires the two to agree.
    const Segments segments = GenerateSegments(iEncode.ToBytes(iValue), iEncode.ToBytes(AlgorithmOf(iAlgorithm).name),
                                               iEncode.ToBytes(UtilsJson::ConvertToJsonString(payload)));
    return GenerateToken(segments, iAlgorithm, GetSecretKey(iSecretKey), iEncode);
}

String UtilsToken::Encode(const JsonData& iJson, std::string_view iSecretKey, TokenAlgorithms iAlgorithm,
                          const TextEncoding& iEncode) {
    return Encode(iJson.ToString(), iSecretKey, iAlgorithm, iJson.ClassName(), iEncode);
}

UtilsToken::Result UtilsToken::Decode(std::string_view iToken, String& oDecodeStr, std::string_view iSecretKey,
                                      bool iVerify, const TextEncoding& iEncode) {
    // Cleared first and set only just before Ok, so a caller never sees a value from a token that
    // was refused, nor one left from an earlier call.
    oDecodeStr = nullptr;
    if (iToken.empty()) {
        Log::Error("TokenPayload::Decode():The token is null or empty!");
        return Result::Empty;
    }
    const auto segments = Split(iToken, ".");
    // Value, algorithm, payload and signature. The dot isn't in the Base64 alphabet, so it can't
    // occur within a segment.
    if (segments.size() != 4) throw ArgumentException("Invalid Token!(ErrorCode:1)");
    const auto textOf = [&](std::string_view segment) { return iEncode.ToText(UtilsBase64::Decode(segment)); };
    const TokenAlgorithms algorithm = ConvertHashAlgorithms(textOf(segments[1]));
    TokenPayload payload;
    // A new payload starts with the current time. Zeroing it means that a payload without a time
    // fails Valid() in Verify instead of passing as just created.
    payload.createTime = 0;
    UtilsJson::Read(textOf(segments[2]), payload);
    if (algorithm != payload.algorithms) {
        Log::Error(Format("TokenPayload::Decode():The algorithms of token is matched!({0}-{1})",
                          AlgorithmOf(algorithm).name, payload.algorithms));
        return Result::OtherAlgorithm;
    }
    const String key = GetSecretKey(iSecretKey);
    // Encode leaves secretKey unset, so this applies only to tokens that carry a key.
    if (!payload.secretKey.IsNullOrEmpty() && payload.secretKey != key) {
        Log::Error("TokenPayload::Decode():SecretKey Not Match!");
        return Result::OtherKey;
    }
    const String value = textOf(segments[0]);
    // Without iVerify, neither the signature nor the creation time is checked, but the algorithm
    // and key comparisons above still apply.
    if (iVerify) {
        // Cuts off the last dot and the signature: "a.b.c.d" gives "a.b.c", the text that
        // GenerateToken signed. It is taken from the token as received, because encoding the parts
        // again might not reproduce the same characters.
        const String wanted = SignatureOf(iToken.substr(0, iToken.rfind('.')), algorithm, key, iEncode);
        if (!Verify(UtilsBase64::Decode(segments[3]), wanted, payload)) return Result::NotVerified;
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
    // Reached when the token itself was accepted: either its value is empty, or the record read
    // from it isn't valid, which is reported as NotVerified.
    return text.IsNullOrEmpty() ? Result::Empty : Result::NotVerified;
}

TokenAlgorithms UtilsToken::ConvertHashAlgorithms(std::string_view iAlgorithm) {
    const auto found = std::ranges::find(algorithms, iAlgorithm, &Algorithm::name);
    if (found == std::end(algorithms)) throw UtilsTokenVerifyException("Algorithm not supported.");
    return found->id;
}

UtilsToken::Segments UtilsToken::GenerateSegments(std::string_view iValue, std::string_view iAlgorithms,
                                                  std::string_view iPayload) {
    return {UtilsBase64::Encode(iValue), UtilsBase64::Encode(iAlgorithms), UtilsBase64::Encode(iPayload)};
}

String UtilsToken::JoinSegments(const Segments& iSegments) {
    if (iSegments.empty()) return nullptr;
    std::string joined = iSegments.front();
    // The check for an empty list above is needed here, as subspan(1) requires at least one
    // element. A single segment gets no dot.
    for (const std::string& segment : std::span(iSegments).subspan(1)) joined += "." + segment;
    return joined;
}

String UtilsToken::GenerateToken(Segments iSegments, TokenAlgorithms iAlgorithms, std::string_view iSecretKey,
                                 const TextEncoding& iEncode) {
    if (iSegments.empty() || iSecretKey.empty()) return nullptr;
    // The argument is evaluated before the push, so the signature covers only the segments passed
    // in and not itself.
    iSegments.push_back(UtilsBase64::Encode(SignatureOf(JoinSegments(iSegments), iAlgorithms, iSecretKey, iEncode)));
    return JoinSegments(iSegments);
}

bool UtilsToken::Verify(std::string_view iCurSignature, std::string_view iCalcSignature, const TokenPayload& iPayload) {
    // An empty signature is refused before the comparison. The creation time must be above zero
    // and not later than now, so a token from a machine whose clock runs ahead is refused until
    // this clock catches up.
    return !iCurSignature.empty() && IsSameSignature(iCurSignature, iCalcSignature) && iPayload.Valid() &&
           iPayload.createTime <= UtilsTime::GetCurDateTimeTicks();
}

}  // namespace rail
