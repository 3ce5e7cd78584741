#include "engine/platform/open_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "base/error/exception.h"

namespace rail::engine {

OpenFile::OpenFile(const std::string& path, int flags)
    : _path(path), _number(::open(path.c_str(), flags | O_CLOEXEC, 0666)) {}

bool OpenFile::Close() { return _number < 0 || ::close(std::exchange(_number, -1)) == 0; }

std::uint64_t OpenFile::Size() const {
    struct stat state {};
    return ::fstat(_number, &state) == 0 ? static_cast<std::uint64_t>(state.st_size) : 0;
}

std::size_t OpenFile::ReadAt(std::uint64_t offset, std::span<char> buffer) const {
    std::size_t size = 0;
    while (size < buffer.size()) {
        const ssize_t count =
            ::pread(_number, buffer.data() + size, buffer.size() - size, static_cast<off_t>(offset + size));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throw Exception("can't read " + _path + ": " + std::strerror(errno));
        if (count == 0) break;
        size += static_cast<std::size_t>(count);
    }
    return size;
}

bool OpenFile::Write(std::string_view bytes) const {
    while (!bytes.empty()) {
        const ssize_t count = ::write(_number, bytes.data(), bytes.size());
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return false;
        bytes.remove_prefix(static_cast<std::size_t>(count));
    }
    return true;
}

}  // namespace rail::engine
