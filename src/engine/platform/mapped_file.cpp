#include "engine/platform/mapped_file.h"

#include <fcntl.h>
#include <sys/mman.h>

#include <cerrno>
#include <cstring>

#include "base/error/exception.h"
#include "engine/platform/open_file.h"

namespace rail::engine {

MappedFile::MappedFile(const std::string& path) {
    const OpenFile file(path, O_RDONLY);
    if (!file.IsOpen()) throw Exception("can't open " + path + ": " + std::strerror(errno));
    _size = file.Size();
    if (_size == 0) return;  // an empty file can't be mapped
    _bytes = ::mmap(nullptr, _size, PROT_READ, MAP_PRIVATE, file.Number(), 0);
    if (_bytes == MAP_FAILED) throw Exception("can't read " + path + ": " + std::strerror(errno));
}

MappedFile::~MappedFile() {
    if (_size > 0) ::munmap(_bytes, _size);
}

}  // namespace rail::engine
