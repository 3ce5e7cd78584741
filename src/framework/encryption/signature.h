#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

inline constexpr std::size_t signatureLength = 64;  // in bytes

// Verifies an Ed25519 signature. The key must be 32 raw bytes, and the signature of that length, or it returns false.
bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);

std::string Sha256(std::string_view bytes);  // 64 lower-case hexadecimal digits

// HMAC with SHA-256, SHA-384 or SHA-512.
enum class HashSize : std::uint8_t { Bits256, Bits384, Bits512 };
std::string SignWithKey(HashSize size, std::string_view key, std::string_view bytes);
// A constant-time comparison, to prevent timing attacks.
bool IsSameSignature(std::string_view a, std::string_view b);

}  // namespace rail
