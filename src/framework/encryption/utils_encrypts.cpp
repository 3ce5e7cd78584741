#include "framework/encryption/utils_encrypts.h"

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "framework/encryption/cipher.h"
#include "framework/io/utils_base64.h"

namespace rail {

namespace {

struct TypeRow {
    EncryptType type;
    CipherKind cipher;
    std::size_t keySize;
};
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
    if (iContent.empty() || keyText.IsNullOrEmpty()) return nullptr;
    const TypeRow& row = RowOf(iType);
    const std::string_view key = keyText.View().substr(0, row.keySize);
    return UtilsBase64::Encode(Encrypt(row.cipher, iEncoding.ToBytes(iContent), key, key));
}

String UtilsEncrypts::DecodeContent(std::string_view iContent, EncryptType iType, std::string_view iSecretKey,
                                    const TextEncoding& iEncoding) {
    const String keyText = iEncoding.ToBytes(GetSecretKey(iSecretKey));
    if (keyText.IsNullOrEmpty()) return nullptr;
    const TypeRow& row = RowOf(iType);
    if (iContent.empty()) return nullptr;
    const std::string_view key = keyText.View().substr(0, row.keySize);
    const std::string plain = Decrypt(row.cipher, UtilsBase64::Decode(iContent), key, key);
    return plain.empty() ? String() : iEncoding.ToText(plain);
}

}  // namespace rail
