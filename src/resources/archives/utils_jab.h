#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

// Unpacks the JAB archives that the hot update downloads. The folder then has all of their files, or is as it
// was. From any thread.
class UtilsJab {
public:
    // What fails is an error line and false.
    static bool Decode(const std::string& iJabFilePath, const std::string& iDecodeDir, std::int32_t iBufferSize);
    // Throws instead.
    static void Decode(std::string_view iArchive, const String& iJabName, const std::string& iDecodeDir,
                       std::int32_t iBufferSize);
};

}  // namespace rail
