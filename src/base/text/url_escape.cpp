/*
 * Escapes and unescapes text for URLs one byte at a time, with the form encoding built as a second
 * pass over EscapeUrl.
 */
#include "base/text/url_escape.h"

#include <charconv>

#include "base/text/hex.h"

namespace rail {

std::string EscapeUrl(std::string_view text, std::string_view keep) {
    constexpr std::string_view unreserved = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.~";
    std::string escaped;
    escaped.reserve(text.size());
    for (const char letter : text) {
        if (unreserved.find(letter) != unreserved.npos || keep.find(letter) != keep.npos) {
            escaped += letter;
        } else {
            escaped += '%';
            AppendHex(escaped, static_cast<std::uint8_t>(letter));
        }
    }
    return escaped;
}

std::string EscapeFormField(std::string_view text) {
    std::string escaped;
    // The space is kept so that it can become "+" below. A real "+" is already escaped by then, so
    // the two can't be confused. EscapeUrl leaves "~" alone, so the loop has to escape it.
    for (const char letter : EscapeUrl(text, "* ")) {
        if (letter == '~') {
            escaped += "%7E";
        } else {
            escaped += letter == ' ' ? '+' : letter;
        }
    }
    return escaped;
}

std::string UnescapeUrl(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be present and consumed: "%41" gives "A", while "%4G" and a final "%4"
        // stay as they are. A "+" is not turned back into a space.
        const bool isEscape =
            text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        plain += isEscape ? static_cast<char>(byte) : text[i];
        if (isEscape) i += 2;
    }
    return plain;
}

}  // namespace rail
