#include "engine/net/url.h"

#include <filesystem>

#include "base/error/exception.h"
#include "base/text/lower_case.h"
#include "base/text/url_escape.h"

namespace rail::engine {

namespace {

// Left alone in a complete URL. Includes "%", so existing escapes survive.
constexpr std::string_view urlPunctuation = R"(!"#$%&'()*+,/:;<=>?@[\]^`{|})";

bool StartsWithScheme(std::string_view url, std::string_view scheme) {
    return url.size() > scheme.size() && EqualsIgnoringCase(url.substr(0, scheme.size()), scheme);
}

// The game prefixes "file:///" to both escaped and raw paths, so check which file exists.
std::string FileUrl(std::string_view path) {
    std::string plain(path);
    if (!std::filesystem::exists(plain)) plain = UnescapeUrl(path);
    return "file://" + EscapeUrl(plain, "/");
}

}  // namespace

std::string RequestUrl(std::string_view url) {
    constexpr std::string_view file = "file://";
    if (StartsWithScheme(url, file)) return FileUrl(url.substr(file.size()));
    if (!StartsWithScheme(url, "http://") && !StartsWithScheme(url, "https://")) {
        throw FormatException("not a valid URL: " + std::string(url));
    }
    return EscapeUrl(url, urlPunctuation);
}

}  // namespace rail::engine
