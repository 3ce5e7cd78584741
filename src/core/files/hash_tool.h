#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>

namespace rail {

// Hashes of strings and files. Thread-safe.
class HashTool {
public:
    // 32 upper-case hexadecimal digits.
    static std::string CreateMD5(std::string_view input);
    static std::string CreateMD5(std::span<const std::byte> inputBytes) {
        return CreateMD5({reinterpret_cast<const char*>(inputBytes.data()), inputBytes.size()});
    }
    static std::string CreateMD5(std::string_view inputBytes, std::int32_t offset, std::int32_t length);
    static std::string CreateMD5ByFilePath(const std::string& filePath);  // throws for a missing file

    // The checksum used in patch manifests. Fast but weak: for 200 bytes or more it covers only the first and last 100.
    // Never 0, which means "no check".
    static std::uint32_t CreateOrivCRC(std::string_view input);
    static std::uint32_t CreateOrivCRC(std::istream& stream);  // the whole stream, regardless of its position
    static std::uint32_t CreateOrivCRCByFilePath(const std::string& filePath);
};

}  // namespace rail
