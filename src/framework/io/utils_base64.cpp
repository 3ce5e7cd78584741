/*
 * Wraps the URL-safe Base64 codec with checks on its input; text is first turned into bytes by its
 * encoding.
 */
#include "framework/io/utils_base64.h"

#include "base/bytes/base64.h"

namespace rail {

std::string UtilsBase64::Encode(std::string_view iInput) { return EncodeBase64(iInput, Base64::UrlSafe); }

std::string UtilsBase64::Encode(std::string_view iContent, const TextEncoding& iEncoding) {
    if (iContent.empty()) throw Base64Exception("The content is null or empty!");
    return Encode(iEncoding.ToBytes(iContent));
}

std::string UtilsBase64::Decode(std::string_view iInput) {
    // Each character holds 6 bits, so a single one left over, as in 5 characters, can't complete a
    // byte.
    if (iInput.size() % 4 == 1) throw Base64Exception("Illegal base64 string!");
    return DecodeBase64(iInput, Base64::UrlSafe);
}

}  // namespace rail
