#include "framework/encryption/sencrypt_info.h"

#include "base/text/format.h"
#include "engine/log/log.h"
#include "framework/io/utils_md5.h"

namespace rail {

String SEncryptInfo::GenerateSecretKey(std::string_view iKey, std::int64_t iCreated) {
    return UtilsMd5::EncodeMd5(Format("{0}.{1}", iCreated, iKey));
}

String SEncryptInfo::Decode(EncryptType iType) const {
    if (!secretKey.IsNullOrEmpty()) return UtilsEncrypts::DecodeContent(eValue, iType, secretKey);
    engine::Log::Error("Decode():秘钥字段为Null!");
    return nullptr;
}

}  // namespace rail
