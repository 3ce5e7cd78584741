#pragma once

#include <string>
#include <typeinfo>

namespace rail {

// The C++ name behind `type_info::name()`, for messages only: scripts and files use the names of
// the class registry.
std::string ReadableTypeName(const char* mangled);

const std::type_info* FirstBaseOf(const std::type_info& type);  // null for a class without bases

}  // namespace rail
