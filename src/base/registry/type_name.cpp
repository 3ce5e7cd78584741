#include "base/registry/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace rail {

std::string ReadableTypeName(const char* mangled) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(mangled, nullptr, nullptr, &status),
                                                               &std::free);
    return status == 0 ? readable.get() : mangled;
}

}  // namespace rail
