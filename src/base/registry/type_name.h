#pragma once

#include <string>

namespace rail {

// The C++ name behind `type_info::name()`, for messages only: scripts and files use the names of
// the class registry.
std::string ReadableTypeName(const char* mangled);

}  // namespace rail
