#include "engine/net/url.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "base/error/exception.h"

namespace rail::engine {

namespace {

constexpr std::string_view unreserved = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.~";

void AppendEscape(std::string& out, char letter) {
    constexpr char digits[] = "0123456789ABCDEF";
    const auto byte = static_cast<unsigned char>(letter);
    out += {'%', digits[byte >> 4], digits[byte & 15]};
}

std::string Escaped(std::string_view text, const auto& isKept) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char letter : text) {
        if (isKept(letter)) {
            escaped += letter;
        } else {
            AppendEscape(escaped, letter);
        }
    }
    return escaped;
}

bool StartsWithScheme(std::string_view url, std::string_view scheme) {
    return url.size() > scheme.size() && std::ranges::equal(url.substr(0, scheme.size()), scheme, {}, [](char letter) {
               return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
           });
}

// The game puts "file:///" before any path, escaped or not. The file that is there decides.
std::string FileUrl(std::string_view path) {
    std::string plain(path);
    if (!std::filesystem::exists(plain)) plain = UnescapeUrl(path);
    return "file://" +
           Escaped(plain, [](char letter) { return letter == '/' || unreserved.find(letter) != unreserved.npos; });
}

}  // namespace

std::string EscapeUrl(std::string_view text) {
    return Escaped(text, [](char letter) { return unreserved.find(letter) != unreserved.npos; });
}

std::string UnescapeUrl(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        const bool isEscape =
            text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        plain += isEscape ? static_cast<char>(byte) : text[i];
        if (isEscape) i += 2;
    }
    return plain;
}

std::string RequestUrl(std::string_view url) {
    constexpr std::string_view file = "file://";
    if (StartsWithScheme(url, file)) return FileUrl(url.substr(file.size()));
    if (!StartsWithScheme(url, "http://") && !StartsWithScheme(url, "https://")) {
        throw FormatException("not a web address: " + std::string(url));
    }
    return Escaped(url, [](char letter) { return letter > ' ' && letter < '\x7f'; });
}

}  // namespace rail::engine
