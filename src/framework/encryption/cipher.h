#pragma once

#include <string>
#include <string_view>

namespace rail {

// Block ciphers in CBC mode with PKCS#7 padding. Keys and IVs are raw bytes of the cipher's size.
enum class CipherKind { Aes, Des };

std::string Encrypt(CipherKind kind, std::string_view plain, std::string_view key, std::string_view iv);
// Throws FormatException for invalid padding, which usually means a wrong key or corrupt data.
std::string Decrypt(CipherKind kind, std::string_view encrypted, std::string_view key, std::string_view iv);

}  // namespace rail
