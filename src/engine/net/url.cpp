/*
 * Turns a URL given by the game into one that can be requested. File URLs are resolved against the
 * disk; http and https ones have their host replaced if a redirection is registered, and are then
 * escaped. The redirections are a table shared by all threads under a lock.
 */
#include "engine/net/url.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <mutex>

#include "base/error/exception.h"
#include "base/text/lower_case.h"
#include "base/text/url_escape.h"

namespace rail::engine {

namespace {

// Left alone in a complete URL. Includes "%", so existing escapes survive.
constexpr std::string_view urlPunctuation = R"(!"#$%&'()*+,/:;<=>?@[\]^`{|})";

std::mutex redirectionLock;
std::map<std::string, std::string, std::less<>> redirections;  // from a host to an address

std::string Redirected(std::string_view url) {
    const std::size_t start = url.find("//") + 2, end = std::min(url.find('/', start), url.size());
    const std::string_view host = url.substr(start, end - start);
    const std::lock_guard lock(redirectionLock);
    const auto found = redirections.find(host.substr(0, host.find(':')));
    if (found == redirections.end()) return std::string(url);
    return std::string(url.substr(0, start)).append(found->second).append(url.substr(end));
}

bool StartsWithScheme(std::string_view url, std::string_view scheme) {
    return url.size() > scheme.size() && EqualsIgnoringCase(url.substr(0, scheme.size()), scheme);
}

// The game prefixes "file:///" to both escaped and raw paths, so check which file exists.
std::string FileUrl(std::string_view path) {
    // The path as given wins. If "/a%20b" doesn't exist, it becomes "/a b" and is escaped again
    // below.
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
    return EscapeUrl(Redirected(url), urlPunctuation);
}

void RedirectHost(const std::string& host, const std::string& address) {
    const std::lock_guard lock(redirectionLock);
    if (address.empty()) {
        redirections.erase(host);
    } else {
        redirections[host] = address;
    }
}

}  // namespace rail::engine
