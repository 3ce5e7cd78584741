#include "engine/platform/file_replacement.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <unordered_set>

#include "base/error/exception.h"

namespace rail::engine {

namespace {

constexpr std::string_view temporaryMark = ".new";  // followed by process id, "-" and a counter

bool IsLeftByDeadProcess(const std::filesystem::path& file) {
    const std::string ending = file.extension().string();
    int process = 0, length = 0;
    if (!ending.starts_with(temporaryMark)) return false;
    std::sscanf(ending.c_str() + temporaryMark.size(), "%9d-%*9u%n", &process, &length);
    const bool isTemporary = length > 0 && temporaryMark.size() + static_cast<std::size_t>(length) == ending.size();
    return isTemporary && process > 0 && ::kill(process, 0) != 0 && errno == ESRCH;
}

// Once for each folder and run, since a folder may get thousands of files.
void RemoveLeftovers(const std::filesystem::path& folder) {
    static std::mutex lock;
    static std::unordered_set<std::string> cleaned;
    if (const std::lock_guard guard(lock); !cleaned.insert(folder.string()).second) return;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        if (IsLeftByDeadProcess(entry->path())) ::unlink(entry->path().c_str());
    }
}

std::string PrepareTemporaryPath(const std::string& path) {
    static std::atomic<unsigned> count{0};
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::error_code error;
    if (!folder.empty() && !std::filesystem::create_directories(folder, error) && error) {
        throw Exception("can't create the folder " + folder.string() + ": " + error.message());
    }
    RemoveLeftovers(folder.empty() ? "." : folder);
    // Two running games may write the same file at once.
    return path + std::string(temporaryMark) + std::to_string(::getpid()) + "-" + std::to_string(count++);
}

}  // namespace

FileReplacement::FileReplacement(std::string path)
    : _path(std::move(path)),
      _temporaryPath(PrepareTemporaryPath(_path)),
      _file(_temporaryPath, O_WRONLY | O_CREAT | O_TRUNC) {
    if (!_file.IsOpen()) ThrowFailure();
}

FileReplacement::~FileReplacement() {
    if (!_isCommitted) ::unlink(_temporaryPath.c_str());
}

void FileReplacement::Write(std::string_view bytes) {
    if (!_file.Write(bytes)) ThrowFailure();
}

void FileReplacement::Commit(Files::Flush flush) {
    _isCommitted = (flush == Files::Flush::Later || ::fsync(_file.Number()) == 0) && _file.Close() &&
                   std::rename(_temporaryPath.c_str(), _path.c_str()) == 0;
    if (!_isCommitted) ThrowFailure();
}

void FileReplacement::ThrowFailure() const { throw Exception("can't write " + _path + ": " + std::strerror(errno)); }

}  // namespace rail::engine
