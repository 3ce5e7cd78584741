/*
 * Reads type names and base classes from the run-time type information of the Itanium C++ ABI.
 */
#include "base/registry/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace rail {

std::string ReadableTypeName(const char* mangled) {
    int status = 0;
    // The demangler allocates with `malloc`, so the buffer must go to `free`.
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(mangled, nullptr, nullptr, &status),
                                                               &std::free);
    return status == 0 ? readable.get() : mangled;
}

const std::type_info* FirstBaseOf(const std::type_info& type) {
    if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(&type)) return single->__base_type;
    // Also covers a single base that is virtual or not public.
    const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&type);
    return several != nullptr && several->__base_count > 0 ? several->__base_info[0].__base_type : nullptr;
}

}  // namespace rail
