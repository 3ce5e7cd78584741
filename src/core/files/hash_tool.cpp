#include "core/files/hash_tool.h"

#include <fcntl.h>
#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <istream>
#include <span>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/hex.h"
#include "engine/platform/mapped_file.h"
#include "engine/platform/open_file.h"

namespace rail {

namespace {

constexpr std::size_t wholeLimit = 200;
constexpr std::size_t endSize = 100;

template <class T>
std::uint32_t Take(std::string_view& input) {
    T word;
    std::memcpy(&word, input.data(), sizeof(T));
    input.remove_prefix(sizeof(T));
    return word;
}

std::uint32_t Xor(std::string_view input) {
    std::uint32_t sum = 0;
    while (input.size() >= 4) sum ^= Take<std::uint32_t>(input);
    if (input.size() >= 2) sum ^= Take<std::uint16_t>(input);
    if (!input.empty()) sum ^= Take<std::uint8_t>(input);
    return sum;
}

std::uint32_t NeverZero(std::uint32_t sum) { return (sum ^ 1) == 0 ? 1 : sum ^ 1; }

}  // namespace

std::string HashTool::CreateMD5(std::string_view input) {
    std::array<unsigned char, 16> digest{};
    EVP_Digest(input.data(), input.size(), digest.data(), nullptr, EVP_md5(), nullptr);
    return ToHex(digest);
}

std::string HashTool::CreateMD5(std::string_view inputBytes, std::int32_t offset, std::int32_t length) {
    if (offset < 0 || length < 0 || std::int64_t{offset} + length > std::ssize(inputBytes)) {
        throw OutOfRangeException(
            Format("{0} bytes at offset {1} exceed the size {2}", length, offset, inputBytes.size()));
    }
    return CreateMD5(inputBytes.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(length)));
}

std::string HashTool::CreateMD5ByFilePath(const std::string& filePath) {
    return CreateMD5(engine::MappedFile(filePath).Bytes());
}

std::uint32_t HashTool::CreateOrivCRC(std::string_view input) {
    if (input.size() < wholeLimit) return NeverZero(Xor(input));
    return NeverZero(Xor(input.substr(0, endSize)) ^ Xor(input.substr(input.size() - endSize)));
}

std::uint32_t HashTool::CreateOrivCRC(std::istream& stream) {
    stream.seekg(0, std::ios::end);
    const std::int64_t size = stream.tellg();
    // Only the two ends contribute to the checksum.
    std::string read(static_cast<std::size_t>(std::clamp<std::int64_t>(size, 0, wholeLimit)), '\0');
    const auto half = std::ssize(read) / 2;
    stream.seekg(0);
    stream.read(read.data(), half);
    stream.seekg(half - std::ssize(read), std::ios::end);
    stream.read(read.data() + half, std::ssize(read) - half);
    if (!stream) throw EndOfDataException("the stream ended while it was read");
    return CreateOrivCRC(read);
}

// Reads the two ends, which is faster than mapping the file: updates check thousands.
std::uint32_t HashTool::CreateOrivCRCByFilePath(const std::string& filePath) {
    const engine::OpenFile file(filePath, O_RDONLY);
    if (!file.IsOpen()) throw Exception(Format("can't open {0}: {1}", filePath, std::strerror(errno)));
    std::array<char, wholeLimit> read{};
    const std::uint64_t size = file.Size();
    if (size < wholeLimit) return CreateOrivCRC({read.data(), file.ReadAt(0, read)});
    file.ReadAt(0, std::span(read).first(endSize));
    file.ReadAt(size - endSize, std::span(read).last(endSize));
    return CreateOrivCRC({read.data(), read.size()});
}

}  // namespace rail
