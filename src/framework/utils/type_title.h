#pragma once

#include <string>
#include <typeinfo>

namespace rail {

// The class name without namespaces, but with template arguments. For messages and thread names.
std::string TypeTitle(const std::type_info& type);

}  // namespace rail
