#include "engine/platform/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "base/error/exception.h"
#include "engine/platform/file_replacement.h"
#include "engine/platform/open_file.h"
#include "engine/platform/outside_calls.h"

namespace rail::engine {

namespace {

[[noreturn]] void ThrowFailure(std::string_view what, const std::string& path) {
    throw Exception(std::string(what) + " " + path + ": " + std::strerror(errno));
}

std::string ReadAll(const OpenFile& file) {
    std::string bytes(file.Size(), '\0');
    std::size_t size = 0;
    // Files in /proc report no size, so always read until the end.
    do {
        if (size == bytes.size()) bytes.resize(size + 4096);
        size += file.ReadAt(size, std::span(bytes).subspan(size));
    } while (size == bytes.size());
    bytes.resize(size);
    return bytes;
}

// Returns the XDG variable's folder if it is set, else a default below the home folder.
std::string UserFolder(const char* variable, const char* belowHome) {
    const char* given = std::getenv(variable);
    if (given != nullptr && given[0] == '/') return given;
    const char* home = std::getenv("HOME");
    return std::string(home == nullptr ? "/tmp" : home) + "/" + belowHome;
}

}  // namespace

std::string Files::Read(const std::string& path) {
    const OpenFile file(path, O_RDONLY);
    if (!file.IsOpen()) ThrowFailure("can't open", path);
    return ReadAll(file);
}

std::optional<std::string> Files::Find(const std::string& path) {
    const OpenFile file(path, O_RDONLY);
    if (!file.IsOpen() && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
    if (!file.IsOpen()) ThrowFailure("can't open", path);
    return ReadAll(file);
}

void Files::Write(const std::string& path, std::string_view bytes, Flush flush) {
    FileReplacement file(path);
    file.Write(bytes);
    file.Commit(flush);
}

void Files::SyncToDisk(const std::string& folder) {
    const OpenFile opened(folder, O_RDONLY);
    if (!opened.IsOpen() && errno == ENOENT) return;  // nothing was written there
    if (!opened.IsOpen() || ::syncfs(opened.Number()) != 0) ThrowFailure("can't sync to disk", folder);
}

void Files::OpenWithDefaultProgram(const std::string& path) { OutsideCalls::Get().Call("desktop", "open", {path}); }

std::string Files::ApplicationFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
}

std::string Files::UserDataFolder() { return UserFolder("XDG_DATA_HOME", ".local/share"); }

std::string Files::CacheFolder() { return UserFolder("XDG_CACHE_HOME", ".cache"); }

std::string Files::DesktopFolder() { return UserFolder("XDG_DESKTOP_DIR", "Desktop"); }

std::string Files::ProcessName() { return program_invocation_short_name; }

}  // namespace rail::engine
