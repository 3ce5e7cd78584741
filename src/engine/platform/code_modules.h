#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {
class Class;
}

namespace rail::engine {

// Loads code shipped after release. A module is a shared library that exports
//
//     extern "C" void DescribeModule(rail::ClassRegistry& classes);
//
// to register its classes, which then work like any others.
class CodeModules {
public:
    // Loads a module permanently and returns the classes it registered. A module has full privileges, so `isTrusted`
    // must verify these exact bytes. Throws if it rejects them or loading fails.
    using Check = std::function<bool(std::string_view bytes)>;
    static std::vector<const Class*> Load(std::string_view bytes, const Check& isTrusted);
};

}  // namespace rail::engine
