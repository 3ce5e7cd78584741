#include "resources/loading/resource_path.h"

#include <algorithm>

#include "base/text/lower_case.h"

namespace rail {

std::string ResourcePath::Normalise(std::string_view path) {
    std::string normal = InLowerCase(path);
    std::ranges::replace(normal, '\\', '/');
    return normal;
}

std::string_view ResourcePath::WithoutExtension(std::string_view path) {
    const std::size_t dot = path.rfind('.');
    return dot == path.npos || path.find('/', dot) != path.npos ? path : path.substr(0, dot);
}

}  // namespace rail
