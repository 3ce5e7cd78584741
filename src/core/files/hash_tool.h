#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>

namespace rail {

// Fingerprints of texts and files. From any thread.
class HashTool {
public:
    // 32 upper-case hexadecimal digits.
    static std::string CreateMD5(std::string_view input);
    static std::string CreateMD5(std::span<const std::byte> inputBytes) {
        return CreateMD5({reinterpret_cast<const char*>(inputBytes.data()), inputBytes.size()});
    }
    static std::string CreateMD5(std::string_view inputBytes, std::int32_t offset, std::int32_t length);
    static std::string CreateMD5ByFilePath(const std::string& filePath);  // throws for a missing file

    // The check value that patch descriptions give for each file. Quick, and no proof of anything: of
    // 200 bytes and more only the first and last 100 count. Never 0, which means "no check".
    static std::uint32_t CreateOrivCRC(std::string_view input);
    static std::uint32_t CreateOrivCRC(std::istream& stream);  // all of it, wherever it stands
    static std::uint32_t CreateOrivCRCByFilePath(const std::string& filePath);
};

}  // namespace rail
