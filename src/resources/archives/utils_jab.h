#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

// Extracts the JAB archives that hot updates download: all files or none. Deletes an existing folder where a file must
// go, and the reverse. Thread-safe.
class UtilsJab {
public:
    // Logs and returns false on failure.
    static bool Decode(const std::string& iJabFilePath, const std::string& iDecodeDir, std::int32_t iBufferSize);
    // Throws on failure.
    static void Decode(std::string_view iArchive, const String& iJabName, const std::string& iDecodeDir,
                       std::int32_t iBufferSize);
};

}  // namespace rail
