#pragma once

#include <string>
#include <typeinfo>

namespace rail {

// The class's name without its namespaces, for messages and threads; a template's has its arguments.
std::string TypeTitle(const std::type_info& type);

}  // namespace rail
