/*
 * Cuts paths apart by searching from the end; StemOf and WithoutExtension are built on FileNameOf
 * and ExtensionOf.
 */
#include "base/text/path.h"

#include <algorithm>

namespace rail {

// Without a slash rfind gives npos, and npos + 1 wraps to 0, which keeps the whole path.
std::string_view FileNameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

std::string_view StemOf(std::string_view path) { return WithoutExtension(FileNameOf(path)); }

std::string_view ExtensionOf(std::string_view path) {
    const std::string_view name = FileNameOf(path);
    // Without a dot the minimum is the name's size, which gives an empty result where substr would
    // throw on npos. A name like ".profile" is all extension.
    return name.substr(std::min(name.rfind('.'), name.size()));
}

std::string_view WithoutExtension(std::string_view path) {
    return path.substr(0, path.size() - ExtensionOf(path).size());
}

std::string_view DirectoryOf(std::string_view path) {
    const std::size_t slash = path.rfind('/');
    return path.substr(0, slash == path.npos ? 0 : slash);
}

std::string WithSlashes(std::string path) {
    std::ranges::replace(path, '\\', '/');
    return path;
}

std::string WithBackslashes(std::string path) {
    std::ranges::replace(path, '/', '\\');
    return path;
}

}  // namespace rail
