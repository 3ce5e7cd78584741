/*
 * Finds and measures brace tokens and angle-bracket tags in UTF-8 text. It can scan byte by byte
 * because these ASCII marks don't occur inside a multi-byte character. Tokens are views into the
 * caller's text, so callers use their pointers to step past them.
 */
#include "ui/components/text_patterns.h"

#include "base/text/utf16.h"

namespace rail::ui {

namespace {

constexpr std::size_t notInText = std::string_view::npos;

bool IsIconNameLetter(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

}  // namespace

std::string_view FindIconToken(std::string_view text) {
    // A brace that starts no token is passed over, so "{a{coal}" gives "{coal}" and "{}" gives
    // nothing.
    for (std::size_t open = text.find('{'); open != notInText; open = text.find('{', open + 1)) {
        std::size_t end = open + 1;
        while (end < text.size() && IsIconNameLetter(text[end])) ++end;
        if (end > open + 1 && end < text.size() && text[end] == '}') return text.substr(open, end + 1 - open);
    }
    return {};
}

std::string ReplaceIconTokens(std::string_view text) {
    std::string replaced;
    for (std::string_view token = FindIconToken(text); !token.empty(); token = FindIconToken(text)) {
        replaced.append(text.data(), token.data()).append(iconPlaceholder);
        // The token lies inside `text`, so its end is where the rest begins.
        text = {token.data() + token.size(), text.data() + text.size()};
    }
    return replaced.append(text);
}

bool HasBracePlaceholder(std::string_view text) {
    std::size_t open = notInText;  // the first of the current line
    for (std::size_t i = 0; i < text.size(); ++i) {
        // At least one character is needed between the braces, so "{}" alone doesn't count.
        if (text[i] == '}' && open != notInText && i > open + 1) return true;
        if (text[i] == '{' && open == notInText) open = i;
        if (text[i] == '\n') open = notInText;
    }
    return false;
}

std::size_t LengthWithoutTags(std::string_view text) {
    std::size_t length = utf16::Length(text);
    for (std::size_t open = text.find('<'); open != notInText;) {
        // "a<b>c" has length 5 - 3 = 2. A "<" that isn't closed counts in full, with the text
        // after it.
        const std::size_t close = text.find('>', open + 2);
        if (close == notInText) break;
        length -= utf16::Length(text.substr(open, close + 1 - open));
        open = text.find('<', close);
    }
    return length;
}

}  // namespace rail::ui
