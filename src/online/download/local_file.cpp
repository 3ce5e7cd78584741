#include "online/download/local_file.h"

#include <filesystem>

#include "core/files/hash_tool.h"
#include "engine/log/log.h"
#include "framework/io/make_room.h"
#include "framework/io/utils_io.h"

namespace rail::online {

bool IsFileAsDescribed(const std::string& path, std::int64_t size, std::uint32_t crc) {
    std::error_code error;
    const std::uintmax_t length = std::filesystem::file_size(path, error);
    if (error || length != static_cast<std::uintmax_t>(size)) return false;
    try {
        return crc == 0 || HashTool::CreateOrivCRCByFilePath(path) == crc;
    } catch (const std::exception&) {
        return false;  // unreadable, so it must be fetched again
    }
}

bool TryMoveFile(const std::string& from, const std::string& to) {
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (!error) return true;
    try {
        return UtilsIo::MoveFile(from, to, true);  // creates the folder, and crosses file systems
    } catch (const std::exception& failure) {
        engine::Log::Error(failure.what());
        return false;
    }
}

bool TryInstallFile(const std::string& from, const std::string& to, const std::string& patchFolder) {
    std::error_code error;
    std::filesystem::rename(from, to, error);
    if (!error) return true;
    MakeRoomFor(to, patchFolder);
    return TryMoveFile(from, to);
}

bool TryDeleteFile(const std::string& path) {
    std::error_code error;
    std::filesystem::remove(path, error);
    return !error || error == std::errc::not_a_directory;
}

}  // namespace rail::online
