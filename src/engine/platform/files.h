#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace rail::engine {

// Whole files and the machine's folders, for any thread. Folder names have no final "/". What fails
// throws an Exception that names the file and the machine's reason.
class Files {
public:
    static std::string Read(const std::string& path);
    static std::optional<std::string> Find(const std::string& path);  // none if there is no such file
    // Makes missing folders. The path holds the old file or the whole new one, whatever happens. What can be
    // made again needn't wait for the disk, but may be lost when the power fails.
    enum class Flush : std::uint8_t { Now, Later };
    static void Write(const std::string& path, std::string_view bytes, Flush flush = Flush::Now);
    static void OpenWithDefaultProgram(const std::string& path);

    static std::string ApplicationFolder();  // where this program lies
    static std::string UserDataFolder();
    static std::string CacheFolder();
    static std::string DesktopFolder();
    static std::string ProcessName();
};

}  // namespace rail::engine
