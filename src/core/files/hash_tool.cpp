#include "core/files/hash_tool.h"

#include <openssl/evp.h>

#include <array>
#include <cstring>
#include <fstream>
#include <memory>

#include "base/error/exception.h"

namespace rail {

namespace {

constexpr std::size_t wholeLimit = 200;
constexpr std::size_t endSize = 100;

class Md5 {
public:
    Md5() : _context(EVP_MD_CTX_new(), &EVP_MD_CTX_free) { EVP_DigestInit_ex(_context.get(), EVP_md5(), nullptr); }
    void Add(std::string_view bytes) { EVP_DigestUpdate(_context.get(), bytes.data(), bytes.size()); }
    std::string Text() {
        std::array<unsigned char, 16> digest{};
        EVP_DigestFinal_ex(_context.get(), digest.data(), nullptr);
        std::string text;
        for (const unsigned char byte : digest) {
            text += "0123456789ABCDEF"[byte >> 4];
            text += "0123456789ABCDEF"[byte & 15];
        }
        return text;
    }

private:
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> _context;
};

std::ifstream Open(const std::string& filePath) {
    std::ifstream file(filePath, std::ios::binary);
    if (!file) throw Exception("can't read " + filePath + ": " + std::strerror(errno));
    return file;
}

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
    Md5 md5;
    md5.Add(input);
    return md5.Text();
}

std::string HashTool::CreateMD5ByFilePath(const std::string& filePath) {
    std::ifstream file = Open(filePath);
    Md5 md5;
    std::array<char, 1 << 16> piece;
    while (file.read(piece.data(), piece.size()), file.gcount() > 0) {
        md5.Add({piece.data(), static_cast<std::size_t>(file.gcount())});
    }
    return md5.Text();
}

std::uint32_t HashTool::CreateOrivCRC(std::string_view input) {
    if (input.size() < wholeLimit) return NeverZero(Xor(input));
    return NeverZero(Xor(input.substr(0, endSize)) ^ Xor(input.substr(input.size() - endSize)));
}

std::uint32_t HashTool::CreateOrivCRCByFilePath(const std::string& filePath) {
    std::ifstream file = Open(filePath);
    file.seekg(0, std::ios::end);
    const auto size = static_cast<std::size_t>(file.tellg());
    file.seekg(0);
    // The two ends of a long file, one behind the other, have the same value as the file.
    std::string bytes(std::min(size, wholeLimit), '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(size < wholeLimit ? size : endSize));
    if (size >= wholeLimit) {
        file.seekg(static_cast<std::streamoff>(size - endSize));
        file.read(bytes.data() + endSize, endSize);
    }
    if (!file) throw EndOfDataException(filePath + " shrank while it was read");
    return CreateOrivCRC(bytes);
}

}  // namespace rail
