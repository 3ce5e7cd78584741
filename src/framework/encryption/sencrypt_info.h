#pragma once

#include <cstdint>

#include "framework/data/json_data.h"
#include "framework/encryption/utils_encrypts.h"
#include "framework/utils/utils_time.h"

namespace rail {

// An encrypted text beside the key text that opens it.
class SEncryptInfo : public JsonDataOf<SEncryptInfo> {
public:
    // A key text for a value that was made at that time.
    static String GenerateSecretKey(std::string_view iKey, std::int64_t iCreated);

    String Decode(EncryptType iType) const;  // null, and an error line, without a key text

    String secretKey;
    std::int64_t created = UtilsTime::GetCurDateTimeTicks();
    String eValue;
};

}  // namespace rail
