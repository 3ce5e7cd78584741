/*
 * Finds the last "::" before the first "<", so "rail::Box<rail::Item>" becomes "Box<rail::Item>"
 * and a name without a scope stays whole.
 */
#include "framework/utils/type_title.h"

#include <algorithm>

#include "base/registry/type_name.h"

namespace rail {

std::string TypeTitle(const std::type_info& type) {
    const std::string name = ReadableTypeName(type.name());
    const std::size_t nameEnd = std::min(name.find('<'), name.size());
    const std::size_t scope = name.rfind("::", nameEnd);
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace rail
