#pragma once

#include <string>
#include <typeinfo>

namespace rail {

// Demangles `type_info::name()`. For messages only: scripts and files use the class registry's names.
std::string ReadableTypeName(const char* mangled);

const std::type_info* FirstBaseOf(const std::type_info& type);  // null for a class without bases

}  // namespace rail
