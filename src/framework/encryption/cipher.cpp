#include "framework/encryption/cipher.h"

#include <openssl/evp.h>

#include <memory>

#include "base/error/exception.h"

namespace rail {

namespace {

struct Cipher {
    const EVP_CIPHER* algorithm;
    std::string key;
};

Cipher CipherOf(CipherKind kind, std::string_view key, std::string_view iv) {
    const bool isDes = kind == CipherKind::Des;
    const bool fits = isDes ? key.size() == 8 : key.size() == 16 || key.size() == 24 || key.size() == 32;
    const std::size_t blockSize = isDes ? 8 : 16;
    if (!fits)
        throw ArgumentException("a key of " + std::to_string(key.size()) + " bytes fits no " + (isDes ? "DES" : "AES"));
    if (iv.size() != blockSize) {
        throw ArgumentException("the IV has " + std::to_string(iv.size()) + " bytes instead of " +
                                std::to_string(blockSize));
    }
    // The library disables single DES. Triple DES with the key repeated is equivalent.
    if (isDes) return {EVP_des_ede3_cbc(), std::string(key) + std::string(key) + std::string(key)};
    return {key.size() == 16   ? EVP_aes_128_cbc()
            : key.size() == 24 ? EVP_aes_192_cbc()
                               : EVP_aes_256_cbc(),
            std::string(key)};
}

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::string Run(const Cipher& cipher, std::string_view input, std::string_view iv, bool encrypts) {
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                  &EVP_CIPHER_CTX_free);
    std::string output(input.size() + 2 * EVP_MAX_BLOCK_LENGTH, '\0');
    auto* out = reinterpret_cast<unsigned char*>(output.data());
    int size = 0;
    int rest = 0;
    const bool done =
        EVP_CipherInit_ex(context.get(), cipher.algorithm, nullptr, Bytes(cipher.key), Bytes(iv), encrypts) == 1 &&
        EVP_CipherUpdate(context.get(), out, &size, Bytes(input), static_cast<int>(input.size())) == 1 &&
        EVP_CipherFinal_ex(context.get(), out + size, &rest) == 1;
    if (!done) throw FormatException(encrypts ? "encryption failed" : "decryption failed: wrong key or corrupt data");
    output.resize(static_cast<std::size_t>(size + rest));
    return output;
}

}  // namespace

std::string Encrypt(CipherKind kind, std::string_view plain, std::string_view key, std::string_view iv) {
    return Run(CipherOf(kind, key, iv), plain, iv, true);
}

std::string Decrypt(CipherKind kind, std::string_view encrypted, std::string_view key, std::string_view iv) {
    return Run(CipherOf(kind, key, iv), encrypted, iv, false);
}

}  // namespace rail
