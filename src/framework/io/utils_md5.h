#pragma once

#include <string>
#include <string_view>

#include "base/text/string.h"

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
};

}  // namespace rail
