/*
 * Checks encryption as the game uses it, where ciphertext travels as Base64 text and keys may come
 * from the settings. EncodeContent takes one key or falls back to the default one, the variants
 * named after a cipher take a separate initialization vector, and the file functions build on the
 * same ciphers for whole records. Whatever key and cipher encoded a text must be given again to
 * decode it.
 */
#include "framework/encryption/utils_encrypts.h"

#include <gtest/gtest.h>

#include "core/settings/game_setting.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "framework/encryption/sencrypt_info.h"
#include "framework/io/utils_base64.h"
#include "framework/settings/sasset_version.h"

namespace rail {
namespace {

class UtilsEncryptsTest : public testing::Test {
protected:
    // Each test gets a new app. One test ends with a null default key and a later one encrypts
    // with the default key again, so the setting must not carry over.
    engine::HeadlessApp _app;
};

TEST_F(UtilsEncryptsTest, OutputIsPaddedToWholeBlocks) {
    struct Case {
        EncryptType type;
        std::size_t size, encrypted;
    };
    // Padding adds at least one byte, so a text that fills its last block gets another block. For
    // AES, 15 bytes become 16 and 16 become 32; unpadded Base64 needs 22 and 43 characters for
    // these. DES has blocks of 8, hence 11 characters for 7 bytes and 22 for 8.
    constexpr Case cases[] = {
        {EncryptType::Aes, 1, 22}, {EncryptType::Aes, 15, 22}, {EncryptType::Aes, 16, 43},
        {EncryptType::Des, 7, 11}, {EncryptType::Des, 8, 22},
    };
    for (const Case& c : cases) {
        const std::string plain(c.size, '~');
        const String encrypted = UtilsEncrypts::EncodeContent(plain, c.type);
        EXPECT_EQ(encrypted.Size(), c.encrypted);
        EXPECT_EQ(encrypted.View().find_first_of("+/="), std::string_view::npos);
        EXPECT_EQ(UtilsEncrypts::DecodeContent(encrypted, c.type), plain);
    }
}

TEST_F(UtilsEncryptsTest, KeysAreTruncatedToTheCipherSize) {
    const String encrypted = UtilsEncrypts::EncodeContent("abc", EncryptType::Aes, "0123456789abcdef, and more");
    EXPECT_EQ(UtilsEncrypts::DecodeContent(encrypted, EncryptType::Aes, "0123456789abcdef"), "abc");
    // The 16th character is the last that counts, and changing it makes decoding fail. A key of 15
    // is refused rather than filled up.
    EXPECT_THROW(UtilsEncrypts::DecodeContent(encrypted, EncryptType::Aes, "0123456789abcdeX"), FormatException);
    EXPECT_THROW(UtilsEncrypts::EncodeContent("abc", EncryptType::Aes, "0123456789abcde"), ArgumentException);
}

TEST_F(UtilsEncryptsTest, KeyAndIvMayDiffer) {
    const String encrypted = UtilsEncrypts::EncodeAes("abc", "0123456789abcdef", "fedcba9876543210");
    EXPECT_EQ(UtilsEncrypts::DecodeAes(encrypted, "0123456789abcdef", "fedcba9876543210"), "abc");
    EXPECT_NE(UtilsEncrypts::EncodeAes("abc", "0123456789abcdef", "0123456789abcdef"), encrypted);
    // With a single key, EncodeContent uses it as the initialization vector as well.
    EXPECT_EQ(UtilsEncrypts::EncodeDes("abc", "01234567", "01234567"),
              UtilsEncrypts::EncodeContent("abc", EncryptType::Des, "01234567"));
    EXPECT_EQ(UtilsEncrypts::DecodeDes(UtilsEncrypts::EncodeDes("abc", "01234567", "76543210"), "01234567", "76543210"),
              "abc");
}

// Existing files are encrypted with this key and must stay readable.
TEST_F(UtilsEncryptsTest, TheDefaultKeyComesFromTheSettings) {
    EXPECT_TRUE(GameSettingFields().defaultSecretKey.IsNullOrEmpty()) << "no key is compiled in";
    const String encrypted = UtilsEncrypts::EncodeContent("abc", EncryptType::Aes);
    // The settings key is longer than a cipher key, so its beginning is what encrypts.
    EXPECT_EQ(UtilsEncrypts::DecodeContent(encrypted, EncryptType::Aes, "Rw7pLmQa2ZtYkEv9HbNc4XjUd6FsGo3TiWe8KyAq"),
              "abc");
    GameSetting::Instance().defaultSecretKey = "another key of a deployment";
    EXPECT_NE(UtilsEncrypts::EncodeContent("abc", EncryptType::Aes), encrypted);
    GameSetting::Instance().defaultSecretKey = nullptr;
    // A missing key gives a null result, unlike a key that is too short, which throws.
    EXPECT_TRUE(UtilsEncrypts::EncodeContent("abc", EncryptType::Aes).IsNull());
}

TEST_F(UtilsEncryptsTest, ErrorNamesAnUnknownCipher) {
    try {
        UtilsEncrypts::EncodeContent("abc", EncryptType::None);
        // Reached when nothing was thrown; the try block is here because the message is checked
        // too.
        FAIL();
    } catch (const UnknownEncryptOptionException& error) {
        EXPECT_EQ(error.Message(), "Unknown Encrypt Option!(EncryptType:None)");
    }
}

TEST_F(UtilsEncryptsTest, AnEncryptedTextKeepsItsOwnKey) {
    SEncryptInfo info;
    info.created = 5;
    // The key is made from the creation time, so that has to be set first.
    info.secretKey = SEncryptInfo::GenerateSecretKey("key", info.created);
    info.eValue = UtilsEncrypts::EncodeContent("https://example.net", EncryptType::Des, info.secretKey);
    EXPECT_EQ(info.Decode(EncryptType::Des), "https://example.net");
    SEncryptInfo other;
    // The times already agree, so the change that ApplyData reports lies elsewhere. The key isn't
    // passed on, and without it the copy decodes to null.
    other.created = 5;
    EXPECT_TRUE(other.ApplyData(info));
    EXPECT_TRUE(other.secretKey.IsNull());
    EXPECT_TRUE(other.Decode(EncryptType::Des).IsNull());
    info.Clear();
    EXPECT_EQ(info.created, 0);
}

TEST_F(UtilsEncryptsTest, RecordsAreEncryptedToFilesAndWithExplicitKeys) {
    const engine::TempFolder folder;
    const std::string path = folder / "version.data";
    const SAssetVersion version = SAssetVersion::Decode("1.2.3");
    // The file doesn't exist yet, which gives an empty result and no exception.
    EXPECT_FALSE(UtilsEncrypts::Decode<SAssetVersion>(path, EncryptType::Aes));
    ASSERT_TRUE(UtilsEncrypts::Encode(path, version, EncryptType::Aes));
    SAssetVersion invalid;
    invalid.max = -1;
    // An invalid record is refused before the file is touched: the next line still reads version
    // 1.2.3.
    EXPECT_FALSE(UtilsEncrypts::Encode(path, invalid, EncryptType::Aes));
    EXPECT_TRUE(IsSameData(UtilsEncrypts::Decode<SAssetVersion>(path, EncryptType::Aes).value(), version));

    const String encrypted = UtilsEncrypts::EncodeDes(version, "01234567", "76543210");
    EXPECT_TRUE(
        IsSameData(UtilsEncrypts::DecodeDes<SAssetVersion>(encrypted, "01234567", "76543210").value(), version));
}

}  // namespace
}  // namespace rail
