#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// Whether the owner of the key pair has signed these very bytes (Ed25519). Key and signature are raw bytes
// of 32 and 64; any other size is no signature.
bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);

// Signatures that the same key makes and checks: HMAC with SHA-2 of so many bits.
enum class HashSize : std::uint8_t { Bits256, Bits384, Bits512 };
std::string SignWithKey(HashSize size, std::string_view key, std::string_view bytes);
// Takes the same time wherever they differ, so that nobody can guess a signature piece by piece.
bool IsSameSignature(std::string_view a, std::string_view b);

}  // namespace rail
