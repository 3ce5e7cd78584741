#pragma once

#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

class JsonData;

// Digests as the framework stores and compares them: bytes below 16 have one digit only, so a text has
// 16 to 32. Of nothing there is none, and a line in the log says what was missing.
class UtilsMd5 {
public:
    static String EncodeMd5(std::string_view iBytes, bool iLower = true);  // says nothing
    static String Encode(const std::string& iFilePath, bool iLower = true);
    static String Encode(const JsonData& iData, bool iLower = true);                 // of its JSON
    static String EncodeTextFile(const std::string& iFilePath, bool iLower = true);  // without a byte-order mark
    static String EncodeContent(std::string_view iContent, bool iLower = true);
};

}  // namespace rail
