#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {
class Class;
}

namespace rail::engine {

// Code that is delivered after the program. A module is a shared library with a function
//
//     extern "C" void DescribeModule(rail::ClassRegistry& classes);
//
// that describes its classes. From then on they are found, made and called like all others.
class CodeModules {
public:
    // A module can do whatever the program can, so the caller must say whether these very bytes come
    // from someone trusted; throws if not, and when it can't be loaded. It stays until the program ends.
    // Answers the classes that it brought.
    using Check = std::function<bool(std::string_view bytes)>;
    static std::vector<const Class*> Load(std::string_view bytes, const Check& isTrusted);

    // Notes for phones that interpret such code. A shared library needs none: all is well (0) at once.
    static int LoadMetadata(std::string_view) { return 0; }
};

}  // namespace rail::engine
