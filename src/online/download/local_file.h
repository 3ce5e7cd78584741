#pragma once

#include <cstdint>
#include <string>

namespace rail::online {

// Whether the file exists with this size and checksum. A checksum of 0 isn't compared. Thread-safe.
bool IsFileAsDescribed(const std::string& path, std::int64_t size, std::uint32_t crc);

// Unlike `UtilsIo`'s, these report every failure as false. A failed move leaves both files as they were.
bool TryMoveFile(const std::string& from, const std::string& to);
// Deletes what is in its way in the patch folder: a version may use a file's name for a folder, or the other way round.
bool TryInstallFile(const std::string& from, const std::string& to, const std::string& patchFolder);
bool TryDeleteFile(const std::string& path);  // true if it no longer exists

}  // namespace rail::online
