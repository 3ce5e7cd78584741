#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace rail::engine {

// Whole-file I/O and standard folders. Thread-safe. Folder paths have no trailing "/". Failures throw an Exception with
// the file name and the OS error.
class Files {
public:
    static std::string Read(const std::string& path);
    static std::optional<std::string> Find(const std::string& path);  // nullopt if the file doesn't exist
    // Replaces the file atomically and creates missing folders. `Flush::Later` skips the sync to disk: use it for files
    // that can be regenerated after a power failure.
    enum class Flush : std::uint8_t { Now, Later };
    static void Write(const std::string& path, std::string_view bytes, Flush flush = Flush::Now);
    // Waits until everything written to the folder's file system is safe from a power failure. For thousands of files,
    // this is far faster than syncing each.
    static void SyncToDisk(const std::string& folder);
    static void OpenWithDefaultProgram(const std::string& path);

    static std::string ApplicationFolder();  // the executable's folder
    static std::string UserDataFolder();
    static std::string CacheFolder();
    static std::string DesktopFolder();
    static std::string ProcessName();
};

}  // namespace rail::engine
