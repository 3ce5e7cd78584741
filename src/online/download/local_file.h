#pragma once

#include <cstdint>
#include <string>

namespace rail::online {

// Whether the file exists with this size and checksum. A checksum of 0 isn't compared. Thread-safe.
bool IsFileAsDescribed(const std::string& path, std::int64_t size, std::uint32_t crc);

// Unlike `UtilsIo`'s, these report every failure as false. A failed move leaves both files as they were.
bool TryMoveFile(const std::string& from, const std::string& to);
bool TryDeleteFile(const std::string& path);  // true if it no longer exists

}  // namespace rail::online
