#include "engine/platform/code_modules.h"

#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"

namespace rail::engine {

namespace {

// The dynamic loader needs a file. An in-memory one can't be swapped between the check and the load.
class MemoryFile {
public:
    explicit MemoryFile(std::string_view bytes) : _number(::memfd_create("module", MFD_CLOEXEC)) {
        while (_number >= 0 && !bytes.empty()) {
            const ssize_t count = ::write(_number, bytes.data(), bytes.size());
            if (count <= 0) throw Exception(std::string("no memory for a code module: ") + std::strerror(errno));
            bytes.remove_prefix(static_cast<std::size_t>(count));
        }
    }
    ~MemoryFile() {
        if (_number >= 0) ::close(_number);
    }
    MemoryFile(const MemoryFile&) = delete;
    MemoryFile& operator=(const MemoryFile&) = delete;

    std::string Path() const { return "/proc/self/fd/" + std::to_string(_number); }
    // The loader identifies modules by path, so a loaded module's descriptor must not be reused.
    void StayOpen() { _number = -1; }

private:
    int _number;
};

}  // namespace

std::vector<const Class*> CodeModules::Load(std::string_view bytes, const Check& isTrusted) {
    if (!isTrusted(bytes)) throw InvalidOperationException("refusing to load an untrusted code module");

    MemoryFile file(bytes);
    void* module = ::dlopen(file.Path().c_str(), RTLD_NOW | RTLD_LOCAL);
    if (module == nullptr) throw Exception(std::string("a code module can't be loaded: ") + ::dlerror());
    file.StayOpen();
    const auto describe = reinterpret_cast<void (*)(ClassRegistry&)>(::dlsym(module, "DescribeModule"));
    if (describe == nullptr) throw Exception("a code module has no function DescribeModule");

    ClassRegistry& classes = ClassRegistry::Get();
    const std::size_t known = classes.Classes().size();
    describe(classes);
    const auto all = classes.Classes();
    return {all.begin() + static_cast<std::ptrdiff_t>(known), all.end()};
}

}  // namespace rail::engine
