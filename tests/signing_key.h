/*
 * Creates an Ed25519 key pair with the object and hands out the raw public key and signatures made
 * with the private one, so a test can sign data and pass on the matching key.
 */
#pragma once

#include <openssl/evp.h>

#include <memory>
#include <string>
#include <string_view>

namespace rail {

// A fresh key pair for signing files that the game must trust.
class SigningKey {
public:
    std::string Public() const {
        // A raw Ed25519 public key has 32 bytes and a signature 64. OpenSSL reads `size` as the
        // room in the buffer.
        std::string bytes(32, '\0');
        std::size_t size = bytes.size();
        EVP_PKEY_get_raw_public_key(_key.get(), reinterpret_cast<unsigned char*>(bytes.data()), &size);
        return bytes;
    }
    std::string Sign(std::string_view bytes) const {
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
        std::string signature(64, '\0');
        std::size_t size = signature.size();
        // No digest is named because Ed25519 does its own hashing, which also requires signing the
        // message in one call.
        EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, _key.get());
        EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &size,
                       reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
        return signature;
    }

private:
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> _key{EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"),
                                                             &EVP_PKEY_free};
};

}  // namespace rail
