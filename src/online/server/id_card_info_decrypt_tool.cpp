#include "online/server/id_card_info_decrypt_tool.h"

#include <charconv>

#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "core/settings/game_setting.h"

namespace rail::online {

namespace {

constexpr std::string_view idCardSymbols = "0123456789abcdefX";

char16_t TakeHexUnit(std::u16string_view& rest, std::size_t digits) {
    const std::string text = utf16::ToUtf8(rest.substr(0, digits));
    std::uint16_t unit = 0;
    const char* end = std::from_chars(text.data(), text.data() + text.size(), unit, 16).ptr;
    if (text.size() != digits || end != text.data() + digits)
        throw FormatException("an escape has too few hexadecimal digits");
    rest.remove_prefix(digits);
    return unit;
}

// `rest` starts after the backslash.
char16_t TakeEscapedUnit(std::u16string_view& rest) {
    constexpr std::u16string_view letters = u"abefnrtv", controls = u"\a\b\x1b\f\n\r\t\v";
    if (rest.empty()) throw FormatException("the text ends with a backslash");
    const char16_t letter = rest.front();
    rest.remove_prefix(1);
    if (letter == u'u' || letter == u'x') return TakeHexUnit(rest, letter == u'u' ? 4 : 2);
    const std::size_t control = letters.find(letter);
    return control == letters.npos ? letter : controls[control];
}

}  // namespace

std::string IDCardInfoDecryptTool::DefineDecryptIdCard(const std::string& encryptText) {
    const GameSetting& settings = GameSetting::Instance();
    const auto count = std::ssize(idCardSymbols);
    const auto shift = static_cast<std::size_t>(count - settings.idCardOffset % count);
    std::string plain;
    for (const char scrambled : encryptText) {
        const std::size_t index = settings.idCardTable.View().find(scrambled);
        if (index >= idCardSymbols.size()) throw FormatException("real-name data has a character outside idCardTable");
        plain += idCardSymbols[(index + shift) % idCardSymbols.size()];
    }
    return plain;
}

std::string IDCardInfoDecryptTool::DefineDecryptCardName(const std::string& encryptText) {
    const std::string digits = DefineDecryptIdCard(encryptText);
    std::string escaped;
    for (std::size_t at = 0; at < digits.size(); at += 4) escaped += "\\u" + digits.substr(at, 4);
    return ConvertUnicodeToChinese(escaped);
}

std::string IDCardInfoDecryptTool::ConvertUnicodeToChinese(const std::string& unicodeText) {
    const std::u16string units = utf16::FromUtf8(unicodeText);
    std::u16string plain;
    for (std::u16string_view rest = units; !rest.empty();) {
        const char16_t unit = rest.front();
        rest.remove_prefix(1);
        plain += unit == u'\\' ? TakeEscapedUnit(rest) : unit;
    }
    return utf16::ToUtf8(plain);
}

}  // namespace rail::online
