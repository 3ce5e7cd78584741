#pragma once

#include <cstdint>

#include "framework/data/json_data.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/utils/utils_time.h"

namespace rail {

// An encrypted string stored together with its key.
class SEncryptInfo : public JsonDataOf<SEncryptInfo> {
public:
    // Derives a key from `iKey` and the creation time.
    static String GenerateSecretKey(std::string_view iKey, std::int64_t iCreated);

    String Decode(EncryptType iType) const;  // logs an error and returns null if there is no key

    String secretKey;
    std::int64_t created = UtilsTime::GetCurDateTimeTicks();
    String eValue;
};

}  // namespace rail
