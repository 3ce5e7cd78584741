#include "framework/io/utils_base64.h"

#include <algorithm>

#include "framework/io/base64.h"

namespace rail {

std::string UtilsBase64::Encode(std::string_view iInput) {
    if (iInput.empty()) throw Base64Exception("The content is null or empty!");
    std::string text = EncodeBase64(iInput);
    text.resize(std::min(text.find('='), text.size()));
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

std::string UtilsBase64::Decode(std::string_view iInput) {
    std::string text(iInput);
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    if (text.size() % 4 == 1) throw Base64Exception("Illegal base64 string!");
    if (text.size() % 4 != 0) text.append(4 - text.size() % 4, '=');
    return DecodeBase64(text);
}

}  // namespace rail
