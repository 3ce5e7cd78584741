#pragma once

#include <string>

namespace rail::online {

// Unscrambles the real-name data that the server returns, for display. The scramble only keeps the values from being
// readable at a glance: the server replaces each of the symbols "0123456789abcdefX" by the character `idCardOffset`
// places further on in the setting `idCardTable`. All three throw FormatException for malformed input.
class IDCardInfoDecryptTool {
public:
    static std::string DefineDecryptIdCard(const std::string& encryptText);
    static std::string DefineDecryptCardName(const std::string& encryptText);    // four hex digits per UTF-16 unit
    static std::string ConvertUnicodeToChinese(const std::string& unicodeText);  // resolves backslash escapes
};

}  // namespace rail::online
