/*
 * Turns a mode name into open flags and then reads and writes through one engine::OpenFile.
 * Reading goes through Take, which uses and advances `position`; writing goes through Put, which
 * leaves `position` alone. Both get the file from Stream(), which throws unless open() has
 * succeeded before.
 */
#include "script/files/file_stream.h"

#include <fcntl.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_error.h"

namespace rail::as3r {

namespace {

struct Mode {
    std::string_view name;
    int flags;  // for open(2)
    std::int32_t number;
};
// O_CREAT has a second effect: open() creates missing parent folders only for modes that have it.
constexpr Mode openModes[] = {
    {.name = FileMode::READ, .flags = O_RDONLY, .number = 3},
    {.name = FileMode::WRITE, .flags = O_WRONLY | O_CREAT | O_TRUNC, .number = 2},
    {.name = FileMode::APPEND, .flags = O_WRONLY | O_CREAT | O_APPEND, .number = 6},
    {.name = FileMode::UPDATE, .flags = O_RDWR | O_CREAT | O_TRUNC, .number = 2},
};
constexpr Mode otherMode{.name = "", .flags = O_RDWR, .number = 3};

const Mode& ModeOf(std::string_view name) {
    // The name must match exactly, so "Read" gets otherMode, which fails for a missing file as it
    // lacks O_CREAT.
    const auto* found = std::ranges::find(openModes, name, &Mode::name);
    return found == std::end(openModes) ? otherMode : *found;
}

}  // namespace

void FileStream::open(const FileReference& file, std::string_view fileMode) {
    position = 0;
    const std::string path = file.url.Str();
    const Mode& mode = ModeOf(fileMode);
    std::error_code ignored;  // opening the file reports the error
    if ((mode.flags & O_CREAT) != 0) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    }
    // Opened in a local first, so that a failure leaves the earlier stream in `_stream`.
    auto stream = std::make_unique<engine::OpenFile>(path, mode.flags);
    if (!stream->IsOpen()) throw Error(Format("文件流打开失败：{0}\n{1}", path, std::strerror(errno)));
    Length = static_cast<std::uint32_t>(stream->Size());
    _stream = std::move(stream);
}

void FileStream::close() {
    // The system may report a failed write only on closing, so the result matters. A stream that
    // was never opened throws in Stream().
    if (!Stream().Close()) throw Exception(std::string("written data may be lost: ") + std::strerror(errno));
}

std::int32_t FileStream::A2CFileMode(std::string_view mode) { return ModeOf(mode).number; }

std::uint32_t FileStream::getBytesAvailable() const {
    // With Length 10, position 4 gives 6, position 12 gives 0 and position -3 gives 10. Length
    // isn't updated by writes.
    return position < Length ? Length - static_cast<std::uint32_t>(std::max(position, 0.0)) : 0;
}

void FileStream::writeMultiByte(const String&, const String&) { throw Error("TODO FileStream::writeMultiByte"); }

void FileStream::writeObject(const Value&) { TZKRLogDebugger::CLog("以amf格式将对象写入文件中"); }

void FileStream::truncate() { TZKRLogDebugger::CLog("TODO FileStream::truncate"); }

void FileStream::Put(std::string_view bytes) {
    if (!Stream().Write(bytes)) throw Exception(std::string("can't write to a file: ") + std::strerror(errno));
}

String FileStream::getEndian() const { throw NotImplementedException("a file stream's byte order can't be changed"); }

void FileStream::setEndian(const String&) { getEndian(); }

// Returns exactly `count` bytes or throws. The negated comparison below also refuses NaN.
std::string_view FileStream::Take(std::size_t count) {
    // Check the real size: the file may have grown or shrunk since it was opened.
    if (!(position >= 0)) throw ArgumentException(Format("a file has no position {0}", position));
    // Taking the smaller value keeps this from going below zero: with size 100, position 90 leaves
    // 10 and position 120 leaves 0.
    const std::size_t left = Stream().Size() - std::min<double>(position, Stream().Size());
    // Checked before the resize, so that an absurd count from damaged data allocates nothing.
    if (count > left) ThrowEnd(count, left);
    _taken.resize(count);
    _taken.resize(Stream().ReadAt(static_cast<std::uint64_t>(position), _taken));
    // The file may still shrink between the check and the read, which then returns fewer bytes.
    if (_taken.size() < count) ThrowEnd(count, _taken.size());
    // Moved only after a full read, so a failed one can be repeated from the same place.
    position += static_cast<double>(count);
    // The view points into `_taken` and is valid only until the next Take.
    return _taken;
}

engine::OpenFile& FileStream::Stream() const {
    if (_stream == nullptr || !_stream->IsOpen()) throw InvalidOperationException("the file stream isn't open");
    return *_stream;
}

}  // namespace rail::as3r
