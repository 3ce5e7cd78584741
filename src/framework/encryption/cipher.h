#pragma once

#include <string>
#include <string_view>

namespace rail {

// Block ciphers in CBC mode with PKCS#7 padding. Keys and vectors are bytes of the cipher's own size.
enum class CipherKind { Aes, Des };

std::string Encrypt(CipherKind kind, std::string_view plain, std::string_view key, std::string_view iv);
// Throws Format for a wrong key or damaged bytes, as far as the padding shows it.
std::string Decrypt(CipherKind kind, std::string_view encrypted, std::string_view key, std::string_view iv);

}  // namespace rail
