#pragma once

#include <string>
#include <string_view>

#include "base/text/string.h"
#include "framework/io/text_encoding.h"

namespace rail {

class JsonData;

// The framework's stored MD5 format, which omits each byte's leading zero, so a digest has 16 to 32 digits. Empty or
// missing input is logged and returns null.
class UtilsMd5 {
public:
    static String EncodeMd5(std::string_view iBytes, bool iLower = true);  // doesn't log
    static String Encode(const std::string& iFilePath, bool iLower = true);
    static String Encode(const JsonData& iData, bool iLower = true);                 // hashes its JSON
    static String EncodeTextFile(const std::string& iFilePath, bool iLower = true);  // excludes the byte order mark
    static String EncodeContent(std::string_view iContent, bool iLower = true);

    // These hash the text's bytes in another encoding than UTF-8. The file is read in that encoding.
    static String Encode(const JsonData& iData, const TextEncoding& iEncoding, bool iLower = true);
    static String EncodeTextFile(const std::string& iFilePath, const TextEncoding& iEncoding, bool iLower = true);
    static String EncodeContent(std::string_view iContent, const TextEncoding& iEncoding, bool iLower = true);
};

}  // namespace rail
