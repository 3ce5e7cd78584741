/*
 * Encrypts text with AES or DES into Base64 and reverses it, for strings, JSON records and files.
 * The functions that take a key string turn it into bytes and cut it to the cipher's size, then
 * pass it as both key and IV to the private Encode and Decode, which the variants with an explicit
 * key and IV call directly. Reading runs the steps of writing backwards, so both sides need the
 * same type, key and encoding.
 */
#include "framework/encryption/utils_encrypts.h"

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/encryption/cipher.h"
#include "framework/io/utils_base64.h"
#include "framework/io/utils_io.h"

namespace rail {

namespace {

struct TypeRow {
    EncryptType type;
    CipherKind cipher;
    std::size_t keySize;
};
// EncryptType::None has no row, so RowOf throws for it.
constexpr TypeRow types[] = {
    {.type = EncryptType::Aes, .cipher = CipherKind::Aes, .keySize = 16},
    {.type = EncryptType::Des, .cipher = CipherKind::Des, .keySize = 8},
};

const TypeRow& RowOf(EncryptType type) {
    for (const TypeRow& row : types) {
        if (row.type == type) return row;
    }
    throw UnknownEncryptOptionException(Format("Unknown Encrypt Option!(EncryptType:{0})", type));
}

}  // namespace

String UtilsEncrypts::DefaultSecretKey() { return GameSetting::Instance().defaultSecretKey; }

String UtilsEncrypts::EncodeContent(std::string_view iContent, EncryptType iType, std::string_view iSecretKey,
                                    const TextEncoding& iEncoding) {
    const String keyText = iEncoding.ToBytes(GetSecretKey(iSecretKey));
    // This test comes before RowOf, so empty content gives null even for an unsupported type.
    if (iContent.empty() || keyText.IsNullOrEmpty()) return nullptr;
    // A 20-byte key string is cut to 16 bytes for AES and 8 for DES, while a shorter one is passed
    // on at its own length. The view points into keyText, which must outlive the call below.
    const std::string_view key = keyText.View().substr(0, RowOf(iType).keySize);
    return Encode(iType, iContent, key, key, iEncoding);
}

String UtilsEncrypts::DecodeContent(std::string_view iContent, EncryptType iType, std::string_view iSecretKey,
                                    const TextEncoding& iEncoding) {
    const String keyText = iEncoding.ToBytes(GetSecretKey(iSecretKey));
    if (keyText.IsNullOrEmpty()) return nullptr;
    const std::string_view key = keyText.View().substr(0, RowOf(iType).keySize);
    return Decode(iType, iContent, key, key, iEncoding);
}

bool UtilsEncrypts::Encode(const std::string& iFilePath, const JsonData& iData, EncryptType iType,
                           std::string_view iSecretKey, const TextEncoding& iEncoding) {
    if (iFilePath.empty()) return false;
    const String encrypted = EncodeContent(iData, iType, iSecretKey, iEncoding);
    // The file is only touched once there is ciphertext, so a failed encryption can't overwrite an
    // existing file.
    return !encrypted.IsNullOrEmpty() && UtilsIo::WriteTxtFile(iFilePath, encrypted);
}

String UtilsEncrypts::ReadEncryptedFile(const std::string& path) {
    if (path.empty()) return nullptr;
    if (const auto bytes = engine::Files::Find(path)) return TextEncoding::ReadWhole(*bytes);
    engine::Log::Error("Decode():File is not exist!(Path:" + path + ")");
    return nullptr;
}

String UtilsEncrypts::Encode(EncryptType type, std::string_view content, Bytes key, Bytes iv,
                             const TextEncoding& encoding) {
    if (content.empty()) return nullptr;
    // Raw ciphertext may hold any byte, including zeros and line breaks, hence the Base64.
    return UtilsBase64::Encode(Encrypt(RowOf(type).cipher, encoding.ToBytes(content), key, iv));
}

String UtilsEncrypts::Decode(EncryptType type, std::string_view content, Bytes key, Bytes iv,
                             const TextEncoding& encoding) {
    if (content.empty()) return nullptr;
    const std::string plain = Decrypt(RowOf(type).cipher, UtilsBase64::Decode(content), key, iv);
    return plain.empty() ? String() : encoding.ToText(plain);
}

}  // namespace rail
