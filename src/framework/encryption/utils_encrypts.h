#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/error/exception.h"
#include "base/text/string.h"
#include "framework/io/text_encoding.h"
#include "framework/io/utils_json.h"

namespace rail {

enum class EncryptType : std::int32_t { None, Aes, Des };

class UnknownEncryptOptionException : public NotImplementedException {
public:
    using NotImplementedException::ExceptionOf;
    std::string_view TypeName() const override { return "UnknownEncryptOptionException"; }
};

// Encrypts strings and records to a single line of text. The first bytes of the key string serve as both key and IV, as
// existing files require. An empty key means the one from the settings. Empty input returns null. The encoding applies
// to both content and key.
class UtilsEncrypts {
public:
    static String DefaultSecretKey();
    static String GetSecretKey(std::string_view iSecretKey) {
        return iSecretKey.empty() ? DefaultSecretKey() : String(iSecretKey);
    }

    static String EncodeContent(std::string_view iContent, EncryptType iType, std::string_view iSecretKey = {},
                                const TextEncoding& iEncoding = {});
    // Throws for a wrong key or corrupt input, except about once in a few hundred cases, where it returns garbage.
    static String DecodeContent(std::string_view iContent, EncryptType iType, std::string_view iSecretKey = {},
                                const TextEncoding& iEncoding = {});

    // With an explicit key and IV, as raw bytes of the cipher's size.
    using Bytes = std::string_view;
    static String EncodeAes(std::string_view iContext, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return Encode(EncryptType::Aes, iContext, iKeys, iIvs, iEncoding);
    }
    static String EncodeDes(std::string_view iContext, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return Encode(EncryptType::Des, iContext, iKeys, iIvs, iEncoding);
    }
    static String DecodeAes(std::string_view iContext, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return Decode(EncryptType::Aes, iContext, iKeys, iIvs, iEncoding);
    }
    static String DecodeDes(std::string_view iContext, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return Decode(EncryptType::Des, iContext, iKeys, iIvs, iEncoding);
    }

    static String EncodeContent(const JsonData& iData, EncryptType iType, std::string_view iSecretKey = {},
                                const TextEncoding& iEncoding = {}) {
        return EncodeContent(UtilsJson::ConvertToJsonString(iData), iType, iSecretKey, iEncoding);
    }
    template <class T>
    static std::optional<T> DecodeContent(std::string_view iContent, EncryptType iType,
                                          std::string_view iSecretKey = {}, const TextEncoding& iEncoding = {}) {
        return UtilsJson::ConvertFromJsonString<T>(DecodeContent(iContent, iType, iSecretKey, iEncoding));
    }
    static String EncodeAes(const JsonData& iData, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return EncodeAes(UtilsJson::ConvertToJsonString(iData), iKeys, iIvs, iEncoding);
    }
    static String EncodeDes(const JsonData& iData, Bytes iKeys, Bytes iIvs, const TextEncoding& iEncoding = {}) {
        return EncodeDes(UtilsJson::ConvertToJsonString(iData), iKeys, iIvs, iEncoding);
    }
    template <class T>
    static std::optional<T> DecodeAes(std::string_view iContext, Bytes iKeys, Bytes iIvs,
                                      const TextEncoding& iEncoding = {}) {
        return UtilsJson::ConvertFromJsonString<T>(DecodeAes(iContext, iKeys, iIvs, iEncoding));
    }
    template <class T>
    static std::optional<T> DecodeDes(std::string_view iContext, Bytes iKeys, Bytes iIvs,
                                      const TextEncoding& iEncoding = {}) {
        return UtilsJson::ConvertFromJsonString<T>(DecodeDes(iContext, iKeys, iIvs, iEncoding));
    }

    // Writes a record to an encrypted file. Returns false, leaving the file as it was, for an invalid record.
    static bool Encode(const std::string& iFilePath, const JsonData& iData, EncryptType iType,
                       std::string_view iSecretKey = {}, const TextEncoding& iEncoding = {});
    // Returns nullopt for an empty or missing file, and logs the latter.
    template <class T>
    static std::optional<T> Decode(const std::string& iFilePath, EncryptType iType, std::string_view iSecretKey = {},
                                   const TextEncoding& iEncoding = {}) {
        return DecodeContent<T>(ReadEncryptedFile(iFilePath), iType, iSecretKey, iEncoding);
    }

private:
    static String ReadEncryptedFile(const std::string& path);
    static String Encode(EncryptType type, std::string_view content, Bytes key, Bytes iv, const TextEncoding& encoding);
    static String Decode(EncryptType type, std::string_view content, Bytes key, Bytes iv, const TextEncoding& encoding);
};

}  // namespace rail
