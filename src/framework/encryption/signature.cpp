#include "framework/encryption/signature.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <array>
#include <memory>

#include "base/text/hex.h"
#include "base/text/lower_case.h"

namespace rail {

namespace {

const unsigned char* Unsigned(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace

bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Unsigned(publicKey), publicKey.size()), &EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    return key != nullptr && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), Unsigned(signature), signature.size(), Unsigned(bytes), bytes.size()) == 1;
}

std::string Sha256(std::string_view bytes) {
    std::array<unsigned char, 32> digest{};
    EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_sha256(), nullptr);
    return ToLowerAscii(ToHex(digest));
}

std::string SignWithKey(HashSize size, std::string_view key, std::string_view bytes) {
    const std::array hashes{EVP_sha256(), EVP_sha384(), EVP_sha512()};
    std::array<unsigned char, EVP_MAX_MD_SIZE> signature;
    unsigned int length = 0;
    HMAC(hashes[static_cast<std::size_t>(size)], key.data(), static_cast<int>(key.size()), Unsigned(bytes),
         bytes.size(), signature.data(), &length);
    return {reinterpret_cast<const char*>(signature.data()), length};
}

bool IsSameSignature(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace rail
