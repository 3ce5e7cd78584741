/*
 * Checks the two cryptographic building blocks directly, on raw bytes. Ciphers are compared with
 * fixed results and reversed again, and signatures are tried with altered texts, keys and
 * signatures. Bad ciphertext and bad arguments raise different exceptions, whereas a failed
 * signature check is a plain false.
 */
#include <gtest/gtest.h>

#include "base/bytes/base64.h"
#include "base/error/exception.h"
#include "framework/encryption/cipher.h"
#include "framework/encryption/signature.h"
#include "tests/signing_key.h"

namespace rail {
namespace {

TEST(Cipher, MatchesKnownVectorsAndRoundTrips) {
    struct Case {
        CipherKind kind;
        const char *key, *iv, *plain, *encrypted;
    };
    // Made with the openssl command.
    constexpr Case cases[] = {
        {CipherKind::Aes, "0123456789abcdef", "fedcba9876543210", "Tickets, please", "9hK5j+jKJDuipJ5pNzih+g=="},
        {CipherKind::Des, "8 bytes!", "initial!", "Tickets, please", "kNxftf5NS7jEZwpidd28jg=="},
    };
    for (const Case& c : cases) {
        const std::string encrypted = Encrypt(c.kind, c.plain, c.key, c.iv);
        EXPECT_EQ(EncodeBase64(encrypted), c.encrypted);
        EXPECT_EQ(Decrypt(c.kind, encrypted, c.key, c.iv), c.plain);
        // Both results are 16 bytes long; without the first, 15 remain, which is no whole number
        // of blocks. Empty input is refused too, since padding gives even an empty text one block.
        EXPECT_THROW(Decrypt(c.kind, encrypted.substr(1), c.key, c.iv), FormatException);
        EXPECT_THROW(Decrypt(c.kind, "", c.key, c.iv), FormatException);
        EXPECT_THROW(Encrypt(c.kind, c.plain, "short", c.iv), ArgumentException);
        EXPECT_THROW(Encrypt(c.kind, c.plain, c.key, ""), ArgumentException);
    }
}

TEST(Signature, VerifiesOnlyTheSignedBytesWithTheRightKey) {
    const SigningKey owner;
    const std::string signature = owner.Sign("text");
    EXPECT_TRUE(IsSignedBy(owner.Public(), "text", signature));
    EXPECT_FALSE(IsSignedBy(owner.Public(), "text!", signature));
    EXPECT_FALSE(IsSignedBy(SigningKey().Public(), "text", signature));
    // A cut or empty signature and an empty key are answered with false, so callers need no
    // exception handling.
    EXPECT_FALSE(IsSignedBy(owner.Public(), "text", signature.substr(1)));
    EXPECT_FALSE(IsSignedBy(owner.Public(), "text", ""));
    EXPECT_FALSE(IsSignedBy("", "text", signature));
}

}  // namespace
}  // namespace rail
