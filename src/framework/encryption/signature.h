#pragma once

#include <string_view>

namespace rail {

// Whether the owner of the key pair has signed these very bytes (Ed25519). Key and signature are raw bytes
// of 32 and 64; any other size is no signature.
bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);

}  // namespace rail
