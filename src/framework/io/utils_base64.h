#pragma once

#include <string>
#include <string_view>

#include "base/error/exception.h"
#include "framework/io/text_encoding.h"

namespace rail {

// URL-safe Base64: "-" and "_", without padding.
class UtilsBase64 {
public:
    class Base64Exception : public Exception {
    public:
        using Exception::Exception;
        std::string_view TypeName() const override { return "Base64Exception"; }
    };

    static std::string Encode(std::string_view iInput);
    // Encodes text rather than bytes. Throws Base64Exception if it is empty.
    static std::string Encode(std::string_view iContent, const TextEncoding& iEncoding);
    static std::string Decode(std::string_view iInput);  // throws Base64Exception or FormatException
};

}  // namespace rail
